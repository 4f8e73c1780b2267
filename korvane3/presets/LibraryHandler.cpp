#include <korvane3/presets/LibraryHandler.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/TextureImporter.h>
#include <platform/Crowd.h>
#include <platform/desktop/Answers.h>
#include <toolkit/OutOfReach.h>
#include <sys/stat.h>

using juce::File;
using juce::ScopedLock;
using juce::String;

K4LibraryManager* K4LibraryManager::GetInstance()
{
    static K4LibraryManager instance;
    return &instance;
}

File LibraryHandler::getFolder() const    { return libraryType == kTextureLibrary ? getTextureFolder() : getPatternFolder(); }

// Two volumes can be installed within one second.
LibraryHandler::Seen LibraryHandler::timesOf (const File& file)
{
    constexpr juce::int64 second = 1'000'000'000;
    const auto path = file.getFullPathName();
    struct stat info {};
    return ! isOutOfReach (path.toRawUTF8()) && stat (path.toRawUTF8(), &info) == 0
               ? Seen { info.st_mtim.tv_sec * second + info.st_mtim.tv_nsec, info.st_ctim.tv_sec * second + info.st_ctim.tv_nsec, {} }
               : Seen();
}

const String& LibraryHandler::readIdOf (const File& file)
{
    auto& known = seen[file.getFullPathName()];

    if (auto now = timesOf (file); now.changed != known.changed || known.uniqueId.isEmpty())
    {
        constexpr double usual = 0.001;
        const auto began = desktop::secondsOfWork();

        if (secondsToRead > 0 || desktop::isNamedByUser (file))
            now.uniqueId = TextureImporter (file).GetUniqueIdForTzX();

        secondsToRead -= juce::jmax (0.0, desktop::secondsOfWork() - began - usual);
        known = now;
    }

    return known.uniqueId;
}

void LibraryHandler::Reload()
{
    const ScopedLock locked (lock);
    const auto began = juce::Time::getMillisecondCounterHiRes();
    listedAfterChange = libraryChanges;
    items.clear();
    listedFolder = getFolder();

    if (! desktop::answers (listedFolder))
    {
        listedFolder = File();    // the next one who asks tries again
        return;
    }

    const auto additions = additionsTo (listedFolder);

    for (const auto& file : PresetUtilities::findPackages (listedFolder, getExtension(), true))
    {
        const auto isIn = [&] (const char* name) { return file.isAChildOf (listedFolder.getChildFile (name))
                                                        || file.isAChildOf (additions.getChildFile (name)); };
        items.push_back ({ file.getFullPathName(),
                           isIn ("Downloaded") ? kDownloadedContent : isIn ("Standard") ? kStandardContent : kMyContent, readIdOf (file) });
    }

    // Strangers' looks can name any number of packages that nobody has.
    constexpr int longerThanListing = 100;
    const auto ended = juce::Time::getMillisecondCounterHiRes();
    keptUntil = ended + longerThanListing * (ended - began);
}

std::vector<HandlerInfo>& LibraryHandler::current()
{
    if (listedAfterChange != libraryChanges || listedFolder != getFolder())
        Reload();

    return items;
}

//---- Changes

void LibraryHandler::AddInfoItem (const HandlerInfo& info)
{
    const ScopedLock locked (lock);
    RemoveInfoItem (info.filePath);
    items.push_back (info);
    auto& known = seen[info.filePath] = timesOf (File (info.filePath));
    known.uniqueId = info.uniqueId;
}

void LibraryHandler::removeFirst (const Test& matches)
{
    const ScopedLock locked (lock);
    auto& list = current();

    if (const auto found = std::find_if (list.begin(), list.end(), matches); found != list.end())
        list.erase (found);
}

void LibraryHandler::RemoveInfoItem (const String& path)              { removeFirst ([&] (auto& item) { return item.filePath == path; }); }

void LibraryHandler::RemoveInfoItemWithUniqueId (const String& id)
{
    removeFirst ([&] (auto& item) { return id.isNotEmpty() && item.uniqueId == id; });
}

void LibraryHandler::RemoveAllInfoItemsOfType (ContentCategory type)
{
    const ScopedLock locked (lock);
    std::erase_if (current(), [&] (auto& item) { return item.fileType == type; });
}

//---- Questions

HandlerInfo LibraryHandler::find (const Test& matches)
{
    const ScopedLock locked (lock);
    const auto& list = current();
    const auto found = std::find_if (list.begin(), list.end(), matches);
    return found != list.end() ? *found : HandlerInfo();
}

// Any package or volume can use an id. What the user made comes first, wherever he keeps it, and then what he has had for longer.
String LibraryHandler::findPackage (const String& id)
{
    std::vector<const HandlerInfo*> found;

    for (const auto& item : current())
        if (id.isNotEmpty() && item.uniqueId == id)
            found.push_back (&item);

    if (found.size() > 1)
    {
        const MadeForAllVolumes installed;
        const auto rank = [&] (auto* item)
        {
            const bool isOfUser = item->fileType == kMyContent && ! installed.contains (File (item->filePath));
            return std::pair (! isOfUser, seen[item->filePath].age);
        };
        std::ranges::sort (found, {}, rank);
    }

    return found.empty() ? String() : found.front()->filePath;
}

// The user may have sorted his packages with his file manager meanwhile. While their drive is away they keep their places.
String LibraryHandler::GetFileWithUniqueId (const String& id)
{
    const ScopedLock locked (lock);
    const auto path = findPackage (id);

    if (id.isEmpty() || juce::Time::getMillisecondCounterHiRes() < keptUntil || (path.isNotEmpty() && desktop::isFile (File (path)))
         || ! desktop::isFolder (getFolder()))
        return path;

    Reload();
    return findPackage (id);
}

bool LibraryHandler::HasInfo (const String& path)
{
    return find ([&] (auto& item) { return item.filePath == path; }).filePath.isNotEmpty();
}

ContentCategory LibraryHandler::GetFileTypeFor (const String& path)
{
    return find ([&] (auto& item) { return item.filePath == path; }).fileType;
}

String LibraryHandler::GetUniqueIdForFile (const String& path)
{
    const ScopedLock locked (lock);
    current();
    const auto known = seen.find (path);

    if (known == seen.end())
        return {};

    const File file (path);    // another package may lie there by now
    return desktop::isFile (file) ? readIdOf (file) : known->second.uniqueId;
}

File LibraryHandler::GetFileFor (const String& name, ContentCategory type)
{
    const auto path = find ([&] (auto& item) { return item.fileType == type
                                                && File (item.filePath).getFileName().equalsIgnoreCase (name); }).filePath;
    return path.isNotEmpty() ? File (path) : File();
}

juce::StringArray LibraryHandler::GetAllItems()
{
    const ScopedLock locked (lock);
    juce::StringArray paths;

    for (const auto& item : current())
        paths.add (item.filePath);

    return paths;
}

juce::StringArray LibraryHandler::GetAllItemsWithType (ContentCategory type)
{
    const ScopedLock locked (lock);
    juce::StringArray paths;

    for (const auto& item : current())
        if (item.fileType == type)
            paths.add (item.filePath);

    return paths;
}

std::vector<String> LibraryHandler::FindNonExistingFilesOfType (std::vector<String> ids)
{
    if (GetTotalNoOfItems() == 0)
        return {};

    std::erase_if (ids, [this] (auto& id) { const auto path = GetFileWithUniqueId (id); return path.isNotEmpty()
                                             && File (path).existsAsFile(); });
    return ids;
}
