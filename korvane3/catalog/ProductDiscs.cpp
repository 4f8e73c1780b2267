#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/records/KvProductData.h>
#include <kit/ProgramFolders.h>
#include <kit/files/RealFolders.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Folders.h>
#include <platform/media/MediaNames.h>
#include <toolkit/ForeignName.h>
#include <filesystem>

using juce::File;
using juce::String;

// The folders tell what lies in them without a word from the drives that are mounted there, and one of these may never answer.
static std::vector<File> listMounts()
{
    std::vector<File> mounts;

    for (const auto& root : desktop::Folders::volumeRoots())
    {
        if (! desktop::mayLookInto (root))    // it may itself lie on one, behind a link
            continue;

        std::error_code error;

        for (const auto& entry : std::filesystem::directory_iterator (root.getFullPathName().toStdString(), error))
            mounts.emplace_back (String::fromUTF8 (entry.path().c_str()));
    }

    return mounts;
}

// All cameras lay their cards out alike.
static constexpr const char* foldersOfCameras[] { "DCIM", "PRIVATE", "AVCHD", "BPAV", "XDROOT" };

// A stranger's volume can say that its sources are on such a card: then they are films of the user's. But he may have copied a disc to a card
// that was in a camera or phone.
static bool isOfCamera (const File& mount)
{
    const auto has = [&] (const char* name) { return mount.getChildFile (name).isDirectory(); };
    return ! has ("Korvane3") && std::ranges::any_of (foldersOfCameras, has);
}

bool isFolderOfCamera (const String& name)
{
    return std::ranges::any_of (foldersOfCameras, [&] (auto* folder) { return name.equalsIgnoreCase (folder); });
}

// A loss of power, or a drive that was pulled out, can leave the folder in which it was mounted.
static bool isLeftBehind (const File& mount)
{
    std::error_code error;
    const std::filesystem::directory_iterator first (mount.getFullPathName().toStdString(), error);
    return first == std::filesystem::directory_iterator() && ! desktop::isMountPoint (mount);
}

static bool isDisc (const File& mount)
{
    return desktop::answers (mount) && mount.isDirectory() && ! isOfCamera (mount) && ! isLeftBehind (mount);
}

juce::Array<File> Utilities::getMountedDiscs()
{
    juce::Array<File> discs;

    for (const auto& mount : listMounts())
        if (isDisc (mount))
            discs.add (mount);

    return discs;
}

String Utilities::getDiscId (const File& disc)
{
    const auto name = disc.getFileName(), start = name.trimCharactersAtEnd ("0123456789");
    const auto label = start != name && desktop::answers (disc) ? desktop::labelOf (disc) : String();
    return label.length() >= start.length() && label.isNotEmpty() && name.startsWith (label) ? label : name;
}

// A folder can be a copy of the disc, or what a drive has left that was pulled out, and a stick can have any name.
File Utilities::findDvdRoot (const String& discId)
{
    auto found = listMounts();
    std::erase_if (found, [&] (const File& mount)
    {
        return discId.isEmpty() || ! mount.getFileName().startsWith (discId) || ! isDisc (mount) || getDiscId (mount) != discId;
    });

    const auto best = std::ranges::max_element (found, {}, [&] (const File& mount)    // asks nothing when there is only one
    {
        return std::tuple (desktop::isDisc (desktop::behindLinks (mount)), desktop::isMountPoint (mount), mount.getFileName() == discId);
    });
    return best == found.end() ? File() : *best;
}

String Utilities::getRootDriveForDisc (const String& discId)
{
    const auto root = findDvdRoot (discId);
    return root == File() ? String() : File::addTrailingSeparator (root.getFullPathName());
}

// What a stranger brings can't have been put on it later. Of several discs of one volume some may say nothing.
static bool saysThatItIsOfVolume (const File& disc)
{
    const auto name = Utilities::getDiscId (disc);
    return findCatalogDocument (disc, name) != File() || findBelow (disc, name + ".tzproject") != File();
}

bool isDriveOfUsers (const File& disc)
{
    const auto place = desktop::behindLinks (disc);
    return desktop::mountPoint (place) == place && ! desktop::isDisc (place);
}

bool mayHoldUsersFiles (const File& disc)
{
    const auto place = desktop::behindLinks (disc);
    return isDriveOfUsers (disc) || (desktop::isDisc (place) && desktop::isBurned (place) && ! saysThatItIsOfVolume (disc));
}

static bool isKnownItem (const KvProductData& item, const String& discId)
{
    return KorvaneDB::exists ("SELECT 1 FROM Products_Data_Table JOIN Category_Info_Table c USING (contentIdentifier) JOIN "
                              "All_Products_Table v ON v.volumeIdentifier = c.volumeIdentifier WHERE field1 = ? COLLATE NOCASE AND "
                              "(v.volumeName = ? OR c.discId = ?)", item.itemId, item.volumeName, discId)
        || KorvaneDB::exists ("SELECT 1 FROM Tz_Download_Contents WHERE itemId = ? COLLATE NOCASE AND VID = ? AND SourceDiscId = ?",
                              item.itemId, item.volumeName, discId);
}

bool isInstalledItem (const KvProductData& item)
{
    return KorvaneDB::exists ("SELECT 1 FROM Products_Data_Table JOIN Category_Info_Table c USING (contentIdentifier) JOIN "
                              "All_Products_Table v ON v.volumeIdentifier = c.volumeIdentifier WHERE field1 = ? COLLATE NOCASE AND "
                              "v.volumeName = ?", item.itemId, item.volumeName)
        || KorvaneDB::exists ("SELECT 1 FROM Tz_Download_Contents WHERE itemId = ? COLLATE NOCASE AND (qff_file_name = ? OR VID = ?)",
                              item.itemId, item.qffFileName, item.volumeName);
}

File findDiscFor (const KvProductData& item, const String& discId)
{
    const auto disc = Utilities::findDvdRoot (discId);
    return disc == File() || ! isDriveOfUsers (disc) || isKnownItem (item, discId) ? disc : File();
}

struct IgnoringCase
{
    bool operator() (const String& a, const String& b) const    { return a.compareIgnoreCase (b) < 0; }
};

using Names = std::set<String, IgnoringCase>;

// Documents of strangers name thousands of files that aren't there as they are spelled, and the folders may hold as many: each is read
// once. Its time tells when something in it changes, unless that happens just now.
static const Names& namesIn (const File& folder)
{
    struct Listing
    {
        std::optional<juce::Time> folderTime;
        Names names;
    };
    thread_local std::map<String, Listing> listings;
    thread_local juce::Time end;
    constexpr int secondsKept = 5;

    if (const auto now = juce::Time::getCurrentTime(), latest = now + juce::RelativeTime::seconds (secondsKept); now > end || end > latest)
    {
        listings.clear();
        end = latest;
    }

    const auto folderTime = folder.getLastModificationTime();
    auto& [knownTime, names] = listings[folder.getFullPathName()];

    if (knownTime != folderTime)
    {
        names.clear();

        for (const auto& entry : folder.findChildFiles (File::findFilesAndDirectories, false))
            names.insert (entry.getFileName());

        const bool isChanging = std::abs ((juce::Time::getCurrentTime() - folderTime).inSeconds()) < 2 * secondsKept;
        knownTime = isChanging ? std::nullopt : std::optional (folderTime);
    }

    return names;
}

File findBelow (const File& folder, const String& path)
{
    if (folder == File() || ! desktop::mayLookInto (folder))
        return {};

    auto found = folder;

    for (const auto& name : juce::StringArray::fromTokens (path, "/\\", {}))
    {
        if (name == "..")
            return {};

        if (name.isEmpty() || name == ".")
            continue;

        if (found.getChildFile (name).exists())
        {
            found = found.getChildFile (name);
            continue;
        }

        const auto& names = namesIn (found);
        const auto entry = names.find (name);

        if (entry == names.end())
            return {};

        found = File (File::addTrailingSeparator (found.getFullPathName()) + *entry);
    }

    // A link on somebody's disc may lead to any file of the user's.
    return found == folder || (found.exists() && Utilities::liesWithin (found, folder)) ? found : File();
}

File findMediaBelow (const File& folder, const String& path)
{
    if (const auto named = findBelow (folder, path); named.existsAsFile())
        return named;

    const auto name = path.fromLastOccurrenceOf ("/", false, false), stem = name.upToLastOccurrenceOf (".", false, false);
    const auto place = path.dropLastCharacters (name.length());

    for (const auto* kind : { media::movieEndings, media::soundEndings })
        if (const auto endings = juce::StringArray::fromTokens (kind, ";", {}); endings.contains (name.substring (stem.length() + 1), true))
            for (const auto& ending : endings)
                if (const auto other = findBelow (folder, place + stem + "." + ending); other.existsAsFile())
                    return other;

    return {};
}

// He has moved it to get room, so not to his home, where his own films lie.
static bool isAmongFilesOfUser (const File& place)
{
    const auto isIn = [&] (const File& folder) { return place.isAChildOf (desktop::behindLinks (folder)); };
    return isIn (File::getSpecialLocation (File::userHomeDirectory)) && ! isIn (Utilities::getCatalogLocation())
        && ! isIn (File (Utilities::getDefaultKorvane3CatalogPath()));
}

bool leadsElsewhere (const File& file)
{
    if (! file.isSymbolicLink())
        return false;

    const auto place = desktop::behindLinks (file);
    return ! place.getFileName().equalsIgnoreCase (file.getFileName()) || isAmongFilesOfUser (place);
}

File missingBelow (const File& folder, const String& path)
{
    const auto place = folder.getChildFile (path.trimCharactersAtStart ("/"));    // some files lie in no folder
    return place.isAChildOf (folder) && ! place.exists() && ! place.isSymbolicLink() ? place : File();
}

// The catalog folder has folders of its own, and by some of these names the libraries are known where the user has moved them.
static bool isTaken (const String& id)
{
    return juce::StringArray { "UpdatesXML", "Movie Downloads", "catalog", "Textures", "Standard", "Grainblend" }.contains (id, true)
        || Utilities::hasOtherName (File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile (id))
        || KorvaneDB::exists ("SELECT 1 FROM Korvane_Cache_Table WHERE folderName = ? COLLATE NOCASE", id);
}

// Each user has these. In a catalog that a stranger tells him to unpack there they would pass as volumes, with all his films.
static bool isFolderOfUsers (const String& id)
{
    const juce::StringArray others { "Downloads", "Templates", "Public" };    // whatever the desktop's language calls his
    return others.contains (id, true)
        || std::ranges::any_of (desktop::Folders::ofDesktop(), [&] (auto& folder) { return folder.getFileName().equalsIgnoreCase (id); });
}

bool isDiscId (const String& id)
{
    const auto onStick = id.trimCharactersAtEnd (". ");    // which drops these
    return id.isNotEmpty() && ! String (".~").containsChar (id[0]) && ! ForeignName::isOrder (id) && File::createLegalFileName (id) == id
        && ! isTaken (onStick) && ! isFolderOfUsers (onStick);
}

File findCatalogDocument (const File& disc, const String& previewDiscId)
{
    for (auto* folder : { "Korvane3", "Korvane", "Korvane_3", "mp3" })
        if (const auto document = findBelow (disc, String (folder) + "/" + previewDiscId + ".xml"); document != File())
            return document;

    return {};
}

File findCatalogDocument (const File& disc, const String& folderOfPreviews, const String& previewDiscId)
{
    const auto document = findBelow (disc, folderOfPreviews + "/" + previewDiscId + ".xml");
    return document != File() ? document : findCatalogDocument (disc, previewDiscId);
}
