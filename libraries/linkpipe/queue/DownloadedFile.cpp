#include <linkpipe/queue/DownloadedFile.h>
#include <platform/FileMode.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Trash.h>
#include <toolkit/OutOfReach.h>
#include <filesystem>

using juce::File;
using juce::String;

bool DownloadedFile::mayComeTo (const File& folder)
{
    return ! desktop::isAmongSettings (folder) && ! desktop::leadsAmongSettings (folder);
}

static String thingOf (const String& url)    { return "download " + url; }

bool DownloadedFile::isFrom (const String& url, const File& file)
{
    return desktop::MadeFiles (thingOf (url), desktop::MadeFiles::areFollowed).contains (file);
}

static bool isOfDownload (const String& thing)    { return thing.startsWith (thingOf ({})); }

bool DownloadedFile::isOrdered (const File& file)
{
    bool isFound = false;
    desktop::MadeFiles::forEach ([&] (auto& made) { isFound = isFound || made.contains (file); }, isOfDownload);
    return isFound;
}

File DownloadedFile::find (const String& url)
{
    const desktop::MadeFiles made (thingOf (url), desktop::MadeFiles::areFollowed);
    const auto files = made.getFiles();
    const auto found = std::ranges::find_if (files, [&] (auto& file) { return made.contains (file) && file.existsAsFile(); });
    return found == files.end() ? File() : *found;
}

// The folder can be a link to the drive, and the system makes those of sticks when they come.
static bool isDriveAway (const File& file)
{
    if (! desktop::answers (file) || desktop::isUnmounted (file) || desktop::isOnNamesake (file))
        return true;

    const auto sticks = desktop::Folders::volumeRoots();

    for (auto folder = file.getParentDirectory(); ! folder.isDirectory() && ! folder.isRoot(); folder = folder.getParentDirectory())
        if (folder.isSymbolicLink() || sticks.contains (folder.getParentDirectory()))
            return true;

    return false;
}

bool DownloadedFile::isLost (const String& url, const File& usual)
{
    auto places = desktop::MadeFiles (thingOf (url), desktop::MadeFiles::areFollowed).getFiles();

    if (usual != File())
        places.push_back (usual);

    return find (url) == File() && std::ranges::none_of (places, isDriveAway);
}

void DownloadedFile::renamed (const File& from, const File& to)
{
    desktop::MadeFiles::forEach ([&] (auto& made) { made.moved (from, to); }, isOfDownload);
}

void DownloadedFile::adopt (const String& url, const File& file)
{
    if (desktop::MadeFiles made (thingOf (url), desktop::MadeFiles::areFollowed); made.isEmpty())
        made.add (file);
}

File DownloadedFile::numbered (const File& file, int number)
{
    const auto name = file.getFileName(), inside = file.withFileExtension ({}).getFileExtension();
    const bool isShared = file.hasFileExtension ("zip") && inside.startsWithIgnoreCase (".tz");
    const auto ending = (isShared ? inside : String()) + file.getFileExtension();
    return file.getSiblingFile (name.dropLastCharacters (ending.length()) + " (" + String (number) + ")" + ending);
}

// A colleague has begun it in a folder that he shares with the user, and nobody can ask him whether he will go on.
static bool isForgotten (const File& begun)
{
    const auto yesterday = juce::Time::getCurrentTime() - juce::RelativeTime::days (1);
    return ! desktop::FileMode (begun).isOfUser() && begun.getLastModificationTime() < yesterday;
}

static bool isAwaitedBeside (const File& file)
{
    const auto stem = file.getFileNameWithoutExtension() + ".";
    std::error_code error;
    std::filesystem::directory_iterator entry (file.getParentDirectory().getFullPathName().toStdString(), error);

    for (; ! error && entry != std::filesystem::directory_iterator(); entry.increment (error))
    {
        const File found (String::fromUTF8 (entry->path().c_str()));

        if (found.hasFileExtension ("part;crdownload;opdownload") && found.getFileName().startsWith (stem) && ! isForgotten (found))
            return true;
    }

    return false;
}

// By an empty file, or one beside it. Nothing else there is looked at: it may be a drive that never answers.
bool DownloadedFile::isAwaited (const File& file)
{
    return answerWithinReach<bool> (file.getFullPathName().toRawUTF8(), [=] { return isAwaitedBeside (file); })
        || (file.existsAsFile() && file.getSize() == 0);
}

File DownloadedFile::give (const String& url, const File& whole, const File& wanted)
{
    constexpr int mostNames = 100, mostTries = 200;    // for each the whole folder is looked at
    desktop::MadeFiles made (thingOf (url), desktop::MadeFiles::areFollowed);
    auto target = wanted;

    for (int number = 2; ! made.mayWrite (target) || isAwaited (target); ++number)
    {
        if (number > mostTries)
            return {};

        // Who shares the folder may have taken all names that can be foreseen.
        target = numbered (wanted, number <= mostNames ? number : mostNames + juce::Random::getSystemRandom().nextInt (1 << 30));
    }

    made.add (whole, target);

    if (desktop::moveInPlaceOf (whole, target))
        return target;

    made.add (target);    // the earlier one is there still, or nothing
    return {};
}
