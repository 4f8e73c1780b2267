#include <korvane3/presets/LibraryHandler.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/packages/Holders.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/presets/LYPresetData.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/StarterLibrary.h>
#include <korvane3/presets/TextureImporter.h>
#include <kit/ProgramFolders.h>
#include <platform/Crowd.h>
#include <platform/WorkTime.h>
#include <platform/desktop/Answers.h>
#include <platform/media/InTime.h>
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

String LibraryHandler::nameOf (const File& package) const
{
    for (const auto& library : { getFolder(), additionsTo (getFolder()) })
        if (package.isAChildOf (library.getChildFile ("Standard")))
            return package.getRelativePathFrom (library);

    return package.getParentDirectory().getFileName() + "/" + package.getFileName();
}

// Two volumes can be installed within one second.
LibraryHandler::Seen LibraryHandler::timesOf (const File& file)
{
    constexpr juce::int64 second = 1'000'000'000;
    const auto path = file.getFullPathName();
    struct stat info {};
    return statWithinReach (path.toRawUTF8(), info) == 0
               ? Seen { info.st_mtim.tv_sec * second + info.st_mtim.tv_nsec, info.st_ctim.tv_sec * second + info.st_ctim.tv_nsec, {} }
               : Seen();
}

String LibraryHandler::readIdOf (const File& file)
{
    const auto path = file.getFullPathName();
    auto now = timesOf (file);

    {
        const ScopedLock locked (lock);

        if (const auto& known = seen[path]; known.isRead && now.changed == known.changed)
            return known.uniqueId;
    }

    const auto began = desktop::secondsOfWork();
    const bool isUsers = desktop::isNamedByUser (file);

    if (isUsers || secondsToRead > 0)
    {
        const TextureImporter package (file);
        now.isRead = package.isOpen();
        now.uniqueId = package.GetUniqueIdForTzX();
    }

    if (! isUsers)
        secondsToRead = secondsToRead - (desktop::secondsOfWork() - began);

    const ScopedLock locked (lock);
    return (seen[path] = now).uniqueId;
}

void LibraryHandler::Reload()
{
    const ScopedLock oneAtATime (listing);
    const auto began = juce::Time::getMillisecondCounterHiRes();
    const int change = libraryChanges;
    const auto folder = getFolder();
    const bool isThere = desktop::answers (folder);
    std::vector<HandlerInfo> found;
    isServerAsked = desktop::hasServer (folder);

    {
        const ScopedLock locked (lock);
        putMeanwhile.clear();
    }

    if (isThere)
    {
        const auto additions = additionsTo (folder);

        for (const auto& file : PresetUtilities::findPackages (folder, getExtension(), true))
        {
            if (juce::Thread::currentThreadShouldExit())
                return;

            const auto isIn = [&] (const char* name) { return file.isAChildOf (folder.getChildFile (name))
                                                            || file.isAChildOf (additions.getChildFile (name)); };
            const auto type = isIn ("Downloaded") ? kDownloadedContent : isIn ("Standard") ? kStandardContent : kMyContent;
            found.push_back ({ file.getFullPathName(), type, readIdOf (file) });
        }

        // Strangers' looks can name any number of packages that nobody has.
        constexpr int longerThanListing = 100;
        const auto ended = juce::Time::getMillisecondCounterHiRes();
        keptUntil = ended + longerThanListing * (ended - began);
    }

    const ScopedLock locked (lock);
    items = std::move (found);
    listedAfterChange = change;
    listedFolder = isThere ? folder : File();    // else the next one who asks tries again

    for (const auto& [path, info] : std::exchange (putMeanwhile, {}))
        put (path, info);
}

void LibraryHandler::update()
{
    const auto isListed = [this]
    {
        const ScopedLock locked (lock);
        return listedAfterChange == libraryChanges && listedFolder == getFolder();
    };

    if (! isListed())
        reload (isListed);
}

// A server can take minutes to send its packages, or fall silent in the midst. Texts that wait for a texture keep its id, so the window goes
// on after a moment, and hears when the list has come.
void LibraryHandler::reload (const std::function<bool()>& isListed)
{
    constexpr int longestWaitMs = 2000;
    const auto read = [this, isListed]
    {
        const ScopedLock oneAtATime (listing);

        if (! isListed())
            Reload();
    };

    if (! juce::MessageManager::existsAndIsCurrentThread() || (! isServerAsked && ! desktop::hasServer (getFolder())))
        return read();

    if (reading != nullptr && ! reading->isOver (0))
        return;

    reading = LeftBehind::Work::begin (read, [this] { media::lateMedia.sendChangeMessage ({ getFolder().getFullPathName() }); }, false);
    reading->isOver (longestWaitMs);
}

//---- Changes

void LibraryHandler::put (const String& path, const std::optional<HandlerInfo>& info)
{
    std::erase_if (items, [&] (auto& item) { return item.filePath == path; });

    if (info)
        items.push_back (*info);

    putMeanwhile[path] = info;
}

void LibraryHandler::AddInfoItem (const HandlerInfo& info)
{
    update();
    const ScopedLock locked (lock);
    put (info.filePath, info);
    auto& known = seen[info.filePath] = timesOf (File (info.filePath));
    known.uniqueId = info.uniqueId;
    known.isRead = true;
}

void LibraryHandler::RemoveInfoItem (const String& path)
{
    update();
    const ScopedLock locked (lock);
    put (path, {});
}

void LibraryHandler::RemoveInfoItemWithUniqueId (const String& id)
{
    if (const auto path = find ([&] (auto& item) { return id.isNotEmpty() && item.uniqueId == id; }).filePath; path.isNotEmpty())
        RemoveInfoItem (path);
}

void LibraryHandler::RemoveAllInfoItemsOfType (ContentCategory type)
{
    for (const auto& path : GetAllItemsWithType (type))
        RemoveInfoItem (path);
}

//---- Questions

HandlerInfo LibraryHandler::find (const Test& matches)
{
    update();
    const ScopedLock locked (lock);
    const auto found = std::find_if (items.begin(), items.end(), matches);
    return found != items.end() ? *found : HandlerInfo();
}

// When the user has copied the library himself, only the folder and name tell what a volume has brought.
static bool isOfVolume (const File& package, const File& library, const MadeForAllVolumes& installed)
{
    const auto path = "/" + package.getRelativePathFrom (library);
    const auto isOriginal = [&] (const File& file)
    {
        return file.getFullPathName().endsWith (path) && ! file.getFullPathName().endsWith ("/Standard" + path);
    };
    return installed.contains (package)
        || (package.getParentDirectory() != library && std::ranges::any_of (installed.getFiles(), isOriginal));
}

// How many names they share from the end on.
static int countCommonNames (const String& path, const String& other)
{
    const auto names = juce::StringArray::fromTokens (path, "/", {}), others = juce::StringArray::fromTokens (other, "/", {});
    int count = 0;

    while (count < std::min (names.size(), others.size()) && names[names.size() - 1 - count] == others[others.size() - 1 - count])
        ++count;

    return count;
}

// It has the place of the one that is wanted. Whose that was isn't always noted: the user can have deleted its file himself.
static bool mayFollowFormer (const File& package, const String& wanted, const std::set<String>& bringers, const Holders& holders)
{
    const auto isKnown = FormerTextures::wasOf (bringers, wanted);
    return isKnown.value_or (false)
        || (! isKnown && ! StarterLibrary::isOfProgram (idOfTexture (package)) && ! holders.isInPlaceOfOthers (package));
}

// A new edition of a volume lies where the former one did. But any disc can bring a texture to the folder of another volume, or to one of its
// own that is called so, and what packages bring lies in one folder.
static bool isOfSameVolume (const File& package, const String& named, const String& wanted, const Holders& holders)
{
    const auto bringers = holders.nameBringers (package);

    if (bringers.empty())
        return true;

    if (package.getParentDirectory() == getStandardTextureFolder())
        return mayFollowFormer (package, wanted, bringers, holders);

    const auto folder = named.upToLastOccurrenceOf ("/", false, false).fromLastOccurrenceOf ("/", false, false);
    const auto hasFolder = [&] (const String& volume) { return textureFolderOf (volume).getFileName() == folder; };
    const auto volumes = KorvaneDB::textsOf ("SELECT DISTINCT volumeName FROM All_Products_Table");
    const auto number = std::ranges::count_if (volumes, hasFolder);    // "Woods" and "Woods:" have the same
    return (std::ranges::any_of (bringers, hasFolder) && (number < 2 || bringers.contains (folder)))
        || (number == 0 && mayFollowFormer (package, wanted, bringers, holders));
}

// A shared look names the contents that its texture had before it was made ready for others. Its own came just before it, and earlier ones
// with that id belong to earlier work.
void LibraryHandler::leaveEarlierWork (Found& found, const String& wanted)
{
    if (found.size() < 2 || LookOfOthers::package.getParentDirectory().getFileName() != "Downloaded")
        return;

    const auto came = timesOf (LookOfOthers::package).age;
    const auto cameBefore = [=] (auto& one) { return one.first.fileType == kDownloadedContent && one.second <= came; };
    juce::int64 latest = 0;

    for (const auto& one : found)
        latest = cameBefore (one) ? std::max (latest, one.second) : latest;

    std::erase_if (found, [&] (auto& one)
    {
        return cameBefore (one) && one.second < latest && (wanted.isEmpty() || ! hasContents (File (one.first.filePath), wanted));
    });
}

// Any package or volume can use an id. What came with the look that is read comes first, then the one that is named, though the library or the
// whole home may have another place by now, then what the user made, wherever he keeps it, and then what he has had for longer. What an
// uninstall has left comes last.
String LibraryHandler::findPackage (const String& id, const String& named, const String& wanted, bool wasMissing)
{
    Found found;

    {
        const ScopedLock locked (lock);

        for (const auto& item : items)
            if (id.isNotEmpty() && item.uniqueId == id)
                found.emplace_back (item, seen[item.filePath].age);
    }

    constexpr juce::int64 nsPerMs = 1'000'000;
    const auto saved = PicturesOfDocument::whenSaved().toMilliseconds() * nsPerMs;
    const bool mayLack = wanted.isNotEmpty() && (saved > 0 || wasMissing) && ! LookOfOthers::isRead();

    if (found.empty())
        return {};

    leaveEarlierWork (found, wanted);

    // To ask who has brought it reads the notes of all volumes. What a server has can't be told apart.
    const auto isAnother = [&] (const File& file) { return contentsOf (file).isNotEmpty() && ! hasContents (file, wanted); };

    if (const auto& first = found.front().first.filePath; found.size() == 1 && ! (mayLack && isAnother (File (first))))
        return first;

    if (! mayLack)
        return findNearest (found, named, wanted, saved, false);

    // A text whose texture is missing asks with each letter that the user types.
    std::vector<String> question { named, wanted, String (saved) };

    for (const auto& [item, age] : found)
        question.insert (question.end(), { item.filePath, String (age), contentsOf (File (item.filePath)) });

    return askOnce (question, [&] { return findNearest (found, named, wanted, saved, true); });
}

// The same is asked at each drawing, and to find out who has brought a package reads the notes of all volumes.
String LibraryHandler::askOnce (const std::vector<String>& question, const std::function<String()>& find)
{
    const int change = libraryChanges;

    {
        const ScopedLock locked (lock);

        if (std::exchange (answeredAfterChange, change) != change)
            answers.clear();

        if (const auto known = answers.find (question); known != answers.end())
            return known->second;
    }

    const auto answer = find();
    const ScopedLock locked (lock);

    if (answeredAfterChange == change)
        answers[question] = answer;

    return answer;
}

bool LibraryHandler::isNewEdition (const File& package, const String& named, const String& wanted)
{
    return askOnce ({ "edition", package.getFullPathName(), contentsOf (package), named, wanted }, [&]
    {
        return String (isOfSameVolume (package, named, wanted, Holders {{}}) ? "yes" : "");
    }).isNotEmpty();
}

// Somebody else's library can have something else under the ids of the program's own.
String LibraryHandler::findDelivered (const String& wanted)
{
    for (const auto& file : Utilities::getDeliveredLibrary().findChildFiles (File::findFiles, true, "*.tzTexture;*.tzPattern"))
        if (hasContents (file, wanted))
            return file.getFullPathName();

    return {};
}

String LibraryHandler::findNearest (const Found& found, const String& named, const String& wanted, juce::int64 saved, bool mayLack)
{
    const MadeForAllVolumes installed;
    const Holders holders {{}};
    const auto rank = [&] (auto& one)
    {
        const auto& [item, age] = one;
        const File file (item.filePath);
        const bool isOfUser = item.fileType == kMyContent && ! isOfVolume (file, getFolder(), installed);
        const bool isNamed = ("/" + named).endsWith ("/" + nameOf (file));    // and not one in a folder "Standard/Standard"
        const bool cameLater = ! isOfUser && saved > 0 && age > saved;    // the list means another one, whatever lies in its place by now
        const int common = isNamed ? countCommonNames (item.filePath, named) : 0;
        const bool isAnother = wanted.isNotEmpty() && ! hasContents (file, wanted);
        return std::tuple (isAnother, ! holders.cameTogether (file, LookOfOthers::package), cameLater, ! isNamed, -common,
                           ! isOfUser, ! holders.findFormer (file).empty(), age);
    };
    const auto nearest = std::ranges::min (found, {}, rank);
    const auto [isAnother, isOfOtherLook, cameLater, isElsewhere, common, isOfOthers, isLeft, age] = rank (nearest);

    if (mayLack && isAnother && StarterLibrary::isOfProgram (nearest.first.uniqueId))
        if (const auto delivered = findDelivered (wanted); delivered.isNotEmpty())
            return delivered;

    // Its volume is uninstalled or away, and somebody else's has the id.
    const File file (nearest.first.filePath);
    const bool isOfAnother = mayLack && isAnother && isOfOthers && contentsOf (file).isNotEmpty()
                          && (isElsewhere || ! isOfSameVolume (file, named, wanted, holders));
    return isOfAnother ? String() : file.getFullPathName();
}

LibraryHandler::Contents LibraryHandler::readContents (const File& package)
{
    const auto path = package.getFullPathName();
    const auto changed = timesOf (package).changed;

    {
        const ScopedLock locked (lock);

        // While their drive is away they keep their places.
        if (const auto known = contents.find (path); known != contents.end() && (known->second.changed == changed || changed == 0))
            return known->second;
    }

    const auto prints = changed == 0 ? FormerTextures::Prints() : FormerTextures::printsOf (package);

    if (prints.whole.isEmpty())
        return {};

    const ScopedLock locked (lock);
    return contents[path] = { changed, prints.whole, prints.byParts };
}

String LibraryHandler::contentsOf (const File& package)    { return readContents (package).whole; }

bool LibraryHandler::hasContents (const File& package, const String& wanted)
{
    const auto found = readContents (package);
    return wanted == found.whole || wanted == found.byParts;
}

String LibraryHandler::GetFileWithUniqueId (const String& id, const String& named, const String& wanted, bool wasMissing)
{
    update();
    const auto path = findPackage (id, named, wanted, wasMissing);

    if (id.isEmpty() || juce::Time::getMillisecondCounterHiRes() < keptUntil || (path.isNotEmpty() && desktop::isFile (File (path)))
         || ! desktop::isFolder (getFolder()))
        return path;

    reload ([] { return false; });
    return findPackage (id, named, wanted, wasMissing);
}

String LibraryHandler::asListed (const String& id)
{
    const auto other = find ([&] (auto& item) { return item.uniqueId.isNotEmpty() && item.uniqueId.equalsIgnoreCase (id); }).uniqueId;
    return other.isNotEmpty() && GetFileWithUniqueId (id).isEmpty() ? other : id;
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
    update();
    String uniqueId;

    {
        const ScopedLock locked (lock);
        const auto known = seen.find (path);

        if (known == seen.end())
            return {};

        uniqueId = known->second.uniqueId;
    }

    const File file (path);    // another package may lie there by now
    return desktop::isFile (file) ? readIdOf (file) : uniqueId;
}

File LibraryHandler::GetFileFor (const String& name, ContentCategory type)
{
    const auto path = find ([&] (auto& item) { return item.fileType == type
                                                && File (item.filePath).getFileName().equalsIgnoreCase (name); }).filePath;
    return path.isNotEmpty() ? File (path) : File();
}

juce::StringArray LibraryHandler::GetAllItems()
{
    update();
    const ScopedLock locked (lock);
    juce::StringArray paths;

    for (const auto& item : items)
        paths.add (item.filePath);

    return paths;
}

juce::StringArray LibraryHandler::GetAllItemsWithType (ContentCategory type)
{
    update();
    const ScopedLock locked (lock);
    juce::StringArray paths;

    for (const auto& item : items)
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
