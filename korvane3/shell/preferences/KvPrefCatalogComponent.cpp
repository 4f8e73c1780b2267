#include <korvane3/shell/preferences/KvPrefCatalogComponent.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/SmallJob.h>
#include <korvane3/catalog/manager/FolderMove.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/manager/LookThrough.h>
#include <korvane3/catalog/manager/SharedFolders.h>
#include <korvane3/catalog/packages/Holders.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/LineRoles.h>
#include <korvane3/downloads/WatchFolderDownloads.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/presets/StarterLibrary.h>
#include <kit/ProgramFolders.h>
#include <kit/dialogs/PatientWork.h>
#include <kit/files/FirstLines.h>
#include <kit/files/KvCopyThread.h>
#include <kit/files/MissingDrive.h>
#include <kit/files/RealFolders.h>
#include <platform/FileMode.h>
#include <platform/InPlace.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/ShownNames.h>
#include <platform/desktop/Trash.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

using juce::File;
using juce::String;

namespace
{
    struct MovedFolder
    {
        const char *name, *title, *toolTip;
        const char *isSame, *isWithin, *isAround, *isEmpty, *success;
        const char* mark;                   // a folder that each of them holds, with files of the program's
        bool (*isOfLibrary) (const File& entry);
        const char* companion = nullptr;    // lies beside it, and moves with it
        const char* contents = nullptr;     // of the mark, which he may also have sorted into folders of his own
    };
}

static bool isOfCatalog (const File&);
static bool isOfTextures (const File&);

static constexpr MovedFolder folders[] =
{
    { "catalog", "Move Catalog to a New Location",
      "This feature will move your default Catalog folder to a new location. \n Use this feature if you do not have enough disc space in "
      "the current Catalog location",
      "The destination location chosen is same as the existing default catalog location.",
      "The destination location cannot be within the existing default catalog location.Please choose another location.",
      "The existing default catalog location lies within the destination location. Please choose another location.",
      "Default catalog folder is empty. Cannot move catalogs to new location.",
      "The default catalog has been successfully moved to the new location.", "UpdatesXML", isOfCatalog },
    { "Textures", "Move Font Texture Library to a New Location",
      "This feature will move your default Texture folder to a new location. \n Use this feature if you do not have enough disc space in "
      "the current Texture location",
      "The destination location chosen is same as the existing default location.",
      "The destination location cannot be within the existing default location.Please choose another location.",
      "The existing default location lies within the destination location. Please choose another location.",
      "Default Textures folder is empty. Cannot move Textures to new location.",
      "The default Textures has been successfully moved to the new location.", "Standard", isOfTextures, "Grainblend", "tzTexture" }
};

static Utilities::PathType typeOf (int folder)    { return folder == 0 ? Utilities::kDefaultCatalogPath : Utilities::kTexturePath; }

static File getLocation (int folder)
{
    const auto path = folder == 0 ? Utilities::getDefaultKorvane3CatalogPath()
                                  : Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    return File::isAbsolutePath (path) ? File (path) : File();
}

KvPrefCatalogComponent::KvPrefCatalogComponent()
    : movers { { folders[catalog].title, folders[catalog].toolTip, getLocation (catalog).getFullPathName() },
               { folders[textures].title, folders[textures].toolTip, getLocation (textures).getFullPathName() } }
{
    for (auto folder : { catalog, textures })
    {
        addAndMakeVisible (movers[folder]);
        movers[folder].onChoice = [this, folder] (const File& newParent) { move (folder, newParent); };
    }
}

void KvPrefCatalogComponent::resized()
{
    int y = 10;

    for (auto& mover : movers)
    {
        mover.setBounds (10, y, getWidth() - 20, mover.GetCompHeight());
        y = mover.getBottom() + 10;
    }
}

//---- Moving

static File companionOf (const MovedFolder& folder, const File& place)
{
    return folder.companion != nullptr ? place.getSiblingFile (folder.companion) : File();
}

// Installs note what they bring. What an earlier version has installed is known by its name alone, and anybody can call a volume like a
// folder of the user's. So that counts only where he keeps nothing himself, and not in a catalog that came with somebody else's settings.
static bool mayBeFromBefore (const File& entry)
{
    return entry.isAChildOf (desktop::Folders::libraries())
        && ! desktop::folderOrigin::isNoted (desktop::Folders::maker(), desktop::folderOrigin::fromElsewhere);
}

static bool isOfEarlierInstall (const File& entry, const juce::StringArray& things)
{
    return mayBeFromBefore (entry) && std::ranges::any_of (things, [] (auto& thing) { return desktop::MadeFiles (thing).isEmpty(); });
}

// Of such a volume only those files get notes that the catalog names: of a font its looks, which lie elsewhere.
static bool isNotedInPart (const File& folder)
{
    const auto discs = KorvaneDB::textsOf ("SELECT previewDiscId FROM All_Products_Table WHERE catalogFolder = ? AND previewDiscId <> '' "
                                           "AND productInfo IN (1, 3)", folder.getFullPathName());
    return mayBeFromBefore (folder)
        && std::ranges::any_of (discs, [&] (auto& disc) { return ! MadeForVolume::isWholeNoted (folder, disc); });
}

static bool isNotedIn (const File& entry, const desktop::NotesOfAll& notes = {})
{
    return std::ranges::any_of (notes.findThings (entry), Holders::areOfSomething);
}

// An install can have noted a folder in which the user keeps films or pictures, too. In the program's own one he doesn't.
static bool holdsFilesOfUser (const File& folder)
{
    if (folder.isAChildOf (desktop::Folders::libraries()))
        return false;

    const desktop::NotesOfAll notes;

    for (const auto& entry : juce::RangedDirectoryIterator (folder, true, "*", File::findFiles, File::FollowSymlinks::no))
        if (const auto file = entry.getFile(); ! MadeForVolume::isForProgramAlone (file) && ! desktop::isOfFileManager (file)
             && std::ranges::none_of (notes.findThings (file), Holders::areOfBringer))
            return true;

    return false;
}

static bool isOfTextures (const File& entry)
{
    return (isNotedIn (entry) && ! holdsFilesOfUser (entry))
        || isOfEarlierInstall (entry, KorvaneDB::textsOf ("SELECT 'volume ' || previewDiscId FROM All_Products_Table WHERE volumeName = ? "
                                                          "AND productInfo IN (1, 3)", entry.getFileName()));
}

// What is left of an uninstalled volume or download is the user's, and so is a folder that he has made in place of a volume's, or that
// another drive has there. An archive can have brought volumes into folders of his.
static bool isOfCatalog (const File& entry)
{
    const auto name = entry.getFileName(), path = entry.getFullPathName();
    const auto discs = KorvaneDB::textsOf ("SELECT DISTINCT previewDiscId FROM All_Products_Table WHERE previewDiscId <> '' AND "
                                           "(?1 IN (previewDiscId, volumeName) OR catalogFolder = ?2)", name, path);

    if (MadeForVolume (name).isInAnother (entry)
         || (! discs.isEmpty() && MadeForVolume::findOtherThanPreviews (entry, discs) != File()))
        return false;

    const auto wasMadeForVolume = [&]    // then he is told afterwards of what he has put there
    {
        const auto volumes = KorvaneDB::textsOf ("SELECT previewDiscId FROM All_Products_Table WHERE catalogFolder = ? AND productInfo NOT "
                                                 "IN (0, 2)", path);
        return std::ranges::any_of (volumes, [&] (auto& disc)
        {
            const MadeForVolume made (disc);
            return made.isNoted (entry) && ! made.heldOthers (entry);
        });
    };
    const bool isOfInstall = isNotedIn (entry) && (! holdsFilesOfUser (entry) || wasMadeForVolume());
    return FolderMove::getFoldersOfProgram().contains (name) || isOfInstall || isNotedInPart (entry)
        || isOfEarlierInstall (entry, KorvaneDB::textsOf ("SELECT 'volume ' || ifnull (previewDiscId, '') FROM All_Products_Table WHERE "
                                                   "catalogFolder = ?2 OR (previewDiscId <> '' AND ?1 IN (previewDiscId, volumeName) AND "
                                                   "productInfo NOT IN (0, 2)) "
                                                   "UNION SELECT 'volume ' || ?1 FROM Tz_Download_Contents WHERE "
                                                   "qff_file_name = ?1 || '.tzproject' "
                                                   "UNION SELECT 'package ' || qff_file_name FROM Tz_Download_Contents WHERE type2 = ?3 AND "
                                                   "?1 IN (VID, replace (qff_file_name, '.tzd', ''))", name, path,
                                                   ProductNames::getProductNameOnProductType (LineRoles::fonts)));
}

// The user can have chosen a folder of his own that has the library, too, and an earlier version could take his "Textures". The first thing
// there that isn't the library's, or nothing.
static String findUsersOwn (const MovedFolder& folder, const File& library, const std::function<bool()>& goesOn)
{
    const auto holdsOther = [&] (const File& place)    // he may have sorted textures into folders of his own pictures
    {
        for (const auto& below : juce::RangedDirectoryIterator (place, true, "*", File::findFiles, File::FollowSymlinks::no))
            if (! MadeForVolume::isForProgramAlone (below.getFile()) && ! desktop::isOfFileManager (below.getFile()))
                return true;

        return false;
    };
    const auto isOfUser = [&] (const File& entry)
    {
        const bool isFolder = entry.isDirectory();
        const bool isOfNobody = desktop::isOfFileManager (entry) || sharedFolders::isNoteAsShared (entry) || desktop::isOwnOfDrive (entry);
        return (isFolder || ! MadeForVolume::isForProgramAlone (entry)) && ! isOfNobody && ! folder.isOfLibrary (entry)
            && (! isFolder || holdsOther (entry));
    };

    for (const auto& entry : library.findChildFiles (File::findFilesAndDirectories, false))    // also what is hidden
        if (! goesOn() || isOfUser (entry))
            return entry.getFileName();

    return {};
}

static bool mayTakeAll (const MovedFolder& folder, const File& library)
{
    const auto find = [=] (auto& goesOn) { return library.isDirectory() ? findUsersOwn (folder, library, goesOn) : String(); };
    const auto found = lookThrough<String> (library, find);

    if (! found)
        return false;

    const auto& usersOwn = *found;
    return usersOwn.isEmpty()
        || Utilities::showErrorMessageDialog (TzDialogNotification, desktop::asShown (FolderMove::placeToTell (library))
                                                                        + " also holds what may be yours, like "
                                                                        + desktop::asShown (usersOwn).quoted()
                                                                        + ". All of it moves along. Do you want to continue?",
                                              Utilities::kButtonsYesNoClicked) == 1;
}

// Of a link only that moves: what it leads to lies somewhere else on purpose, and can be anything when the library came in an archive.
static bool mayTakeCompanion (const MovedFolder& folder, const File& from)
{
    const auto companion = companionOf (folder, from);
    return companion.isSymbolicLink() || (sharedFolders::mayTakeFromOthers (companion) && mayTakeAll (folder, companion));
}

// False once the user knows why it can't be moved there.
static bool mayMove (const MovedFolder& folder, const File& from, const File& newParent)
{
    const auto to = newParent.getChildFile (folder.name);
    const auto refuse = [] (const String& title, const String& reason)
    {
        Utilities::showErrorMessageDialog (title, reason);
        return false;
    };

    if (Utilities::isSameFolder (to, from))    return refuse (InfoDialog, folder.isSame);
    if (Utilities::liesWithin (to, from))      return refuse (TzDialogNotification, folder.isWithin);

    if (Utilities::liesWithin (from, to))      return refuse (TzDialogNotification, folder.isAround);

    // An archive can have brought a library into his home, which he has chosen then.
    using desktop::Folders;

    for (const auto& needed : { File::getSpecialLocation (File::userHomeDirectory), Folders::maker(), Folders::settings() })
        if (Utilities::isSameFolder (needed, from) || Utilities::liesWithin (needed, from))
            return refuse (TzDialogNotification, desktop::asShown (from) + " holds more than Korvane's library: all that you have would "
                                                 "move along. It stays where it is. To move a volume, choose \"Move Files\" in the Catalog "
                                                 "Manager.");

    if (const auto trouble = Utilities::tellMissingDrive (newParent); trouble.isNotEmpty())
        return refuse (TzDialogNotification, trouble);

    if (const auto trouble = FolderMove::tellNoRoomForNotes(); trouble.isNotEmpty())
        return refuse (TzDialogNotification, trouble);

    const bool isPlace = newParent.isDirectory() || refuse (TzDialogNotification, "Please select a valid path.");
    const bool hasContent = from.getNumberOfChildFiles (File::findFilesAndDirectories | File::ignoreHiddenFiles) > 0
                         || refuse (TzDialogNotification, folder.isEmpty);

    if (! isPlace || ! hasContent)
        return false;

    const auto companion = companionOf (folder, from);
    const bool hasCompanion = companion.isDirectory() || companion.isSymbolicLink();

    for (const auto& place : { to, hasCompanion ? companionOf (folder, to) : File() })
        if (! FolderMove::isFree (place))
            return refuse (TzDialogNotification, place.getFullPathName() + " already holds something. Please choose another location.");

    if (! desktop::FileMode (desktop::behindLinks (from)).isOfUser())
        return refuse (TzDialogNotification, from.getFullPathName() + " is somebody else's, and stays where it is. For a library of your "
                                                                      "own, copy that folder to the new location, and then choose it.");

    const auto drives = desktop::numbersOfMounts ({ from, newParent });
    const bool isAgreed = sharedFolders::mayTakeFromOtherMachines (from, from) && sharedFolders::mayTakeFromOthers (from)
                       && mayTakeAll (folder, from) && mayTakeCompanion (folder, from);
    const bool wasExchanged = desktop::numbersOfMounts ({ from, newParent }) != drives;
    const auto trouble = ! isAgreed    ? String()
                       : wasExchanged ? "A drive was pulled out or exchanged. " + from.getFullPathName() + " stays where it is."
                                      : Utilities::tellMissingDrive (newParent);
    return trouble.isEmpty() ? isAgreed : refuse (TzDialogNotification, trouble);
}

// Empty when it is done.
static String copy (const File& from, const File& to)
{
    TzThreadWithProgressWindow window;
    KvCopyThread thread;
    thread.setProgressBarHandler (&window);
    thread.setSourcePath (from);
    thread.setDestinationPath (to);
    window.setThread (&thread);
    window.runThread();
    return thread.hasCopied() ? String() : thread.CopyAppErrorMessage;
}

// Folders for downloads and for renders that lie in this one. Of one that the user has copied himself they stay when the copy lacks them.
static void takeChosenFoldersAlong (const File& from, const File& to)
{
    const auto placeNow = [&] (const File& folder)
    {
        const bool isMeant = folder == from || folder.isAChildOf (from);
        const auto now = ! isMeant ? folder : folder == from ? to : to.getChildFile (folder.getRelativePathFrom (from));
        return now.isDirectory() || ! folder.exists() ? now : folder;
    };

    const auto pathNow = [&] (const String& path) { return File::isAbsolutePath (path) ? placeNow (File (path)).getFullPathName() : path; };
    auto& settings = *TzDPreferences::GetInstance();
    auto& preferences = *KvUserPreferences::getInstance();
    settings.takeOthersChanges();

    for (const auto& watched : settings.GetAllWatchFolders())
        if (const auto now = placeNow (watched); now != watched)
            settings.replaceWatchFolder (watched, now);

    settings.WritePreferenceToXML (TzDPreferences::getFile());
    preferences.changeOutputFolders (pathNow);
    preferences.WritePreferencesToFile();

    if (const auto* panel = KvBatchComponent::getPanel())
        for (const auto* item : panel->getBatchListItems())
            if (item->outputSettings != nullptr)
                changeOutputFolders (*item->outputSettings, pathNow);
}

static String moveFolder (const File& from, const File& to)
{
    String problem;
    const bool isMoved = FolderMove::move (from, to, [&] (const File& there) { problem = copy (from, there); return problem.isEmpty(); });

    if (isMoved)
        takeChosenFoldersAlong (from, to);

    if (isMoved || problem.isNotEmpty())
        return problem;

    const auto noRoom = FolderMove::tellNoRoomForNotes();    // it can run full during the copy
    return (noRoom.isNotEmpty() ? noRoom : "Its drive may not answer, or a folder or link there can't be read.")
         + " Everything stays where it was.";
}

// The path that is offered ends in the folder's name, and whoever changes its beginning may leave that.
static File parentOfPlace (const MovedFolder& folder, const File& chosen)
{
    return chosen.getFileName() == folder.name && FolderMove::isFree (chosen) ? chosen.getParentDirectory() : chosen;
}

static File placeOfCopy (const File& file, const File& companion, const File& place)
{
    return place.getChildFile (file.getRelativePathFrom (companion));
}

static juce::Array<File> findNotIn (const File& place, const File& companion)
{
    auto files = companion.isDirectory() ? companion.findChildFiles (File::findFiles, true, "*.tz*", File::FollowSymlinks::no)
                                         : juce::Array<File>();
    files.removeIf ([&] (auto& file) { return placeOfCopy (file, companion, place).exists(); });
    return files;
}

// The library can be a colleague's, and what the user has made himself would lie there for all who use it.
static bool mayShowCompanion (const MovedFolder& folder, const File& from, const File& to)
{
    constexpr int mostNamed = 5;
    const auto companion = companionOf (folder, from), place = companionOf (folder, to);
    juce::StringArray names;

    if (desktop::mayBeShared (to) && ! desktop::mayBeShared (companion))
        for (const auto& file : findNotIn (place, companion))
            names.add (file.getRelativePathFrom (companion));

    return names.isEmpty()
        || Utilities::showErrorMessageDialog (TzDialogNotification, "Do you want to have these mixes of textures in "
                                                                        + FolderMove::placeToTell (place).getFullPathName()
                                                                        + ", too? Whoever else uses that drive can see them there.\n\n"
                                                                        + firstLines (names, mostNamed) + "\n\nWith \"No\" they stay in "
                                                                        + companion.getFullPathName() + " alone.",
                                              Utilities::kButtonsYesNoClicked) == 1;
}

// The user has copied or moved the folder himself, knows nothing of the other one, and may give the first drive away. In a place that was
// in use before lies an older one.
static void copyCompanion (const MovedFolder& folder, const File& from, const File& to)
{
    const auto companion = companionOf (folder, from), place = companionOf (folder, to);
    const auto files = findNotIn (place, companion);

    if (files.isEmpty())
        return;

    KvComnEventsThread::runModally ("Copying mixes of textures...", [&] (KvComnEventsThread& thread)
    {
        int numCopied = 0;
        const auto goesOn = [&] (double fraction)
        {
            thread.setProgress ((numCopied + fraction) / files.size());
            return ! thread.threadShouldExit();
        };

        try
        {
            while (numCopied < files.size() && desktop::copyFile (files[numCopied], placeOfCopy (files[numCopied], companion, place),
                                                                    goesOn))
                ++numCopied;
        }
        catch (const desktop::Error& error)
        {
            juce::Logger::writeToLog (String::fromUTF8 (error.what()));
        }

        return numCopied == files.size() ? String()
                                         : desktop::foldersFromElsewhere::withReason ("Not all of " + companion.getFullPathName()
                                                                                          + " could be copied to " + place.getFullPathName()
                                                                                          + ".", place);
    }, true);
}

// Films and sounds stay as large when the user edits them. To read all of them whole would take hours, but he has saved few since he made
// the copy, whose time may be its own.
static bool isCopied (const File& file, const File& copy)
{
    return FolderMove::haveSamePart (file, copy)
        && (file.getLastModificationTime() < copy.getLastModificationTime() || FolderMove::isCopied (file, copy));
}

// The user has saved them since he made the copy, in which he may have sorted the others. Any thread.
static String tellFilesLeftIn (const File& from, const File& copy)
{
    constexpr int mostNamed = 5;
    juce::StringArray left;
    const auto filesIn = [] (auto& place)
    {
        auto files = place.findChildFiles (File::findFilesAndDirectories | File::ignoreHiddenFiles, true, "*", File::FollowSymlinks::no);
        files.removeIf ([documents = place.getChildFile (folders[0].mark)] (auto& file)
        {
            return file.isAChildOf (documents) || (file.isDirectory() && ! desktop::isClosed (file));
        });
        return files;
    };

    std::multimap<std::pair<String, juce::int64>, File> copied;
    const auto keyOf = [] (const File& file) { return std::pair (file.getFileName(), file.getSize()); };

    for (const auto& file : filesIn (copy))
        copied.emplace (keyOf (file), file);

    for (const auto& file : filesIn (from))
        if (const auto [first, last] = copied.equal_range (keyOf (file));
            std::none_of (first, last, [&] (auto& other) { return isCopied (file, other.second); }))
            left.add (file.getRelativePathFrom (from));

    return left.isEmpty() ? String() : "These files are only in " + from.getFullPathName() + ":\n" + firstLines (left, mostNamed);
}

// The first drive is away, and nobody can look.
static String tellOfCompanion (const MovedFolder& folder, const File& from, const File& to)
{
    const auto companion = companionOf (folder, from), place = companionOf (folder, to);
    return companion == File() || place.isDirectory() ? String()
                                                      : "Mixes of textures lie in " + companion.getFullPathName()
                                                          + ". Please copy that folder to " + place.getParentDirectory().getFullPathName()
                                                          + ", too.";
}

// False: the drive takes none.
static bool moveLink (const File& from, const File& to)
{
    if (to.isDirectory() && ! to.isSymbolicLink())    // an empty one, see isFree
        desktop::inPlace::remove (to);

    return desktop::placeLink (Utilities::targetOf (from).getFullPathName(), to) && desktop::inPlace::remove (from);
}

static void takeCompanionAlong (const MovedFolder& folder, const File& from, const File& to)
{
    const auto companion = companionOf (folder, from), place = companionOf (folder, to);
    const auto notMoved = companion.getFullPathName() + " could not be moved along. ";
    String problem;

    if (! companion.isSymbolicLink())
    {
        const auto reason = companion.isDirectory() ? moveFolder (companion, place) : String();
        problem = reason.isNotEmpty() ? notMoved + reason : String();
    }
    else if (! FolderMove::isFree (place) || ! moveLink (companion, place))
        problem = notMoved + "It is a link, which the new location doesn't take. Please copy what it leads to.";
    else if (! FolderMove::follow (companion, place))
        problem = "The new location of " + companion.getFullPathName() + " could not be stored.";

    if (problem.isNotEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, problem);
}

static bool ask (const String& question)
{
    return Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsYesNo) == 1;
}

// Packages can bring a folder of any name, with textures, among the user's pictures. A library has others than theirs.
static bool holdsAny (const File& place, const char* extension, bool isWithFolders)
{
    int others = 1000;    // of photos there can be a hundred thousand
    std::optional<desktop::NotesOfAll> notes;

    for (const auto& entry : juce::RangedDirectoryIterator (place, isWithFolders, "*", File::findFiles, File::FollowSymlinks::no))
        if (const auto file = entry.getFile(); file.hasFileExtension (extension))
        {
            if (! isNotedIn (file, notes ? *notes : notes.emplace()))
                return true;
        }
        else if (--others == 0)
            return false;

    return false;
}

static bool isLibrary (const MovedFolder& folder, const File& place)
{
    const auto marked = place.getChildFile (folder.mark);

    if (place.getChildFile ("TzProject.xml").exists())    // templates, which can bring folders of any name
        return false;

    return folder.contents == nullptr ? marked.getNumberOfChildFiles (File::findFiles, "*.tz*;*.xml") > 0
                                      : holdsAny (marked, folder.contents, false)
                                            || (place.getFileName() == folder.name && holdsAny (place, folder.contents, true));
}

// In the chosen folder, or that itself. No file: there is none.
static File findLibrary (const MovedFolder& folder, const File& chosen)
{
    for (const auto& place : { chosen.getChildFile (folder.name), chosen })
        if (isLibrary (folder, place))
            return place;

    return {};
}

// Beside what the program makes by itself nobody else lays links. Elsewhere the next archive may bring some.
static std::vector<File> findUnguarded (std::vector<File> libraries, const File& place)
{
    std::erase_if (libraries, [&] (auto& library)
    {
        return library == File() || place.isAChildOf (Utilities::getCatalogLocation()) || desktop::foldersFromElsewhere::contain (library);
    });
    return libraries;
}

// The user has moved it himself, its drive is gone for good, or the settings that named it are. Then it lies in the place that he chooses,
// or begins anew there.
void KvPrefCatalogComponent::findAgain (Folder index, const File& chosen)
{
    const auto& folder = folders[index];
    const auto from = getLocation (index), found = findLibrary (folder, chosen);
    const auto to = found != File() ? found : chosen.getChildFile (folder.name);
    const auto companion = companionOf (folder, from), beside = companionOf (folder, to);
    const auto tell = [] (const String& text) { Utilities::showErrorMessageDialog (TzDialogNotification, text); };

    if (found == File())
    {
        if (! chosen.isDirectory() || desktop::isUnmounted (chosen) || ! FolderMove::isFree (to))
            return tell (to.getFullPathName() + " isn't what Korvane had in " + from.getFullPathName()
                         + ". Please choose another location.");

        if (! ask (from.getFullPathName() + " can't be found, and " + chosen.getFullPathName() + " doesn't hold it. Do you want to begin a "
                   "new one there?"))
            return;

        const bool isFree = FolderMove::isFree (beside);    // else it came from elsewhere, or he has agreed to its links

        if ((! isFree && beside != companion && ! mayLeadOut ({ beside })) || ! to.createDirectory())
            return;

        desktop::foldersFromElsewhere::forget ({ to, isFree ? beside : File() });
    }
    else if (! mayLeadOut ({ to, beside }))
        return;

    // What had made way for it would come back there, and not to the copy.
    for (const auto& paused : KvDataModel::getInstance()->GetInstallSessionInfo())
        if (const auto volume = MyProductsDB::getMyProduct (paused.volumeName); index == catalog && from.exists() && volume
             && File::isAbsolutePath (volume->catalogFolder) && File (volume->catalogFolder).isAChildOf (from))
            return tell ("The installation of " + paused.volumeName + " is paused. Please complete or abort it first, with \"Continue "
                         "Install Session\" in the \"File\" menu.");

    juce::StringArray stayed;

    if (! from.exists())
    {
        desktop::foldersFromElsewhere::forget ({ from });    // what he has said of this place holds

        if (! FolderMove::follow (from, to))
            return tell ("The new location could not be stored.");

        if (found != File())    // it can be another machine's
            sharedFolders::noteAsShared (to, true);

        takeChosenFoldersAlong (from, to);

        if (! mayShowCompanion (folder, from, to))
        {
            juce::Logger::writeToLog (companion.getFullPathName() + " stays where it is");
        }
        else if (FolderMove::isFree (beside) && desktop::FileMode (desktop::behindLinks (companion)).isOfUser()
                  && mayTakeCompanion (folder, from))
        {
            if (! FolderMove::isFree (companion))
                desktop::foldersFromElsewhere::forget ({ beside });    // what he has agreed to for this one comes along

            takeCompanionAlong (folder, from, to);
        }
        else
            copyCompanion (folder, from, to);

        keepOwnLinks (findUnguarded ({ to, beside }, to));
        stayed.add (found != File() ? tellOfCompanion (folder, from, to) : String());
    }
    else
    {
        if (! ask ("A Korvane has used " + to.getFullPathName() + " before, this one or somebody else's. Do you want to use it from now "
                   "on? What lies in " + from.getFullPathName() + " stays there.")
             || ! Utilities::WritePathsToPreferences (typeOf (index), to.getFullPathName()))
            return;

        bool isInUse = false;
        KvComnEventsThread::runModally ("Comparing both places...", [&] (auto&)
        {
            if (isInUse = index != catalog || FolderMove::useCopy (from, to); isInUse)
                stayed = { index == catalog ? FolderMove::tellVolumesLeftIn (from) : String(), tellFilesLeftIn (from, to) };

            return String();
        });

        if (! isInUse)
        {
            Utilities::WritePathsToPreferences (typeOf (index), from.getFullPathName());
            return tell ("The new location could not be stored.");
        }

        sharedFolders::noteAsShared (to, true);
        takeChosenFoldersAlong (from, to);    // he may delete the first one now

        if (mayShowCompanion (folder, from, to))
            copyCompanion (folder, from, to);
    }

    if (companion.isDirectory())    // he has saved some again since the other copy
        stayed.add (tellFilesLeftIn (companion, companionOf (folder, to)));

    stayed.removeEmptyStrings();
    tellPlace (index, to, stayed.joinIntoString ("\n\n"));
}

void KvPrefCatalogComponent::tellPlace (Folder index, const File& place, const String& whatStayed)
{
    show (index, place);
    Utilities::showErrorMessageDialog (InfoDialog, "Korvane uses " + place.getFullPathName() + " from now on."
                                                       + (whatStayed.isNotEmpty() ? "\n\n" + whatStayed : String()));
}

void KvPrefCatalogComponent::show (Folder index, const File& place)
{
    movers[index].UpdateLabelText (place.getFullPathName());
    SavedOwnership::save();
    refreshAfterCatalogChange();    // whatever is listed names the old place
}

// Another drive has the name of the one on which they were. Once the user says that it has taken that one's place, this holds for all of
// them.
static std::vector<File> findLibrariesBeside (const File& library)
{
    std::vector<File> libraries { library };

    for (int i = 0; i < (int) std::size (folders); ++i)
        if (const auto place = getLocation (i); desktop::numberOfLibrarysDrive (place) == desktop::numberOfLibrarysDrive (library))
        {
            if (place != library)
                libraries.push_back (place);

            libraries.push_back (companionOf (folders[i], place));
        }

    return libraries;
}

static bool takesNewDrive (Utilities::PathType type, const File& place)
{
    return Utilities::WritePathsToPreferences (type, place.getFullPathName()) && ! Utilities::isOnMissingDrive (place);
}

void KvPrefCatalogComponent::move (Folder index, const File& chosen)
{
    const auto& folder = folders[index];
    const auto from = getLocation (index), newParent = Utilities::besidesLinksIn (from, parentOfPlace (folder, chosen));
    const auto to = newParent.getChildFile (folder.name);

    // The rest would come to the former place, where nothing lists it.
    if (newParent != File() && NewDownloads::getInstance()->areInstalled())
        return (void) Utilities::showErrorMessageDialog (TzDialogNotification, "New downloads are being installed, and some of their files "
                                                                               "may belong there. Please try again when that is done.");

    if (newParent != File() && desktop::isOnNamesake (from)
         && (Utilities::isSameFolder (to, from) || Utilities::isSameFolder (newParent, from)))
    {
        const auto libraries = findLibrariesBeside (from);

        if (! mayLeadOut (libraries))
            return;

        if (takesNewDrive (typeOf (index), from))
        {
            for (const auto& place : { getLocation (catalog), getLocation (textures) })    // they can be another machine's
                if (std::ranges::count (libraries, place) > 0)
                    sharedFolders::noteAsShared (place, true);

            return tellPlace (index, from);
        }
    }

    const auto companion = companionOf (folder, from);
    const bool isFromElsewhere = desktop::foldersFromElsewhere::contain (from)
                              || (companion != File() && desktop::foldersFromElsewhere::contain (companion));

    // He chose the folder around it then, or a message has named the other one.
    const bool isMeant = isFromElsewhere && newParent != File() && from.exists()
                      && (Utilities::isSameFolder (to, from) || chosen == companion);

    if (isMeant || chosen.getFullPathName().equalsIgnoreCase (from.getFullPathName()))
    {
        if (Utilities::isOnMissingDrive (from) && ! desktop::isOnNamesake (from))    // he sees what a backup has left in its place
            Utilities::showErrorMessageDialog (TzDialogNotification, Utilities::tellFolderAway (from));
        else if (isFromElsewhere && mayLeadOut ({ from, companion }))    // he has other links now
            tellPlace (index, from);

        return;
    }

    std::optional<desktop::BegunJob> moving;

    if (companion != File())
        moving.emplace (StarterLibrary::movingBlends, juce::StringArray (companion.getFullPathName()));

    const auto other = findLibrary (folder, newParent);

    if (newParent != File() && (! from.exists() || (other != File() && ! Utilities::isSameFolder (other, from))))
        return findAgain (index, newParent);

    if (const auto trouble = newParent != File() ? Utilities::tellMissingDrive (from) : juce::String(); trouble.isNotEmpty())
        return (void) Utilities::showErrorMessageDialog (TzDialogNotification, trouble);

    // A backup, or a folder of the user's with the same name
    if (newParent != File() && Utilities::isOnMissingDrive (from))
        return (void) Utilities::showErrorMessageDialog (TzDialogNotification, from.getFullPathName() + " isn't the one that Korvane has "
                                                         "used, and stays there. Please connect the drive of that one, or choose the "
                                                         "folder in which it lies now.\n\nIf this one has taken its place, choose that "
                                                         "first, and then the new location.");

    // A link above it can lead to another folder of his by now.
    if (newParent == File() || ! areLibrariesUsers ({ from }) || ! mayMove (folder, from, newParent))
        return;

    struct Found
    {
        std::vector<File> ofUser;
        bool isWholeNoted = true;    // not in a copy that he has made himself
    };
    const auto findOfUser = [=] (auto&)
    {
        return index == catalog ? Found { FolderMove::findUsersFiles (from), FolderMove::isWholeNoted (from) } : Found();
    };
    const auto found = Utilities::doUnlessGivenUp<Found> ("Looking through " + from.getFileName(), findOfUser);

    if (! found)
        return;

    const auto unguarded = findUnguarded ({ from, companion }, to);

    if (! keepOwnLinks (unguarded))
        return;

    if (const auto problem = moveFolder (from, to); problem.isNotEmpty())
    {
        desktop::foldersFromElsewhere::forget (unguarded);
        return (void) Utilities::showErrorMessageDialog (TzDialogNotification, problem);
    }

    sharedFolders::noteAsShared (to, false);

    takeCompanionAlong (folder, from, to);
    desktop::foldersFromElsewhere::moved (companion, companionOf (folder, to));    // also of one that isn't there yet

    show (index, to);
    juce::StringArray told { folder.success, FolderMove::tellWhatStayed (from), FolderMove::tellUsersFiles (found->ofUser, from, to),
                             index == catalog ? FolderMove::tellOfProjects (to) : String(),
                             found->isWholeNoted ? "" : "All that was there has moved, also what you may have put there yourself." };
    told.removeEmptyStrings();
    Utilities::showErrorMessageDialog (InfoDialog, told.joinIntoString ("\n\n"));
}
