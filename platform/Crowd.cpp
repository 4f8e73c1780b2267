/*
 * Thins out a long list of files so that those of other users can't fill it. leaveOutCrowd first
 * sorts the files by whose they are, then works out a fair share for each owner with shareOfEach,
 * and at last keeps the user's files and the first ones of each other owner up to that share, in
 * their old order. isNamedByUser applies the same test for names that others may have given.
 */
#include <platform/Crowd.h>
#include <platform/FileMode.h>
#include <toolkit/OutOfReach.h>
#include <sys/stat.h>

static bool canHaveNamesOfOthers (const struct stat& file)
{
    constexpr mode_t othersCanWrite = 0022;
    return file.st_nlink > 1 && (file.st_mode & othersCanWrite) != 0;
}

bool desktop::isNamedByUser (const juce::File& file)
{
    struct stat info {};
    return FileMode (file).isOfUser() && lstat (file.getFullPathName().toRawUTF8(), &info) == 0 && ! canHaveNamesOfOthers (info);
}

// The most that each may have, so that all together have no more than `all`.
static size_t shareOfEach (std::vector<size_t> numbers, size_t all)
{
    std::ranges::sort (numbers);

    // From the smallest number up, whoever needs less than an equal part leaves the rest to the
    // others. With 3, 50 and 1000 files and room for 100, the 3 fit, 97 remain for two, and 50 is
    // more than 48: the share is 48, and 3 + 48 + 48 stay below 100.
    for (size_t i = 0; i < numbers.size(); all -= numbers[i++])
        if (const auto share = all / (numbers.size() - i); numbers[i] > share)
            return share;

    // Nobody exceeds his part, so the largest number serves as a share that cuts off nothing.
    return numbers.empty() ? 0 : numbers.back();
}

void desktop::leaveOutCrowd (std::vector<juce::File>& files, size_t mostOfOthers)
{
    constexpr auto user = uid_t (-1), anybody = uid_t (-2), leftOut = uid_t (-3);
    constexpr size_t few = 100, mostNames = 10;
    std::map<std::pair<dev_t, uid_t>, bool> owners;    // whether they are the user: to find that out for each file would take long, too
    std::map<std::pair<dev_t, ino_t>, size_t> names;
    std::map<uid_t, size_t> numbers;
    std::vector<uid_t> whose;

    if (files.size() <= std::min (few, mostOfOthers))
        return;

    for (const auto& file : files)
    {
        const auto path = file.getFullPathName();
        struct stat info {};

        if (lstatWithinReach (path.toRawUTF8(), info) != 0)    // whoever opens it sees that
        {
            // There has to be one entry for each file, because the last loop reads both lists by
            // the same index.
            whose.push_back (user);
            continue;
        }

        const auto [owner, isNew] = owners.try_emplace ({ info.st_dev, info.st_uid });

        if (isNew)
            owner->second = FileMode (file).isOfUser();

        // With several names and write access for others, the owner says nothing about who laid
        // the file there. Such files share one count.
        const auto who = canHaveNamesOfOthers (info) ? anybody : owner->second ? user : info.st_uid;
        // Names are counted just for files of others that have more than one; from the eleventh
        // name on, a file is left out and takes nothing from its owner's share.
        const bool isCrowd = who != user && info.st_nlink > 1 && ++names[{ info.st_dev, info.st_ino }] > mostNames;
        whose.push_back (isCrowd ? leftOut : who);

        if (who != user && ! isCrowd)
            ++numbers[who];
    }

    std::vector<size_t> ofOthers;

    for (const auto& [who, number] : numbers)
        ofOthers.push_back (number);

    const auto share = shareOfEach (ofOthers, mostOfOthers);
    std::vector<juce::File> left;
    // The same map now counts what has been kept, so it must start empty.
    numbers.clear();

    for (size_t i = 0; i < files.size(); ++i)
        if (whose[i] == user || (whose[i] != leftOut && ++numbers[whose[i]] <= share))
            left.push_back (files[i]);

    files = std::move (left);
}
