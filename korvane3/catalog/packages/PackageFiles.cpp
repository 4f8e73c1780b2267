#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/FormerTextures.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/catalog/packages/PlugInManager.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <kit/ProgramFolders.h>
#include <kit/files/RealFolders.h>
#include <kit/files/WritableFolder.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <platform/FileMode.h>
#include <platform/FullDriveWatch.h>
#include <platform/desktop/Archive.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>
#include <qffcodec/EntryStream.h>
#include <qffcodec/QFFUserDataCreator.h>
#include <sys/stat.h>

using juce::File;
using juce::String;

// A file can be mostly holes, which take no room.
static double sizeOnDrive (const File& file)
{
    struct stat info {};
    constexpr double block = 512;
    const bool isKnown = stat (file.getFullPathName().toRawUTF8(), &info) == 0 && info.st_blocks > 0;
    return isKnown ? std::min (double (info.st_size), block * double (info.st_blocks)) : double (file.getSize());
}

RoomToUnpack::RoomToUnpack (const File& p)
    : package (p), left (desktop::Archive::mostIn (double (package.getSize()))),
      usual (desktop::FileMode (package).isOfUser() ? std::numeric_limits<double>::infinity() : 4 * sizeOnDrive (package))
{
}

bool RoomToUnpack::take (const QFFDescriptor& entry)
{
    constexpr double blockOnDrive = 4096;
    const auto size = blockOnDrive + double (entry.end - entry.begin);
    left -= size;
    usual -= size;

    if (usual < 0)
        extraForOthers = extraForOthers - std::min (size, -usual);

    const bool hasRoom = left >= 0 && (usual >= 0 || extraForOthers >= 0);

    if (! hasRoom)
        juce::Logger::writeToLog (package.getFullPathName() + " would take many times its own size");

    return hasRoom;
}

PackageFiles::PackageFiles (const QFFileReader& reader, const File& watchFolder, const File& placeOfPackage)
    : package (reader), defaultWatchFolder (watchFolder), home (placeOfPackage), brought (home),
      room (File (reader.filePath))
{
}

PackageFiles::~PackageFiles()    { ++libraryChanges; }

void PackageFiles::keep()
{
    brought.noteNeeded (foundThere);
    brought.keep();
}

String PackageFiles::tellRenamed() const
{
    std::vector<File> textures;

    for (const auto& file : brought.getFiles())
        if (file.hasFileExtension ("tzTexture;tzPattern"))
            textures.push_back (file);

    juce::StringArray told { brought.tellRenamed(), FormerTextures::tellFollowed (home.getFileName(), textures) };
    told.removeEmptyStrings();
    return told.joinIntoString ("\n\n");
}

juce::StringArray PackageFiles::tellTakenPlaces() const
{
    constexpr int mostAsked = 5;    // the user is shown no more, and a package can have thousands
    const Holders holders ({ brought.getThing() });
    juce::StringArray told;

    for (const auto& place : takenPlaces)
    {
        const auto other = told.size() >= mostAsked ? String()
                         : place.isDirectory()      ? BroughtFiles::findPackageIn (place) : holders.nameHolder (place);
        told.add (home.getFileName() + ": " + place.getFullPathName() + (other.isEmpty() ? String() : " is of " + other.quoted()));
    }

    return told;
}

String PackageFiles::readDocument (const QFFileReader& package, const String& name)
{
    std::set<QFFContentType> tried;    // of a name and a type the first one counts, and a package can have thousands

    for (const auto& entry : package.getContentDescription())
    {
        const bool isIt = entry.name.fromLastOccurrenceOf ("\\", false, false).equalsIgnoreCase (name);
        const auto place = isIt && tried.insert (entry.contentType).second
                               ? package.Describe (name, entry.contentType) : std::nullopt;

        if (! place || place->end - place->begin > xml::largestForeignDocument)
            continue;

        EntryStream stream (*place);
        const auto text = stream.openedOk() ? stream.readEntireStreamAsString() : String();
        const auto* harm = xml::findHarm (text.toRawUTF8());

        if (harm == nullptr)
            return text;

        juce::Logger::writeToLog (package.filePath + ": " + name + " is refused: " + harm);
    }

    return {};
}

std::unique_ptr<juce::XmlElement> PackageFiles::readInfo (const QFFileReader& package)
{
    unsigned long long start = 0, end = 0;
    const auto text = package.GetUserData (start, end);

    if (text == nullptr || end <= start || end - start > QFFUserDataCreator::largest)
        return {};

    juce::MemoryBlock bytes;
    text->readIntoMemoryBlock (bytes, (ssize_t) (end - start));
    return xml::parseForeign (bytes.toString(), "Info");
}

bool PackageFiles::hasOtherItems (const File& file, const String& installed)
{
    QFFileReader reader;
    reader.LoadFile (file.getFullPathName());
    const auto contents = TzDPreferenceParser::read (readDocument (reader, "Browser.xml"));
    return std::any_of (contents.begin(), contents.end(), [] (auto& content) { return content.isItem; })    // a collection has none itself
        && KorvaneDB::areOthersInstalled ({ .contents = contents, .package = file.getSiblingFile (installed) });
}

String PackageFiles::findFontOfUser (const QFFileReader& package)
{
    return KorvaneDB::findFontOfUser (TzDPreferenceParser::read (readDocument (package, "Browser.xml")), readVolumes (package, ofFonts));
}

//---- Places

PackageFiles::Entry::Entry (const juce::XmlElement& line)
    : name (xml::attribute (line, "Name")), volume (xml::attribute (line, "volumeName")),
      productName (xml::attribute (line, "productName")), type ((QFFContentType) xml::intAttribute (line, "type")),
      destination (xml::intAttribute (line, "destLocation"))
{
}

std::vector<PackageFiles::Entry> PackageFiles::readList (const juce::XmlElement& list)
{
    std::vector<Entry> entries;

    for (const auto* line : list.getChildIterator())
        entries.emplace_back (*line);

    return entries;
}

std::set<String> PackageFiles::readVolumes (const QFFileReader& reader, Volumes which)
{
    std::set<String> volumes;

    if (const auto list = xml::parseForeign (readDocument (reader, "ExtractInfo.xml")))
        for (const auto& entry : readList (*list))
            if (which == all || entry.destination == catalog || entry.destination == presets)
                volumes.insert (entry.volume.text());

    return volumes;
}

// Sticks drop dots and blanks at the end of a name.
static bool isCalled (const ForeignName& name, const char* known)
{
    return name.text().trimCharactersAtEnd (". ").equalsIgnoreCase (known);
}

// What lies in "UpdatesXML" is run at the next start, and in the other one previews of volumes that play from the web.
bool PackageFiles::isSound (const ForeignName& name)
{
    return name.isEmpty() || (name.isUsable() && ! isCalled (name, "UpdatesXML") && ! isCalled (name, "Movie Downloads"));
}

// A link may have been laid there by somebody else, and lead anywhere. The user can keep packages beside his textures, and what lies among
// these counts as his own.
File PackageFiles::folderIn (const File& place, const ForeignName& volume)
{
    if (volume.isEmpty())
        return place;

    const auto folder = isSound (volume) ? volume.in (place) : File();
    return folder.isSymbolicLink() || Utilities::hasOtherName (folder) || additionsTo (folder) != File() ? File() : folder;
}

// The user has a volume whose previews lie in the folder of that name.
static bool isOfDisc (const ForeignName& volume)
{
    return KorvaneDB::isPreviewDiscExists (volume.text()) && ! MadeForVolume::isOnlyTold (volume.text());
}

File PackageFiles::getOwnFolder() const
{
    return folderIn (home.getParentDirectory(), ForeignName (home.getFileNameWithoutExtension()));
}

// That folder can lead elsewhere by now.
File PackageFiles::findInWatchFolder (const ForeignName& volume)
{
    auto& isUsers = foldersOfPackages->isWatchFolderUsers;

    if (! isUsers)
        isUsers = isWatchFolderUsers (defaultWatchFolder);

    return *isUsers ? folderIn (defaultWatchFolder, volume) : findOwnPlace (volume);
}

File PackageFiles::getFolder (const Entry& entry)
{
    const auto& volume = entry.volume;

    switch (entry.destination)
    {
        case catalog:          return isOfDisc (volume) ? File() : folderIn (File (Utilities::getDefaultKorvane3CatalogPath()), volume);
        case presets:          return volume.isEmpty() ? getPresetsFolder().getChildFile ("Standard")
                                                       : volume.isUsable() ? presetFolderOf (volume.text()) : File();
        case besidePackage:    return folderIn (home.getParentDirectory(), volume);
        case textures:         return getStandardTextureFolder();
        case patterns:         return getPatternFolder().getChildFile ("Standard");
        case gradients:        return File (Utilities::getSkinSpecificFolder()).getChildFile ("Presets/Gradient/Standard");
        default:               return findInWatchFolder (volume);
    }
}

//---- Among the user's own files

// Anybody's file can be as large.
static bool isSame (const File& file, const QFFDescriptor& entry, const std::function<bool()>& goesOn = [] { return true; })
{
    juce::FileInputStream there (file);
    EntryStream own (entry);
    std::array<std::vector<char>, 2> parts;
    parts.fill (std::vector<char> (1 << 16));
    bool isSame = there.openedOk() && own.openedOk() && there.getTotalLength() == own.getTotalLength();

    while (isSame && ! own.isExhausted())
    {
        const int size = own.read (parts[0].data(), (int) parts[0].size());
        isSame = size > 0 && goesOn() && there.read (parts[1].data(), size) == size
              && std::equal (parts[0].begin(), parts[0].begin() + size, parts[1].begin());
    }

    return isSame;
}

bool PackageFiles::isWatchFolder (const File& folder) const
{
    return folder == home.getParentDirectory() || folder == defaultWatchFolder;
}

bool PackageFiles::isAmongUsersFiles (const File& folder) const
{
    const auto isIn = [&] (const File& place) { return folder == place || folder.isAChildOf (place); };
    return (isIn (home.getParentDirectory()) || isIn (defaultWatchFolder)) && additionsTo (folder) == File()
        && ! isIn (File (Utilities::getDefaultKorvane3CatalogPath())) && ! isIn (getPresetsFolder())
        && ! isIn (PlugInManager::getPlugInsFolder());
}

// The user keeps programs there, too, like this one, and his own films. They would take a text for their own, and run it or show it.
static bool mayLieAmongFilms (const File& file)
{
    return desktop::isCalledLikeDocument (file) && ! file.hasFileExtension ("xml;xmp;txt;htm;html;srt;edl;csv;rtf");
}

// What a package beside the folder lays there, as far as something has those names.
std::map<File, QFFDescriptor> PackageFiles::findPlacesOf (const File& package, const File& folder)
{
    QFFileReader reader;
    std::set<std::tuple<File, QFFContentType, String>> names;
    const bool isItsOwn = package.getFileNameWithoutExtension() == folder.getFileName();    // see findOwnPlace

    if (! reader.LoadFile (package.getFullPathName()))
        return {};

    if (const auto list = xml::parseForeign (readDocument (reader, "ExtractInfo.xml")))
    {
        for (const auto& entry : readList (*list))
            if (const bool isUsual = entry.volume.text() == folder.getFileName();
                (isUsual || isItsOwn) && (entry.destination == besidePackage || ! isOfLibrary (entry)))
                names.emplace (isUsual || entry.volume.isEmpty() ? folder : entry.volume.in (folder), entry.type, entry.name.text());
    }
    else if (isItsOwn)
    {
        for (const auto& name : reader.GetPreviewFileNames())
            names.emplace (folder, QFFContentType::preview, name);

        for (const auto& name : reader.GetThumbNailNames())
            names.emplace (folder, QFFContentType::thumbnail, name);
    }

    std::map<File, QFFDescriptor> places;

    for (const auto& [place, type, name] : names)
        if (const auto file = ForeignName (name).in (place); place != File() && file.existsAsFile() && mayLieAmongFilms (file))
            if (const auto entry = reader.Describe (name, type))
                places.emplace (file, *entry);

    return places;
}

// Earlier versions noted nothing, and neither does a colleague's program for this one. Any package can hold a picture that the user has, so
// one is enough only for a package that was installed in those days. Of the oldest ones another edition may lie there.
void PackageFiles::compare (const File& package, const File& folder, FoldersOfPackages::Folder& all) const
{
    const auto places = findPlacesOf (package, folder);
    const auto name = package.getFileName();
    bool isAnySame = false;

    for (const auto& [file, entry] : places)
        if (mayGoOn() && isSame (file, entry, [this] { return mayGoOn(); }))
        {
            all.known.insert (file.getParentDirectory() == folder ? file : file.getParentDirectory());
            isAnySame = true;
        }

    all.isOfEarlier = all.isOfEarlier || (! places.empty() && KorvaneDB::IsDownloadedContentExistsInDB (name)
                                           && desktop::folderOrigin::mayHoldFromBefore (desktop::Folders::maker())
                                           && ! BroughtFiles (package).isAnythingThere()
                                           && (! InstalledPackage (name).isKnown() || isAnySame));
}

// Earlier versions have laid texts there, too. By these no package is known, so they don't count.
bool PackageFiles::isKnownByPackages (const File& folder, const juce::Array<File>& there) const
{
    constexpr int mostRead = 500;    // a colleague can have any number
    auto packages = folder.getParentDirectory().findChildFiles (File::findFiles, false, "*.tzd;*.TZD", File::FollowSymlinks::no);
    packages.removeRange (mostRead, packages.size());
    packages.insert (0, home);
    const auto numThere = std::ranges::count_if (there, [] (auto& file) { return file.isDirectory() || mayLieAmongFilms (file); });
    auto& all = foldersOfPackages->folders[folder];

    return std::ranges::any_of (packages, [&] (auto& package)
    {
        if (mayGoOn() && all.compared.insert (package).second)
            compare (package, folder, all);

        return all.isOfEarlier || (! all.known.empty() && 2 * std::ssize (all.known) >= numThere);
    });
}

// A package chooses the names of folders beside it, and a watch folder can be any of the user's. Other programs that read all pictures of a
// folder would take those of the package for his.
bool PackageFiles::isOfUser (const File& folder)
{
    const auto [known, isNew] = areOfUser.try_emplace (folder);

    if (isNew)
        known->second = holdsUsersFiles (folder);

    return known->second;
}

bool PackageFiles::holdsUsersFiles (const File& folder) const
{
    if (! isAmongUsersFiles (folder) || folder.isAChildOf (File (Utilities::GetPreferenceFilePath())))
        return false;

    constexpr int inSight = File::findFilesAndDirectories | File::ignoreHiddenFiles;
    const auto there = folder.findChildFiles (inSight, false, "*", File::FollowSymlinks::no);

    if (there.isEmpty())
        return desktop::Folders::isOfDesktop (folder) && ! isWatchFolder (folder);

    const desktop::NotesOfAll notes;
    const auto isNoted = [&] (const File& file) { return ! notes.findThings (file).empty(); };

    if (isWatchFolder (folder))
        return std::ranges::any_of (there, [&] (auto& file)
        {
            return ! file.isDirectory() && ! desktop::isOfOwnKind (file) && ! isNoted (file);
        });

    const auto isOfVolume = [&]
    {
        const auto places = KorvaneDB::textsOf ("SELECT DISTINCT catalogFolder FROM All_Products_Table WHERE catalogFolder <> ''");
        return std::ranges::any_of (places, [&] (auto& path) { return File::isAbsolutePath (path) && File (path) == folder; });
    };

    const auto hasFileOfPackage = [&]
    {
        const auto files = BroughtFiles::ofPackages();
        return std::ranges::any_of (files, [&] (auto& file) { return file.getParentDirectory() == folder && file.existsAsFile(); });
    };

    const auto holdsPackage = [&]    // with which it was unpacked, and a cover
    {
        constexpr int mostPictures = 3;
        const auto isMedium = [] (const File& file)
        {
            return ! file.isDirectory() && ! desktop::isOfOwnKind (file) && mayLieAmongFilms (file);
        };
        return std::ranges::count_if (there, isMedium) <= mostPictures && folder.getChildFile (home.getFileName()).hasIdenticalContentTo (home);
    };

    return (! isNoted (folder) || brought.isInAnother (folder)) && ! brought.isIn (folder) && ! holdsPackage() && ! isOfVolume()
        && ! hasFileOfPackage() && ! isKnownByPackages (folder, there);
}

// Where files go that have no place in a folder of his.
File PackageFiles::findOwnPlace (const ForeignName& volume)
{
    const auto own = getOwnFolder();
    const bool isItsOwn = home.getFileNameWithoutExtension() == "_" + volume.text();    // under which its items look for them
    const auto place = own == File() || isItsOwn || ForeignName::isOrder (volume.text()) ? own : folderIn (own, volume);

    for (const auto& folder : { own, place })
        if (isOfUser (folder))
            folderOfUser = folder;

    return place;
}

//---- Unpacking

bool PackageFiles::copyPackage (const std::function<bool (double)>& mayGoOn)
{
    const File file (package.filePath);

    if (! home.hasIdenticalContentTo (file))
        return brought.write (home, [&] { return desktop::copyFile (file, home, mayGoOn); });

    if (brought.isAsInstalled (home))    // else it would go when the install fails, and it may be the only one
        brought.add (home);

    return true;
}

bool PackageFiles::unpack()
{
    brought.lookForExchanged();
    const bool isDone = unpackAll();

    if (! isDone && ! mayGoOn())    // it may not have been known yet whose that folder is
        folderOfUser = File();

    return isDone;
}

bool PackageFiles::unpackAll()
{
    if (const auto list = xml::parseForeign (readDocument (package, "ExtractInfo.xml")))
        return unpackListed (readList (*list));

    const auto folder = getOwnFolder();

    if (isOfUser (folder))
    {
        folderOfUser = folder;
        return false;
    }

    const auto unpackEach = [&] (const std::vector<String>& names, QFFContentType type)
    {
        return std::ranges::all_of (names, [&] (auto& name) { return mayGoOn() && unpackInto (folder, ForeignName (name), type); });
    };

    return unpackEach (package.GetPreviewFileNames(), QFFContentType::preview)
        && unpackEach (package.GetThumbNailNames(), QFFContentType::thumbnail);
}

bool PackageFiles::unpackListed (const std::vector<Entry>& entries)
{
    int numDone = 0;
    struct Place { File usual; std::optional<File> own; };    // own: the usual one is a folder of the user's
    std::map<std::tuple<int, String, String>, Place> places;    // of thousands of files, and each is looked for on its drive

    return std::all_of (entries.begin(), entries.end(), [&] (auto& entry)
    {
        done = numDone++ / (double) entries.size();
        const auto [place, isNew] = places.try_emplace ({ entry.destination, entry.volume.text(), entry.productName });
        auto& [folder, own] = place->second;

        if (isNew)
        {
            folder = getFolder (entry);
            libraryAway = findLibraryAway (folder);

            if (libraryAway != File())
                return false;

            if (isOfUser (folder) || (ForeignName::isOrder (entry.volume.text()) && isWatchFolder (folder.getParentDirectory())
                                       && folder != getOwnFolder()))
                own = findOwnPlace (entry.volume);

            if (folderOfUser != File())
                return false;
        }

        // The letters of a font lie there, and it can't be used without them.
        if (isNew && entry.destination == catalog && folder == File() && isOfDisc (entry.volume))
            takenPlaces.push_back (entry.volume.in (File (Utilities::getDefaultKorvane3CatalogPath())));

        // What was there before he came stays, and packages are what a watch folder is for.
        const auto target = entry.name.in (folder);
        const bool isOpen = ! own || brought.isIn (target) || (isWatchFolder (folder) && desktop::isOfOwnKind (target));
        return folderOfUser == File() && mayGoOn() && unpackInto (isOpen ? folder : *own, entry.name, entry.type);
    });
}

// Looks of fonts are of two kinds, and items find theirs by name alone.
static File getOtherLook (const File& target)
{
    return target.hasFileExtension ("tzfont") ? target.withFileExtension ("myfont")
         : target.hasFileExtension ("myfont") ? target.withFileExtension ("tzfont") : target;
}

// Items take a look of the first kind where there are both, and texts the older one of two textures with one id.
void PackageFiles::moveHidingAway (const File& target, const File& otherLook, const File& usual)
{
    if (target.hasFileExtension ("myfont") && brought.isAsInstalled (otherLook) && brought.mayHave (otherLook)
         && ! package.Describe (otherLook.getFileName(), QFFContentType::preview))
        brought.moveAway (otherLook);

    if (! target.hasFileExtension ("tzTexture;tzPattern"))
        return;

    for (const auto& earlier : { usual, besideOther (usual, home.getFileNameWithoutExtension()) })
        if (earlier != target && brought.isAsInstalled (earlier) && brought.mayHave (earlier) && haveSameId (target, earlier))
            brought.moveAway (earlier);
}

// What may not be written is passed over, and so is what the package doesn't have.
bool PackageFiles::unpackInto (const File& folder, const ForeignName& name, QFFContentType type)
{
    const auto passOver = [&] (const char* why)
    {
        juce::Logger::writeToLog (package.filePath + ": " + name.text() + " is not unpacked: " + why);
        return true;
    };

    const auto entry = package.Describe (name.text(), type);

    if (! entry)
        return passOver ("it is missing");

    auto target = name.in (folder);

    if (target == File())
        return passOver ("it may not go there");

    // Also in the program's own folders: a shell that stands there takes "HEAD" and "config" for settings, which can name a command.
    if (! desktop::isCalledLikeDocument (target))
        return passOver ("packages bring no files of its kind");

    const File catalogFolder (Utilities::getDefaultKorvane3CatalogPath());
    const bool isLibrary = additionsTo (folder) != File() || folder == catalogFolder || folder.isAChildOf (catalogFolder);
    const bool isVolume = isLibrary && folder != catalogFolder;    // the user has named that one himself

    // He may pack what lies there, or play it. A library can also be among his own files, or move there.
    if (desktop::isOrderInSight (target) || (isVolume && desktop::isOrderInSight (folder)))
        return passOver ("other programs would take its name for an order");

    const auto isOwnPlace = [&]    // the library can lie in a watch folder, too
    {
        return additionsTo (folder) == File()
            && (target.isAChildOf (File (Utilities::getDefaultKorvane3CatalogPath())) || target.isAChildOf (home.getParentDirectory())
                 || target.isAChildOf (getPresetsFolder()));    // a font has no other looks
    };

    const auto usual = target, beside = besideOther (usual, home.getFileNameWithoutExtension());
    const bool isListed = desktop::isOfOwnKind (usual) && ! isOwnPlace();    // libraries show all that they hold
    const bool wasBeside = ! usual.exists() && beside.existsAsFile();

    if (isListed && (wasBeside || (! brought.mayHave (usual) && ! isSame (usual, *entry))) && brought.mayHave (beside))
        target = beside;

    // Players and picture programs read these by themselves, with a film of that name.
    if (isLibrary && ! folder.isAChildOf (desktop::Folders::maker()) && target.hasFileExtension ("srt;xmp;edl"))
        return passOver ("they would count for films of the user's");

    if (isCalled (name, "TzProject.xml") && folder.isDirectory() && ! brought.contains (folder))
        return passOver ("it would tell whose the files of that folder are");

    const auto other = getOtherLook (target);
    const auto isThere = [&]
    {
        const bool isIt = isSame (target, *entry);

        if (isIt)
        {
            foundThere.push_back (target);
            Holders::noteFound (brought.getThing(), brought.getThing(), target);
        }

        return isIt;
    };

    if ((! brought.mayHave (target) || brought.isExchanged (target)) && isThere())
    {
        if (other != target)
            brought.takeOverWhatIsLeft (other);

        moveHidingAway (target, other, usual);

        if (target.hasFileExtension ("myfont") && other.existsAsFile() && ! brought.isAsInstalled (other))    // which items take
            takenPlaces.push_back (other);

        return passOver ("it is there, and somebody else's");
    }

    // The program shows looks and textures wherever they came from. Films that the user has kept are in his projects.
    const bool isAmongFilms = additionsTo (folder) == File()
                           && (target.isAChildOf (home.getParentDirectory()) || target.isAChildOf (defaultWatchFolder));

    if (isAmongUsersFiles (folder) && ! mayLieAmongFilms (target))
        return passOver ("downloads have no files of its kind");

    // File managers show the program's own folders, too, when the user asks where an item lies.
    if (desktop::wouldBeRun (target, [&] { return std::make_unique<EntryStream> (*entry); }))
        return passOver ("it may be a program");

    for (const auto& place : std::set { target, other })
        if (! isAmongFilms && ! brought.mayHave (place))
            brought.takeOverWhatIsLeft (place);

    if (! brought.mayHave (target) || ! brought.mayHave (other) || (brought.isKept (target) && ! isSame (target, *entry)))
    {
        if (! isThere() && (isListed || isOwnPlace() || target.isAChildOf (defaultWatchFolder)))
            takenPlaces.push_back (target.exists() ? target : other);

        return passOver ("a file of that name is somebody else's");
    }

    if (! room.take (*entry) || desktop::FullDriveWatch::wouldEndIn (folder, juce::int64 (entry->end - entry->begin)))
        return false;

    if (brought.write (target, [&] { return package.ExtractFileToLocation (name.text(), target.getFullPathName(), type, true); }))
    {
        moveHidingAway (target, other, usual);
        return true;
    }

    const auto place = findFirstThere (target.getParentDirectory());

    if (canBeWrittenTo (place))
        return false;

    if (const auto own = writableInLibrary (folder); own != folder)
        return unpackInto (own, name, type);

    closedFolder = place;
    return false;
}
