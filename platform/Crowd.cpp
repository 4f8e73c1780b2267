#include <platform/Crowd.h>
#include <platform/FileMode.h>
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

void desktop::leaveOutCrowd (std::vector<juce::File>& files)
{
    constexpr std::size_t mostOfOthers = 20000;
    std::size_t others = 0;
    std::map<std::pair<dev_t, uid_t>, bool> owners;    // whether they are the user: to find that out for each file would take long, too

    const auto isOfUser = [&] (const juce::File& file)
    {
        struct stat info {};
        lstat (file.getFullPathName().toRawUTF8(), &info);
        const auto [owner, isNew] = owners.try_emplace ({ info.st_dev, info.st_uid });

        if (isNew)
            owner->second = FileMode (file).isOfUser();

        return owner->second && ! canHaveNamesOfOthers (info);
    };

    if (files.size() > mostOfOthers)
        std::erase_if (files, [&] (auto& file) { return ! isOfUser (file) && ++others > mostOfOthers; });
}
