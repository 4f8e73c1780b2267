#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/install/FilesOfOthers.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/manager/SharedFolders.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/packages/Holders.h>
#include <korvane3/catalog/packages/HostProjects.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/NumberedPictures.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProgramFolders.h>
#include <kit/files/RealFolders.h>
#include <platform/FileMode.h>
#include <platform/Leftovers.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FontInstall.h>
#include <platform/desktop/Trash.h>
#include <platform/desktop/UsersLinks.h>

using juce::File;
using juce::String;

static String listOfKept (const String& previewDiscId)    { return "previews of an earlier version of " + previewDiscId; }
String MadeForVolume::listOfGivenUp (const String& previewDiscId)    { return "previews that the user has without " + previewDiscId; }

MadeForVolume::MadeForVolume (const String& previewDiscId)
    : MadeFiles ("volume " + previewDiscId), disc (previewDiscId), fromBefore (listOfKept (previewDiscId))
{
    if (isEmpty() && disc.isNotEmpty())
        addFromBefore();
}

static String listOfWhole (const String& previewDiscId)    { return "places where an install has noted all of " + previewDiscId; }

bool MadeForVolume::isAnyKept (const String& previewDiscId)    { return ! MadeFiles (listOfKept (previewDiscId)).isEmpty(); }

void MadeForVolume::noteAsKept (const File& folder)
{
    for (const auto& file : findNotedIn ({ folder }))
        if (contains (file))
            fromBefore.add (file);
}

void MadeForVolume::noteAsGivenUp()
{
    MadeFiles givenUp (listOfGivenUp (disc));
    givenUp.forget();
    noteAsKept();
    noteFor (givenUp);
}

std::set<File> MadeForVolume::findGivenUp (const std::set<File>& places)
{
    MadeFiles givenUp (listOfGivenUp (disc));
    std::set<File> files, gone;    // the volume may bring those anew, with the same time

    for (const auto& file : givenUp.getFiles())
        if (std::ranges::any_of (places, [&] (auto& place) { return file.isAChildOf (place); }))
            (file.existsAsFile() && givenUp.contains (file) ? files : gone).insert (file);

    givenUp.leave (gone);
    return files;
}

void MadeForVolume::settleGivenUp (const std::set<File>& kept, const std::set<File>& cameAgain)
{
    std::set<File> his;
    std::set_difference (kept.begin(), kept.end(), cameAgain.begin(), cameAgain.end(), std::inserter (his, his.end()));
    leaveKept (his);

    for (const auto& file : cameAgain)
        if (! contains (file))    // an earlier disc of the volume didn't bring it
            for (auto* notes : { static_cast<MadeFiles*> (this), &fromBefore })
                notes->add (file);

    MadeFiles (listOfGivenUp (disc)).leave (cameAgain);
}

void MadeForVolume::noteAsWhole (const File& folder) const
{
    if (isAnyKept (disc))
        MadeFiles (listOfWhole (disc)).add (folder);
}

void MadeForVolume::leaveKept (const std::set<File>& files)
{
    leave (files);
    fromBefore.leave (files);
}

static File ownCatalog()    { return File (Utilities::getDefaultKorvane3CatalogPath()); }

bool MadeForVolume::isUsers (const String& previewDiscId, int state, int option)
{
    return state == kVolumeOwned || state == kVolumeWithoutPreviews
        || (state == kVolumeSuperseded && (option > kPreviewsInstalled || findHidden (previewDiscId) != File()));
}

bool MadeForVolume::isAnythingThere (const String& previewDiscId)
{
    // The first volume in a library has made the library's folder, too, which stays with the others.
    const auto made = MadeForVolume (previewDiscId).getFiles();
    return std::any_of (made.begin(), made.end(), [&] (auto& file) { return file.getFileName() == previewDiscId || ! file.isDirectory(); })
        || findHidden (previewDiscId) != File();
}

bool MadeForVolume::isOnlyTold (const String& previewDiscId)
{
    auto discs = KorvaneDB::textsOf ("SELECT previewDiscId FROM All_Products_Table WHERE previewDiscId = ? COLLATE NOCASE", previewDiscId);
    discs.add (previewDiscId);
    return std::none_of (discs.begin(), discs.end(), isAnythingThere)
        && ! KorvaneDB::exists ("SELECT 1 FROM All_Products_Table WHERE previewDiscId = ? COLLATE NOCASE AND (productInfo > 0 OR "
                                "(productInfo = ? AND option > 1))",    // another edition has its place, and it played from the web
                                previewDiscId, kVolumeSuperseded);
}

// The one that comes in its place may have the same name and version.
void MadeForVolume::forgetTold (const String& previewDiscId)
{
    KorvaneDB::execute ("UPDATE All_Products_Table SET previewDiscId = '', version = 'forgotten', productInfo = ? WHERE previewDiscId = ? "
                        "COLLATE NOCASE", kVolumeSuperseded, previewDiscId);
    KorvaneDB::execute ("DELETE FROM Master_disc_info WHERE previewDiscId = ? COLLATE NOCASE", previewDiscId);
}

String MadeForVolume::listOfUsers (const String& previewDiscId)    { return "the user's folders of " + previewDiscId; }
static String listOfDoubtful (const String& previewDiscId)    { return "folders that an earlier version used for " + previewDiscId; }

// Another drive of that name or place can have a folder of somebody's there.
static String listOfLeft (const String& previewDiscId, const File& folder)
{
    const auto drive = desktop::numberOfLibrarysDrive (folder);
    return MadeForVolume::foldersLeft + previewDiscId + (drive.isNotEmpty() ? " on " + drive : String());
}

// The drive was pulled out during an install, and has come back with half a file. A start removes that.
static bool isUnfinished (File file, const File& folder)
{
    while (file != folder && ! desktop::Leftovers::contain (file))
        file = file.getParentDirectory();

    return file != folder;
}

bool MadeForVolume::mayLieIn (const File& folder, const std::function<juce::int64 (const File&)>& sizeOfComing) const
{
    if (! folder.exists() && ! folder.isSymbolicLink())
        return true;

    const auto isIn = [&] (const MadeFiles& notes)
    {
        auto place = folder;

        while (! place.isRoot() && ! notes.isInPlace (place))    // it can be a folder of the user's that is only called alike
            place = place.getParentDirectory();

        return ! place.isRoot() && ! notes.isInAnother (folder);
    };

    if (isIn (*this) || isIn (MadeFiles (listOfDoubtful (disc))))
        return true;

    if (! folder.isDirectory())
        return false;

    // Letters and looks of fonts that were downloaded lie in folders that are called like these. A disc can have that name, too.
    const bool isOfPackage = ! BroughtFiles::findPackageIn (folder).isEmpty();

    if ((! isOfPackage && (isIn (MadeFiles (listOfLeft (disc, folder))) || Utilities::liesWithin (folder, getPresetsFolder())))
         || Utilities::liesWithin (folder, getStandardTextureFolder()))    // which the user may have copied
        return true;

    if (desktop::isKeptForSettings (folder))    // empty, perhaps
        return false;

    bool isAnyComing = false, areAllComing = true;    // anybody can bring the same programs as the user has there

    for (const auto& entry : juce::RangedDirectoryIterator (folder, true, "*", File::findFiles, File::FollowSymlinks::no))
    {
        if (sharedFolders::isNoteAsShared (entry.getFile()) || isUnfinished (entry.getFile(), folder))
            continue;

        const auto size = sizeOfComing (entry.getFile());
        isAnyComing = isAnyComing || size != none;
        areAllComing = areAllComing && size == entry.getFileSize() && desktop::isCalledLikeDocument (entry.getFile());
    }

    // In the catalog the user may have put his own beside those of a volume, and in their places. But a whole folder there can be his, too.
    return areAllComing || (! isOfPackage && Utilities::liesWithin (folder, ownCatalog())
                             && (isAnyComing || MadeFiles (listOfUsers (disc)).contains (folder)));
}

bool MadeForVolume::makeWay (const File& written, const File& target)
{
    return keepsAge (written, target, [&] { return desktop::makeWay (written, target); });
}

// Fonts have no other location, and any package can put something there.
String MadeForVolume::sayTaken (const File& folder)
{
    if (desktop::isKeptForSettings (folder))
        return desktop::tellSettings (folder);

    const auto package = BroughtFiles::findPackageIn (folder);
    return folder.getFullPathName() + (package.isEmpty() ? " holds something else. Please choose another location."
                                                         : " holds files of " + package.quoted() + ". Please uninstall that first, with "
                                                           "its files, or choose another location.");
}

//---- Volumes that were installed before there were notes

namespace
{
    // Files are called after the volume's items, with something behind it or without an ending: "DB0101_M.mov", and "PC0101.jpg" of the
    // item "PC0101_L_RGB". Others its document names as they are.
    class NamedFiles
    {
    public:
        NamedFiles (const String& previewDiscId, const std::set<File>& broughtByPackages) : ofPackages (broughtByPackages)
        {
            for (const auto row : KorvaneDB::select ("SELECT i.field1 FROM Products_Data_Table i JOIN Category_Info_Table c USING "
                                                     "(contentIdentifier) JOIN All_Products_Table v ON v.volumeIdentifier = "
                                                     "c.volumeIdentifier WHERE v.previewDiscId = ?", previewDiscId))
            {
                const auto id = row.text (0).toLowerCase();
                const std::set<String> names { id, id.upToLastOccurrenceOf (".", false, false), id.replace ("_pal_", "_") };
                items.insert (names.begin(), names.end());
                namesOfItems.push_back (names);
            }

            // The catalog keeps these by the volume's name, which any other document can use.
            if (CatalogImport volume; volume.read (SavedDocument::placeOf (previewDiscId)) == ProcedureStatus::Success)
                for (const auto& name : volume.getDocument().additionalFiles)
                    others.insert (name);
        }

        // A stranger's document can name them like those of a download.
        bool contain (const File& file) const    { return isCalledAlike (file) && ! ofPackages.contains (file); }

        // A disc can list all names that a camera gives. An install has brought a file for nearly each of its own.
        bool areMostlyThere (const std::vector<File>& files) const
        {
            std::set<String> there;
            size_t seen = 0;

            for (const auto& file : files)
                if (const auto name = file.getFileNameWithoutExtension(); file.existsAsFile())
                    there.insert ({ name.toLowerCase(), withoutEnding (name).toLowerCase() });

            const auto isThere = [&] (String name)
            {
                for (; ! there.contains (name); name = name.upToLastOccurrenceOf ("_", false, false))
                    if (! name.containsChar ('_'))
                        return false;

                return true;
            };

            for (const auto& names : namesOfItems)
                seen += std::ranges::any_of (names, isThere);

            for (const auto& name : others)
                seen += there.contains (name.upToLastOccurrenceOf (".", false, false).toLowerCase());

            return 2 * seen >= namesOfItems.size() + others.size();
        }

        // What only one of them has is more likely the user's, like "_Final".
        void leaveOutRareEndings (std::vector<File>& files) const
        {
            std::map<String, int> times;
            const auto endingOf = [&] (const File& file)
            {
                const auto name = file.getFileNameWithoutExtension(), ending = name.fromLastOccurrenceOf ("_", false, false);
                const bool isWord = ending != name && ! ending.containsOnly ("0123456789") && ! ending.equalsIgnoreCase ("Matte");
                const bool isBehindItem = items.contains (name.upToLastOccurrenceOf ("_", false, false).toLowerCase())
                                       && ! items.contains (name.toLowerCase());
                return isWord && isBehindItem && ! others.contains (file.getFileName()) && ! file.isDirectory() ? ending : String();
            };

            for (const auto& file : files)
                ++times[endingOf (file)];

            std::erase_if (files, [&] (auto& file) { const auto ending = endingOf (file); return ending.isNotEmpty() && times[ending] == 1; });
        }

    private:
        bool isCalledAlike (const File& file) const
        {
            if (others.contains (file.getFileName()))
                return true;

            if (isOfHostApplication (file))
                return false;

            const auto name = file.getFileNameWithoutExtension(), known = withoutEnding (name).toLowerCase();
            const auto longer = items.lower_bound (name.toLowerCase() + "_");
            const bool isBeginning = name.isNotEmpty() && longer != items.end() && longer->startsWith (name.toLowerCase() + "_");
            return isBeginning || items.contains (name.toLowerCase()) || items.contains (known) || isPictureOfLine (file);
        }

        // People call their projects after the clip that they use.
        static bool isOfHostApplication (const File& file)    { return HostProjects::isProject (file) || file.hasFileExtension ("psd"); }

        // Those of volumes are like "_Matte" and "_01". Renders are called "_1", "_10" or "_alpha", and by the user "_graded".
        static String withoutEnding (const String& name)
        {
            const auto ending = name.fromLastOccurrenceOf ("_", false, false);
            const bool isNumber = ending.length() == 2 && ending[0] == '0' && ending.containsOnly ("0123456789");
            const bool isWord = juce::CharacterFunctions::isUpperCase (ending[0]) && ! ending.containsAnyOf (" -.");
            return isNumber || isWord ? name.upToLastOccurrenceOf ("_", false, false) : name;
        }

        // Some lines have one for many items. It came with the previews, and was copied to the line's own folder.
        static bool isPictureOfLine (const File& file)
        {
            const auto lines = File (Utilities::getProductSpecificFolder()).findChildFiles (File::findDirectories, false);
            return file.hasFileExtension ("jpg") && std::any_of (lines.begin(), lines.end(), [&] (auto& line)
            {
                const auto picture = line.getChildFile (file.getFileName());
                return picture.existsAsFile() && picture.hasIdenticalContentTo (file);
            });
        }

        std::set<String> items, others;
        std::vector<std::set<String>> namesOfItems;
        const std::set<File>& ofPackages;
    };
}

// In a catalog that several people share, each has installed some.
static void leaveOutOthers (std::vector<File>& files)
{
    std::erase_if (files, [] (auto& file) { return ! desktop::FileMode (file).isOfUser(); });
}

// In the user's copy of a disc sources have the names of items, too, in folders that each line calls differently. There only a file that is
// called like one of the disc's previews, and lies beside those folders, can come from an install.
static bool findNamed (const File& folder, const NamedFiles& names, bool withSources, std::vector<File>& found)
{
    const auto before = found.size();
    const auto ofDisc = folder.getChildFile ("Korvane3");
    const bool isDisc = ofDisc.isDirectory();
    std::set<String> previews;

    if (isDisc)
        for (const auto& file : ofDisc.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
            previews.insert (file.getFileName());

    for (const auto& entry : folder.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
    {
        const bool isFolder = entry.isDirectory(), isSources = isDisc || entry.getFileName() == "Source";

        if (! entry.isSymbolicLink() && (isFolder ? (withSources || ! isSources) && findNamed (entry, names, withSources, found)
                                                  : names.contain (entry) && (! isDisc || previews.contains (entry.getFileName()))))
            found.push_back (entry);
    }

    return found.size() > before;
}

bool MadeForVolume::isMounted (const File& folder)    { return desktop::Folders::volumeRoots().contains (folder.getParentDirectory()); }

static bool isAnyFontIn (const File& folder)
{
    using Files = juce::RangedDirectoryIterator;
    return std::any_of (Files (folder, true, "*", File::findFiles, File::FollowSymlinks::no), Files(),
                        [] (auto& entry) { return entry.getFile().hasFileExtension ("ttf;otf;phf;tzf"); });
}

// The catalog doesn't name the files of templates and fonts.
bool MadeForVolume::arePreviewsIn (const File& folder, const String& previewDiscId, const std::set<File>& ofPackages)
{
    const auto& line = ProductLine::named (KorvaneDB::isPreviewDiscExists (previewDiscId).value_or (String()));
    std::vector<File> found;
    return folder.isDirectory() && ! isMounted (folder)
        && (line.kind == ItemKind::project                    ? folder.getChildFile ("TzProject.xml").existsAsFile()
            : line.catalog.form == CatalogTraits::Form::fonts ? isAnyFontIn (folder)
                                                              : findNamed (folder, NamedFiles (previewDiscId, ofPackages), false, found));
}

// Only an earlier version has installed any. A catalog that came with somebody else's settings can name the user's own folder, and call its
// items like his films.
static bool mayBeFromBefore()    { return desktop::folderOrigin::mayHoldFromBefore (desktop::Folders::maker()); }

// The catalog doesn't name the list of a disc's songs, for instance.
bool MadeForVolume::isForProgramAlone (const File& file)
{
    return file.hasFileExtension ("gob") || desktop::isOfOwnKind (file);
}

File MadeForVolume::findOtherThanPreviews (const File& folder, const juce::StringArray& previewDiscIds)
{
    std::vector<File> previews;
    bool isAnyKnown = false;

    for (const auto& disc : previewDiscIds)
    {
        const auto& line = ProductLine::named (KorvaneDB::isPreviewDiscExists (disc).value_or (String()));
        const MadeForVolume made (disc);
        const bool wasInstalledThere = made.contains (folder);

        if (wasInstalledThere && ! made.heldOthers (folder))    // else it was there before the volume came
            return {};

        if (! wasInstalledThere && (line.kind == ItemKind::project || line.catalog.form == CatalogTraits::Form::fonts))
            continue;

        isAnyKnown = true;

        if (! wasInstalledThere || mayBeFromBefore())    // else the notes tell, and a stranger's disc can call its items like his photos
            findNamed (folder, NamedFiles (disc, {}), true, previews);
    }

    if (! isAnyKnown)
        return {};

    const std::set<File> known (previews.begin(), previews.end());
    const auto isPreview = [&] (const File& file)    // of an element's two forms the catalog names the first one
    {
        return known.contains (file) || known.contains (file.getSiblingFile (file.getFileName().replace ("_B", "_A")));
    };
    const desktop::NotesOfAll notes;

    for (const auto& entry : juce::RangedDirectoryIterator (folder, true, "*", File::findFiles | File::ignoreHiddenFiles,
                                                            File::FollowSymlinks::no))
        if (const auto file = entry.getFile(); ! isPreview (file) && ! isForProgramAlone (file)
             && ! desktop::isOfFileManager (file) && notes.findThings (file).empty())
            return file;

    return {};
}

bool MadeForVolume::isDisc (const File& folder)    { return isMounted (folder) || folder.getChildFile ("Korvane3").isDirectory(); }

void MadeForVolume::leaveToUser (const File& folder) const
{
    if (folder.isDirectory() && Utilities::liesWithin (folder, ownCatalog()))    // elsewhere it counts as his when it is found again
        MadeFiles (listOfUsers (disc)).add (folder);
}

bool MadeForVolume::isOfUser (const File& folder, const String& previewDiscId)
{
    return MadeFiles (listOfUsers (previewDiscId)).isNoted (folder);    // also when it is a link by now
}

bool MadeForVolume::mayBeOthers (const File& folder)
{
    return desktop::mayBeShared (folder) || (folder.isDirectory() && ! desktop::FileMode (folder).isOfUser());
}

void MadeForVolume::tellOthersOfUse (const File& folder) const
{
    if (mayBeOthers (folder) && ! isNoted (folder))
        sharedFolders::noteAsShared (folder, true);

    noteIfOthersCame (folder);
}

bool MadeForVolume::haveOthersCome (const File& folder) const
{
    return isMadeAnew (folder) && desktop::mayBeShared (folder) && ! desktop::isOnNamesake (folder);
}

void MadeForVolume::noteIfOthersCame (const File& folder) const
{
    if (haveOthersCome (folder))
        sharedFolders::noteAsShared (folder, true);
}

bool MadeForVolume::isOnlyAssigned (const File& folder) const
{
    return isOfUser (folder, disc) && ! MadeFiles (listOfDoubtful (disc)).isNoted (folder) && findNotedIn ({ folder }).empty();
}

void MadeForVolume::noteAsUsers (const File& folder, const String& previewDiscId)
{
    if (! Utilities::liesWithin (folder, ownCatalog()))
        MadeFiles (listOfUsers (previewDiscId)).add (folder);
    else
        noteAsFound (folder, previewDiscId);    // an earlier version's, or put there by hand
}

// Also one that isn't there yet: the user may make it himself, and put his clips into it. Where it really lay the first time stays noted.
static void noteFolder (desktop::MadeFiles& notes, const File& folder)
{
    if (! notes.isNoted (folder) || ! notes.leadsElsewhere (folder))
        notes.add (File ("/"), folder);
}

static bool isNotedIn (const File& folder, const String& previewDiscId)
{
    const desktop::MadeFiles made ("volume " + previewDiscId);
    const auto noted = made.getFiles();
    return std::any_of (noted.begin(), noted.end(), [&] (auto& file) { return file == folder || file.isAChildOf (folder); })
        && ! made.isInAnother (folder);
}

// Nothing tells the previews there from clips that the user has made of them: he cuts and grades all of them, and a copy gives all files the
// same time. So all is his.
void MadeForVolume::noteAsFound (const File& folder, const String& previewDiscId)
{
    if (isNotedIn (folder, previewDiscId))
        return;

    MadeFiles doubtful (listOfDoubtful (previewDiscId)), ofUser (listOfUsers (previewDiscId));
    noteFolder (doubtful, folder);
    noteFolder (ofUser, folder);

    for (const auto row : KorvaneDB::select ("SELECT v.volumeName, p.productCategory FROM All_Products_Table v JOIN "
                                             "Products_Schema_Table p USING (productIdentifier) WHERE v.previewDiscId = ?", previewDiscId))
        if (const auto extrasOf = ProductLine::named (row.text (1)).install.extrasOf; extrasOf != nullptr)    // these go by its name alone
            noteFolder (ofUser, extrasOf (row.text (0)));
}

void MadeForVolume::noteAsCopied (const File& folder, const File& copy, const String& previewDiscId)
{
    if (isNotedIn (copy, previewDiscId))    // it was installed there once
        return;

    MadeForVolume made (previewDiscId);
    made.copied (folder, copy);

    for (const auto& file : made.getFiles())
        if (file.isAChildOf (copy))
            made.fromBefore.add (file);

    noteAsFound (copy, previewDiscId);    // if there were no notes
}

static String listOfHidden (const String& previewDiscId)    { return "where previews are hidden of " + previewDiscId; }

void MadeForVolume::noteHidden (const String& previewDiscId, const File& folder)
{
    MadeFiles hidden (listOfHidden (previewDiscId));
    hidden.forget();

    if (folder != File())
        noteFolder (hidden, folder);
}

File MadeForVolume::findHidden (const String& previewDiscId)
{
    for (const auto& folder : MadeFiles (listOfHidden (previewDiscId)).getFiles())
        if (folder.isDirectory() || Utilities::isOnMissingDrive (folder))
            return folder;

    return {};
}

void MadeForVolume::noteReplaced (const String& volume, const String& previewDiscId)
{
    for (const auto row : KorvaneDB::select ("SELECT previewDiscId, catalogFolder FROM All_Products_Table WHERE volumeName = ? AND "
                                             "previewDiscId NOT IN ('', ?) AND productInfo IN (1, 3)", volume, previewDiscId))
        if (File::isAbsolutePath (row.text (1)))
        {
            noteHidden (row.text (0), File (row.text (1)));
            noteAsFound (File (row.text (1)), row.text (0));
        }
}

// Earlier versions let the user assign a folder of full clips, which have the same names, and he can migrate one. A volume's document says
// how large its previews are, more or less.
static bool areFullClips (const std::vector<File>& files, const String& previewDiscId)
{
    double megabytesOfPreviews = 0;

    for (const auto row : KorvaneDB::select ("SELECT totalPreviewSize FROM All_Products_Table WHERE previewDiscId = ?", previewDiscId))
        megabytesOfPreviews += row.decimal (0);

    const auto limit = (3 * megabytesOfPreviews + 20) * (1 << 20);
    return megabytesOfPreviews > 0
        && std::accumulate (files.begin(), files.end(), 0.0, [] (double sum, auto& file) { return sum + double (file.getSize()); }) > limit;
}

// The volume's document was kept when the first install had ended. After another one all files are newer, and it took a while.
static juce::Time whenInstalled (const std::vector<File>& files, const String& previewDiscId)
{
    const auto timeOf = [] (const File& file) { return file.getLastModificationTime(); };
    const auto first = timeOf (*std::min_element (files.begin(), files.end(), [&] (auto& a, auto& b) { return timeOf (a) < timeOf (b); }));
    const auto kept = timeOf (SavedDocument::placeOf (previewDiscId));
    return kept < first ? first + juce::RelativeTime::hours (1) : kept + juce::RelativeTime::minutes (1);
}

// What the catalog names, where it says that the volume lies. Discs, and copies that the user made of them, keep their sources.
void MadeForVolume::addFromBefore()
{
    if (! mayBeFromBefore())
        return;

    std::set<File> folders, extras;

    for (const auto row : KorvaneDB::select ("SELECT v.catalogFolder, v.volumeName, p.productCategory FROM "
                                             "All_Products_Table v JOIN Products_Schema_Table p USING (productIdentifier) WHERE "
                                             "v.previewDiscId = ? AND v.productInfo IN (1, 3) AND v.option = 1", disc))
    {
        const auto& line = ProductLine::named (row.text (2));

        if (File::isAbsolutePath (row.text (0)))
            folders.insert (File (row.text (0)));

        if (line.install.extrasOf != nullptr)
            extras.insert (line.install.extrasOf (row.text (1)));
    }

    folders.insert (extras.begin(), extras.end());

    if (folders.empty())
        return;

    const auto ofPackages = BroughtFiles::ofPackages();
    const NamedFiles names (disc, ofPackages);
    const MadeFiles ofUser (listOfUsers (disc));
    MadeFiles doubtful (listOfDoubtful (disc));

    for (const auto& folder : folders)
    {
        const bool isUsers = ofUser.isNoted (folder) || isMounted (folder), isInCatalog = Utilities::liesWithin (folder, ownCatalog());
        const bool isOwn = (isInCatalog || extras.contains (folder)) && ! doubtful.contains (folder);    // it may have moved there
        const bool withSources = isInCatalog && isOwn && ! folder.getChildFile ("Korvane3").exists();
        std::vector<File> found;

        if (! folder.isDirectory() || folder.isSymbolicLink() || isUsers || ! findNamed (folder, names, withSources, found)
             || ! names.areMostlyThere (found) || (! isInCatalog && areFullClips (found, disc)))
            continue;

        leaveOutOthers (found);
        names.leaveOutRareEndings (found);    // a copy of the home can give all files one time

        if (found.empty())
            continue;

        // By the user. A clip of his own that he copied to the place of a preview has kept its old time.
        const auto isChanged = [installed = whenInstalled (found, disc)] (auto& file)
        {
            const auto written = file.getLastModificationTime();
            return file.existsAsFile() && (written > installed || installed - written > juce::RelativeTime::days (1));
        };

        if (isOwn)
        {
            for (const auto& file : found)
                if (! isChanged (file))
                {
                    add (file);
                    fromBefore.add (file);
                }

            add (folder);
        }

        if ((! isOwn || std::any_of (found.begin(), found.end(), isChanged)) && ! doubtful.contains (folder))
            doubtful.add (folder);
    }
}

// A folder of the user's can be large, and lie on a slow drive: the first file will do. Other volumes may lie in it, too, or what packages
// need.
String MadeForVolume::tellOfUsersFiles (const File& folder)
{
    const bool isInUse = KorvaneDB::exists ("SELECT 1 FROM All_Products_Table WHERE productInfo IN (1, 3) AND catalogFolder = ?",
                                            folder.getFullPathName());

    const Holders others ({ "volume " + folder.getFileName() });

    if (folder != File() && ! isInUse && desktop::isFolder (folder))
        for (const auto& entry : juce::RangedDirectoryIterator (folder, true, "*", File::findFilesAndDirectories | File::ignoreHiddenFiles,
                                                                File::FollowSymlinks::no))
            if (const auto file = entry.getFile(); (! entry.isDirectory() || desktop::isClosed (file)) && ! others.isHeld (file))
                return desktop::isReadOnly (folder)
                         ? folder.getFullPathName() + " is on a drive that is read-only now, and what is there stays."
                         : "There are still files in " + folder.getFullPathName() + " that may be yours, like "
                             + file.getFileName().quoted() + ".";

    return {};
}

// Of what an earlier version has installed only the files are noted that the catalog names.
bool MadeForVolume::isWholeNoted (const File& folder, const String& previewDiscId)
{
    return ! isAnyKept (previewDiscId) || MadeFiles (listOfWhole (previewDiscId)).contains (folder);
}

bool MadeForVolume::isWholeNoted (const File& folder) const    { return contains (folder) && isWholeNoted (folder, disc); }

// Some systems put "._A.mov" beside each "A.mov" on a stick that they have seen.
static bool isBesideItsFile (const File& file)
{
    const auto name = file.getFileName();
    return name.startsWith ("._") && file.getSiblingFile (name.substring (2)).existsAsFile();
}

// A copy of the home can give all files another time. The same previews can have been there before the install, as a colleague's.
std::vector<File> MadeForVolume::findUsersFiles (const File& folder)
{
    const Holders all ({}), others ({ getThing() });
    const MadeFiles foundThere (Holders::listOfNeeded (getThing()));
    const auto kept = findGivenUp ({ folder });
    const bool isNoted = isWholeNoted (folder);
    std::vector<File> files;

    for (const auto& file : folder.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
        if (kept.contains (file) || (isNoted && ! desktop::isOfFileManager (file) && ! isBesideItsFile (file)
                                     && ! sharedFolders::isNoteAsShared (file) && ! maySuit (file)
                                     && ! (foundThere.isNoted (file) ? others : all).isHeld (file)))
            files.push_back (file);

    return files;
}

bool MadeForVolume::moveToTrash (const File& folder, const std::set<File>& meant)
{
    const auto isMeant = [&] (auto& file) { return meant.contains (file); };
    const auto isLinkToFolder = [] (const File& file) { return file.isSymbolicLink() && file.isDirectory(); };    // the user's
    auto files = folder.findChildFiles (File::findFilesAndDirectories, true, "*", File::FollowSymlinks::no);
    const bool isAllSeen = ! desktop::isClosed (folder) && std::ranges::none_of (files, [] (auto& entry)
    {
        return entry.isDirectory() && (desktop::isClosed (entry) || desktop::isMountPoint (entry));    // a drive would go along
    });
    const bool staysItself = isLinkToFolder (folder) || std::any_of (files.begin(), files.end(), isLinkToFolder);
    files.removeIf ([] (auto& file) { return file.isDirectory() && ! file.isSymbolicLink(); });
    const bool isWhole = isAllSeen && ! staysItself
                      && (files.isEmpty() ? isMeant (folder) : std::all_of (files.begin(), files.end(), isMeant));

    // Nothing can be moved out of a protected one, as a copy from a disc is, and then it would be deleted.
    if (isWhole || std::any_of (files.begin(), files.end(), isMeant))
        desktop::makeWritable (folder, false);

    if (isWhole && desktop::moveToTrash (folder))
        return true;

    const auto mayEnter = [&] (const File& entry)
    {
        return ! entry.isSymbolicLink() || isMeant (entry) || desktop::usersLinks::contain (entry);
    };

    // A drive's own folder stays, and so does one beside which the user may not write.
    for (const auto& entry : folder.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
        if (entry.isDirectory() ? mayEnter (entry) && ! moveToTrash (entry, meant)
                                : isMeant (entry) && ! desktop::moveToTrash (entry))
            return false;    // there is no trash, and thousands of files may follow

    return true;
}

void MadeForVolume::leaveGone (MadeFiles& made, const std::set<File>& moved)
{
    std::set<File> places, gone;

    for (const auto& file : moved)
        places.insert ({ file, file.getParentDirectory() });

    for (const auto& file : made.getFiles())
    {
        auto place = file;

        while (! places.contains (place) && ! place.isRoot())
            place = place.getParentDirectory();

        if (! place.exists() && ! place.isSymbolicLink())
            gone.insert (file);
    }

    made.leave (gone);
}

String MadeForVolume::listOfEarlier (const String& previewDiscId)    { return "previews before an install of " + previewDiscId; }

static String listOfEarlierPlace (const String& previewDiscId)    { return "place before an install of " + previewDiscId; }

// Lists hold paths only.
static File placeOf (PlayOption source)    { return File ("/" + String (source)); }
static const File behindOther ("/behind another edition");

void MadeForVolume::noteAsEarlier()
{
    FilesOfOthers::forgetGivenUp (disc);
    MadeFiles earlier (listOfEarlier (disc)), place (listOfEarlierPlace (disc));
    earlier.forget();
    noteFor (earlier);
    place.forget();

    for (const auto row : KorvaneDB::select ("SELECT catalogFolder, option, productInfo FROM All_Products_Table WHERE previewDiscId = ?",
                                             disc))
    {
        const auto source = (PlayOption) row.integer (1);
        const bool isElsewhere = source == kPreviewsOnWeb || source == kPreviewsOnDisc, isBehind = row.integer (2) == kVolumeSuperseded;
        const auto folder = isElsewhere || isBehind             ? findHidden (disc)
                          : File::isAbsolutePath (row.text (0)) ? File (row.text (0)) : File();

        if (! isUsers (disc, row.integer (2), source))
            continue;

        if (isBehind)
            noteFolder (place, behindOther);

        if (isElsewhere)
            noteFolder (place, placeOf (source));

        if (folder != File())
            noteFolder (place, folder);
    }
}

File MadeForVolume::findEarlierPlace() const
{
    for (const auto& folder : MadeFiles (listOfEarlierPlace (disc)).getFiles())
        if (! folder.getParentDirectory().isRoot() && (folder.isDirectory() || Utilities::isOnMissingDrive (folder)))
            return folder;

    return {};
}

bool MadeForVolume::wasAnythingIn (const File& folder) const
{
    const auto earlier = MadeFiles (listOfEarlier (disc)).getFiles();
    return findEarlierPlace() == folder || std::ranges::any_of (earlier, [&] (auto& file) { return file.isAChildOf (folder); });
}

bool MadeForVolume::wasEarlier (const File& place) const
{
    const auto places = MadeFiles (listOfEarlierPlace (disc)).getFiles();
    return std::ranges::find (places, place) != places.end();
}

PlayOption MadeForVolume::findEarlierSource() const
{
    return wasEarlier (placeOf (kPreviewsOnWeb))  ? kPreviewsOnWeb
         : wasEarlier (placeOf (kPreviewsOnDisc)) ? kPreviewsOnDisc : kPreviewsInstalled;
}

void MadeForVolume::waitAsEarlier() const
{
    if (! wasEarlier (behindOther))
        return;

    const auto source = findEarlierSource();
    noteHidden (disc, findEarlierPlace());
    KorvaneDB::execute ("UPDATE All_Products_Table SET productInfo = ?, option = ? WHERE previewDiscId = ? AND productInfo NOT IN (1, 3)",
                        kVolumeSuperseded, source != kPreviewsInstalled ? source : 0, disc);
}

bool MadeForVolume::playAsEarlier (MyProductData& volume) const
{
    const auto folder = findEarlierPlace();

    if (wasEarlier (behindOther))
        return false;

    if (const auto source = findEarlierSource(); source != kPreviewsInstalled)
    {
        noteHidden (disc, folder);
        volume.catalogFolder.clear();
        volume.option = source;
        return true;
    }

    volume.catalogFolder = folder.getFullPathName();
    volume.option = kPreviewsInstalled;
    return folder != File();
}

void MadeForVolume::keepEarlier()
{
    MadeFiles earlier (listOfEarlier (disc));
    earlier.noteFor (fromBefore);
    earlier.forget();
}

std::set<File> MadeForVolume::findKept() const
{
    std::set<File> kept;

    for (const auto& file : getFiles())
        if (isKept (file) || (file.isDirectory() && fromBefore.contains (file)))    // what it held may come back
            for (auto place = file; ! place.isRoot() && kept.insert (place).second;)
                place = place.getParentDirectory();

    return kept;
}

// What stays remains noted, also if the program is killed meanwhile: the next install may still take its place, and moves it to the trash.
static bool removeOthers (desktop::MadeFiles& made, const File& folder, const std::set<File>& kept)
{
    std::set<File> going;

    for (const auto& file : made.getFiles())
        if ((file == folder || file.isAChildOf (folder)) && ! kept.contains (file))
            going.insert (file);

    return made.remove (going);
}

bool MadeForVolume::cameAgainTo (const File& place) const
{
    auto folder = place.isDirectory() ? place : place.getParentDirectory();    // textures lie in one that isn't called like the disc

    do
    {
        if (sharedFolders::isNotedAsShared (folder))
            return true;

        folder = folder.getParentDirectory();
    }
    while (isNoted (folder));

    folder = place;

    for (; folder.getFileName() != disc; folder = folder.getParentDirectory())
        if (folder == folder.getParentDirectory())
            return false;

    const auto isHere = [&] (const String& path)
    {
        const File own (File::isAbsolutePath (path) ? path : String());
        return own != File() && own != folder && ! own.exists() && desktop::isSamePlace (own, {}, folder);
    };

    return sharedFolders::isNotedAsShared (folder) || haveOthersCome (folder)
        || std::ranges::any_of (KorvaneDB::textsOf ("SELECT catalogFolder FROM All_Products_Table WHERE productInfo IN (1, 3) AND "
                                                    "previewDiscId = ?", disc), isHere);
}

void MadeForVolume::leaveToOtherMachine (const File& folder)
{
    leaveKept (findNotedIn ({ folder }));
    FilesOfOthers::forgetGivenUp (disc);
}

bool MadeForVolume::takeBackCopy (const File& folder)    { return removeOthers (*this, folder, findKept()); }

// An install writes its previews one after the other. What came at another time, or is much larger than the others of its kind, can be a
// clip of the user's in the place of one. Where nothing tells when the install was, all stay.
static void leaveOutClipsOfUser (std::vector<File>& files)
{
    constexpr double longestPause = 60;
    constexpr juce::int64 timesLarger = 5, alwaysSmall = 100000;
    std::multimap<juce::Time, File> byTime;
    std::map<String, std::multiset<juce::int64>> sizes;

    for (const auto& file : files)
        if (file.existsAsFile())
        {
            byTime.emplace (file.getLastModificationTime(), file);
            sizes[file.getFileExtension()].insert (file.getSize());
        }

    std::vector<std::set<File>> together;
    juce::Time last;

    for (const auto& [written, file] : byTime)
    {
        if (together.empty() || (written - last).inSeconds() > longestPause)
            together.emplace_back();

        together.back().insert (file);
        last = written;
    }

    std::ranges::stable_sort (together, std::greater(), &std::set<File>::size);
    const bool isClear = together.size() == 1 || (together.size() > 1 && together[0].size() > together[1].size());

    const auto isPreview = [&] (const File& file)
    {
        const auto& ofKind = sizes[file.getFileExtension()];
        return isClear && together[0].contains (file)
            && file.getSize() <= alwaysSmall + timesLarger * *std::next (ofKind.begin(), std::ptrdiff_t (ofKind.size() - 1) / 2);
    };

    std::erase_if (files, [&] (auto& file) { return file.existsAsFile() && ! isPreview (file); });
}

std::set<File> MadeForVolume::findDoubtful (const File& folder) const
{
    std::vector<File> found;

    if (const MadeFiles doubtful (listOfDoubtful (disc)); doubtful.contains (folder) && ! isOfUser (folder, disc) && mayBeFromBefore())
    {
        const auto ofPackages = BroughtFiles::ofPackages();
        const NamedFiles names (disc, ofPackages);
        findNamed (folder, names, false, found);

        if (! names.areMostlyThere (found))
            found.clear();

        names.leaveOutRareEndings (found);

        // The previews were there when the folder was noted. The system tells when a file came to its place, whatever its own time.
        std::erase_if (found, [then = doubtful.getLastNoted()] (auto& file) { return file.existsAsFile() && file.getCreationTime() > then; });
        leaveOutClipsOfUser (found);
    }

    leaveOutOthers (found);

    if (! Utilities::liesWithin (folder, ownCatalog()) && areFullClips (found, disc))
        found.clear();

    for (const auto& file : fromBefore.getFiles())
        if (file.isAChildOf (folder) && fromBefore.contains (file))    // with the folders, as files in others stay
            found.push_back (file);

    const bool hasFiles = std::any_of (found.begin(), found.end(), [] (auto& file) { return file.existsAsFile(); });
    return hasFiles ? std::set<File> (found.begin(), found.end()) : std::set<File>();
}

std::set<File> MadeForVolume::leaveToOthers (const File& folder)
{
    std::vector<File> going;
    std::set<File> neededThere;

    for (const auto* notes : { static_cast<MadeFiles*> (this), &fromBefore })
        for (const auto& file : notes->getFiles())
            if (file.isAChildOf (folder) && notes->contains (file))
                going.push_back (file);

    const auto theirs = Holders ({ getThing() }).handOver (going);
    leaveKept (theirs);
    MadeFiles needed (Holders::listOfNeeded (getThing()));

    for (const auto& file : needed.getFiles())
        if (file.isAChildOf (folder))
            neededThere.insert (file);

    needed.leave (neededThere);
    return theirs;
}

// What tells other machines of the volume there has nothing to say once the last of it goes.
static void takeNoteAlong (desktop::MadeFiles& made, const File& folder, std::set<File>& going)
{
    const auto note = sharedFolders::findNoteAsShared (folder);

    if (note == File())
        return;

    const auto isPlainFolder = [] (const File& entry)
    {
        return entry.isDirectory() && ! entry.isSymbolicLink() && ! desktop::isClosed (entry);
    };

    for (const auto& entry : folder.findChildFiles (File::findFilesAndDirectories, true, "*", File::FollowSymlinks::no))
        if (entry != note && ! going.contains (entry) && ! isPlainFolder (entry))
            return;

    made.add (note);

    if (! going.empty())
        going.insert (note);
}

MadeForVolume::Removal MadeForVolume::removeFrom (const File& folder, Kept whatHeKept)
{
    if (sharedFolders::isNotedAsShared (folder))    // the note goes when the user says that the folder is his alone
    {
        const auto theirs = findNotedIn ({ folder });
        leaveToOtherMachine (folder);
        return { true, "The previews in " + folder.getFullPathName() + " stay, as another Korvane may use them.", theirs };
    }

    const bool wasMade = isInPlace (folder);
    const auto ofOthers = leaveToOthers (folder);
    auto kept = whatHeKept == stays ? findKept() : std::set<File>();

    std::set<File> aroundLinks;

    for (const auto& link : findLinksToDrivesAway())    // what lies there stays noted, and the link is the user's
        if (link.isAChildOf (folder))
        {
            for (const auto& file : getFiles())
                if (file == link || file.isAChildOf (link))
                    kept.insert (file);

            for (auto place = link.getParentDirectory(); place == folder || place.isAChildOf (folder); place = place.getParentDirectory())
                if (kept.insert (place).second)
                    aroundLinks.insert (place);
        }

    auto doubtful = whatHeKept == stays ? std::set<File>() : findDoubtful (folder);
    std::erase_if (doubtful, [&] (auto& file) { return ofOthers.contains (file); });
    auto meant = doubtful;

    for (const auto& file : getFiles())
        if (file.isAChildOf (folder) && contains (file) && ! kept.contains (file))
            meant.insert (file);

    if (wasMade)
        takeNoteAlong (*this, folder, meant);

    const bool areInTrash = ! meant.empty() && moveToTrash (folder, meant);

    if (constexpr int longestWaitMs = 5000; ! desktop::answers (folder, longestWaitMs))    // nobody knows what has gone
        return { false, {}, ofOthers };

    leaveGone (*this, meant);

    if (! doubtful.empty())
    {
        leaveKept (doubtful);
        MadeFiles (listOfDoubtful (disc)).remove (folder);
    }

    const bool isComplete = removeOthers (*this, folder, kept);    // what has no trash
    leave (aroundLinks);

    if (wasMade && folder.isDirectory())
        MadeFiles (listOfLeft (disc, folder)).add (folder);

    return { isComplete, areInTrash         ? String (inTrash)
                         : doubtful.empty() ? String()
                                            : "Previews that you had in " + folder.getParentDirectory().getFullPathName()
                                                  + " stay there, as clips of your own may be among them.",
             ofOthers };
}

void MadeForVolume::removeFonts (Kept whatHeKept)
{
    std::vector<File> fonts, going;

    for (const auto& file : getFiles())
        if (file.getParentDirectory() == desktop::Fonts::folder() && ! (whatHeKept == stays && isKept (file)))
            fonts.push_back (file);

    if (fonts.empty())
        return;

    std::ranges::copy_if (fonts, std::back_inserter (going), [this] (auto& font) { return contains (font); });
    const auto theirs = Holders ({ getThing() }).handOver (going);
    std::erase_if (going, [&] (auto& font) { return theirs.contains (font); });
    BroughtFiles::removeFonts (going);
    leaveKept ({ fonts.begin(), fonts.end() });    // what stays isn't this volume's any more
}

void MadeForVolume::removePicturesOfSongs()
{
    const auto product = KorvaneDB::isPreviewDiscExists (disc).value_or (String());
    const Holders others ({ getThing(), MadeForAllVolumes::name });
    MadeFiles ofVolume (FilesOfOthers::getNameOfShared (*this));
    std::set<File> going;

    for (const auto& file : ofVolume.getFiles())
        if (NumberedPictures::areForOwnSongs (product, file.getFileName()) && file.isAChildOf (NumberedPictures::folderOfLine (product))
             && ofVolume.contains (file) && ! others.isHeld (file))
            going.insert (file);

    if (going.empty())
        return;

    for (const auto& file : going)
        desktop::moveToTrash (file);

    MadeForAllVolumes madeForAll;

    for (auto* notes : { &ofVolume, static_cast<MadeFiles*> (&madeForAll) })
    {
        leaveGone (*notes, going);
        notes->remove (going);    // what has no trash
    }
}
