/*
 * Checks downloaded packages, installs them and moves the watch folders in which they lie. A
 * package that the user opens is validated, asked about and, if need be, put into a watch folder;
 * those of a scan are sorted by findWanted, which asks about them in groups. Both ways end in the
 * Install that takes a list: it runs a TzDownloadInstallerThread behind a progress window and lets
 * complete() tell what that has gathered. Replacing a package and moving a watch folder can be cut
 * short by a kill. So both write notes before they touch files, and the start of the program
 * settles what these still name, before there is a window.
 */
#include <korvane3/downloads/PackageInstaller.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/NamesInUse.h>
#include <korvane3/catalog/install/QuestionsBeforeInstall.h>
#include <korvane3/catalog/install/SmallJob.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/manager/FolderMove.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/manager/SharedFolders.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/records/TzDownloadProductData.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/downloads/CopyProgressDialog.h>
#include <korvane3/downloads/PackageFonts.h>
#include <kit/dialogs/CustomDialog.h>
#include <kit/dialogs/PatientWork.h>
#include <korvane3/downloads/FailedPackagesList.h>
#include <korvane3/downloads/KeepPackageDialog.h>
#include <korvane3/downloads/PackageInstallThread.h>
#include <korvane3/downloads/PackageTurn.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <korvane3/downloads/WatchFolderWindows.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/KvEventHandler.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FirstLines.h>
#include <kit/files/MissingDrive.h>
#include <kit/files/RealFolders.h>
#include <linkpipe/queue/DownloadedFile.h>
#include <qffcodec/Ciphers.h>
#include <qffcodec/QFFileReader.h>
#include <platform/FileMode.h>
#include <platform/InPlace.h>
#include <platform/UnfinishedFile.h>
#include <platform/WhenMade.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/PlaceMark.h>
#include <platform/desktop/ShownNames.h>
#include <platform/desktop/Trash.h>
#include <toolkit/ForeignName.h>
#include <toolkit/OutOfReach.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>
#include <toolkit/TypedPath.h>

using juce::File;
using juce::String;

static void tell (const String& message)      { Utilities::showErrorMessageDialog (TzDialogNotification, message); }

static bool ask (const String& question, Utilities::ButtonsType buttons = Utilities::kButtonsYesNo)
{
    // Any result other than 1 counts as a no, whichever buttons are shown.
    return Utilities::showErrorMessageDialog (TzDialogNotification, question, buttons) == 1;
}

//---- Packages

static String readName (const File& package)    { return QFFileReader::GetQFFFileName (package.getFullPathName(), qffpassword); }

// The name under which a package is kept and looked up. The one written inside it wins if it is
// usable and has the ending of packages; else the file's own name does. What
// ForeignName::withoutOrder makes of the stem replaces that only while the catalog and the notes
// on installed and uninstalled packages don't know the name as it is.
String TzDownloadInstaller::getStoredName (const File& package)
{
    const auto name = readName (package);
    const bool isUsable = ForeignName (name).isUsable() && name.endsWithIgnoreCase (TzDownloadProductData::packageExtension);
    const auto stored = isUsable ? name : package.getFileName();
    const auto isKnown = [&]    // by an earlier version, and so to saved lists
    {
        // This hides the parameter: from here to the end of the lambda `package` stands for what
        // is noted under the stored name, and not for the file that was passed.
        const InstalledPackage package (stored);
        return KorvaneDB::IsDownloadedContentExistsInDB (stored) || package.isKnown() || package.isUninstalled();
    };
    const auto stem = stored.upToLastOccurrenceOf (".", false, false);    // which its folder is called
    // The stem comes without its dot, so the rest is the ending: "One.tzd" has a stem of 3
    // letters, and substring (3) gives ".tzd" back.
    const auto plain = ForeignName::withoutOrder (stem) + stored.substring (stem.length());
    // The catalog is only asked when the two names differ.
    return plain == stored || isKnown() ? stored : plain;
}

// True is sound, false is damaged, and nothing means that it isn't known, as the user gave up or
// the drive didn't answer. A damaged package gives an optional that holds false, so callers have
// to look at the value: testing the optional itself only tells whether there was an answer.
std::optional<bool> TzDownloadInstaller::isValid (const File& package)
{
    enum class State { sound, damaged, notRead };
    const auto state = Utilities::doUnlessGivenUp<State> ("Validating " + package.getFileName(), [package] (auto& goesOn)
    {
        const desktop::CallLimit limit (60'000);    // the user sits there
        QFFileReader reader;
        const bool isSound = reader.LoadFile (package.getFullPathName()) && reader.ValidateCheckSum (true, goesOn);
        // A failure counts as damage only while attemptOfThread is 0. Otherwise it is the reading
        // that went wrong, which says nothing about the package.
        return isSound ? State::sound : attemptOfThread != 0 ? State::notRead : State::damaged;
    }, Utilities::atOnce);

    if (state == State::notRead)    // or he would throw away a good one
        CopyProgressDialog::tellSilentDriveOf (package);

    return ! state || state == State::notRead ? std::nullopt : std::optional (state == State::sound);
}

// Silent for an empty list, a message for one package, a table for more. So callers can hand over
// what Install returns without looking at it first.
void TzDownloadInstaller::DisplayCorruptedQFF (const std::vector<File>& packages)
{
    if (packages.size() == 1 && ! desktop::inPlace::isInUtf8 (packages.front()))
        return tell (desktop::asShown (packages.front()) + " can't be opened, as its name, or that of its folder, has letters that can't "
                     "be read. Please rename it.");

    if (packages.size() == 1)
        tell ("The file you are trying to install is either an invalid Tz Download file or is corrupt. Please re-download the file and "
              "install.\n\n"
              + packages.front().getFileName());

    if (packages.size() < 2)
        return;

    // Declared before the dialog, so that it is still there when the dialog and its list box go.
    TzDTableListBoxModel table (packages);
    TzDialog dialog (TzDialogNotification);
    dialog.body.setMessage ("The following file(s) are either corrupted or have stopped downloading. Please download these files and try "
                            "again.");
    table.addColumns (dialog.body.addTableListBoxComponent (table));
    dialog.body.addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey), juce::KeyPress (juce::KeyPress::escapeKey));
    dialog.run (520, 280);
}

// Or the next scans would pass them over, though nobody has heard of them.
static void noteAsTold (const std::vector<KorvaneDB::SeenPackage>& packages)
{
    std::ranges::for_each (packages, KorvaneDB::noteAsOffered);
}

static String listPaths (const std::vector<File>& packages)
{
    constexpr int mostShown = 5;
    juce::StringArray paths;

    for (const auto& package : packages)
        paths.add (package.getFullPathName());

    return firstLines (paths, mostShown);
}

void TzDownloadInstaller::tellNamesakes (const std::vector<File>& packages)
{
    if (! packages.empty())
        tell ("You have other downloads of these names, so these aren't installed:\n\n" + listPaths (packages)
              + "\n\nTo have one instead, choose it in File > Install Downloaded Content...");
}

// Turns the results of a scan that has ended into the packages to install. What the scan simply
// found is wanted from the start. Successors and packages of shared fonts join only after a yes;
// without `mayAsk` the user is merely told of them, and they stay out. At last all go whose folder
// doesn't pass.
std::vector<File> TzDownloadInstaller::findWanted (const WatchFolderScan& scan, bool mayAsk)
{
    auto wanted = scan.getFound();
    tellNamesakes (scan.getNamesakes());

    // True only if the user was asked and said yes. An empty group ends here without a word. `why`
    // begins the question as well as the message, so it must have no full stop at its end.
    const auto choose = [&] (const std::vector<File>& packages, const String& why, const String& hint, const String& advice)
    {
        const auto paths = "\n\n" + listPaths (packages) + "\n\n";

        if (packages.empty())
            return false;

        if (mayAsk)
            return ask (why + ":" + paths + hint + " Do you want to install them?");

        tell (why + ", so they aren't installed:" + paths + advice + ", choose them in File > Install Downloaded Content...");
        return false;
    };

    const auto& successors = scan.getSuccessors();
    auto fonts = scan.getFontsToChoose();    // a successor can be one
    const auto isAmong = [] (auto& files, auto& file) { return std::ranges::find (files, file) != files.end(); };

    // A package can be in both groups, and then needs both consents. With successors A and B and
    // fonts B and C, a yes adds A alone and leaves B to the next question, so that it can't get
    // into the list twice. A no, or no question at all, takes B out of the fonts, and the next
    // question is about C only.
    if (choose (successors, "You had other downloads of these names, and what you saved with them would use these",
                "It may look or sound different then.", "To have them all the same"))
        std::ranges::copy_if (successors, std::back_inserter (wanted), [&] (auto& file) { return ! isAmong (fonts, file); });
    else
        std::erase_if (fonts, [&] (auto& file) { return isAmong (successors, file); });

    if (choose (fonts, "These say that they belong to fonts that you have already, or to the same new one, and would use each "
                       "other's files",
                "Please only install them if they are from the same maker.", "If both are from the same maker"))
        wanted.insert (wanted.end(), fonts.begin(), fonts.end());

    noteAsTold (scan.getPassedOver());
    // Keeps the result for each folder: ten packages in one folder cost one check, not ten.
    std::map<File, bool> areUsers;
    std::erase_if (wanted, [&] (auto& package)
    {
        const auto folder = package.getParentDirectory();

        if (! areUsers.contains (folder))
            areUsers[folder] = mayAsk ? isWatchFolderUsers (folder) : ! isWatchFolderElsewhere (folder);

        // Where the user could be asked, turning down the folder counts as his answer for the
        // packages in it. Without `mayAsk` he had no say, so nothing is noted for them.
        if (! areUsers[folder] && mayAsk)
            KorvaneDB::noteAsOffered (package);

        return ! areUsers[folder];
    });

    return wanted;
}

// Files of different sizes can't be alike, so only equal sizes lead to the slow comparison, which
// runs in a thread behind a modal window. The result starts as false: a comparison that doesn't
// come to its end counts as a difference, and nothing is taken for a double by mistake.
static bool areSame (const File& target, const File& package)
{
    bool isSame = false;

    if (target.getSize() == package.getSize())
        KvComnEventsThread::runModally ("Comparing with the one that is there...", [&] (KvComnEventsThread&)
        {
            isSame = target.hasIdenticalContentTo (package);
            return String();
        });

    return isSame;
}

namespace
{
    // Another package that has a new one's name in its watch folder. It may have been bought, whatever the new one calls itself. So it
    // waits under another name until that is installed, and has its own again if it isn't, also when the program was killed meanwhile.
    struct SetAside
    {
        // The key of these notes: setAside writes them under it, and settle() asks for them by it.
        // With another text here, notes that were written before would no longer be found.
        static constexpr auto kind = "package set aside";

        File now;    // no file: there is none, or the same one
        // Held as long as the struct, which in Install lasts until settleSetAside has given the
        // name to one of the two packages.
        std::unique_ptr<desktop::BegunJob> begun;
    };
}

// False: the user keeps it.
static bool setAside (const File& target, const File& package, SetAside& other)
{
    // Nothing is in the way, or only the same package. `now` stays empty then, by which callers
    // see that nothing has to be put back. A folder of this name gets through here, too;
    // placeInWatchFolder stops at that itself.
    if (! target.existsAsFile() || areSame (target, package))
        return true;

    const String forOthers (desktop::mayBeShared (target) ? ", also for others who use its drive" : "");

    if (ask ("There is another " + desktop::asShown (target.getFileName()).quoted() + " in "
             + desktop::asShown (desktop::behindLinks (target).getParentDirectory())
             + ". Do you want to replace it by " + desktop::asShown (package).quoted() + forOthers
             + "? What is there then goes to the trash.",
             Utilities::kButtonsYesNoClicked))
    {
        // Written before the renaming. The other way round, a kill between the two would leave the
        // package under a strange name, and nothing would tell whose place it had. settle() reads
        // the path as note[0] and the mark as note[1].
        other.begun = std::make_unique<desktop::BegunJob> (SetAside::kind, juce::StringArray (target.getFullPathName(),
                                                                                              desktop::MovedAway::markOf (target)));
        other.now = desktop::renameToFree (target, target);    // others may have come while he thought
    }

    // Also false if he agreed but the renaming gave no file. The old package has its place still,
    // and must not be written over.
    return other.now != File();
}

// Where the new one lies when it isn't installed. Anybody can give a package the size and time of the installed one.
static File settleSetAside (const File& place, const File& other, bool mayOnlyLookInstalled)
{
    // Asks what is noted as installed, and not how the installer has ended. So this serves after a
    // usual run as well as after a kill, when no result is left.
    const InstalledPackage installed (place.getFileName());

    // Looking untouched is enough if the new file didn't look so before it was installed.
    // Otherwise that look proves nothing, and the contents have to be the same as well.
    if (installed.isUntouched (place) && (! mayOnlyLookInstalled || installed.compareModally (place) == InstalledPackage::same))
    {
        // The new one is in, so the old one isn't needed. The empty file tells the caller that
        // there is nothing to take back.
        desktop::moveToTrash (other);
        return {};
    }

    // First the new one leaves the name, then the old one gets it. If the first step fails, the
    // place is still taken and the second is skipped, so neither of them is lost.
    const auto left = place.exists() ? desktop::renameToFree (place, place) : File();

    if (! place.exists())    // its items may still be the installed ones
        desktop::renameToFree (other, place);

    return left;
}

// It isn't installed, and was moved or copied to the watch folder only for that.
static void takeBack (const File& now, const File& opened, bool isCopy)
{
    if (Utilities::isSameFolder (now, opened))    // it had been put beside the other one, and has that name again
        return;

    // If something lies where the package was opened, the one in the watch folder is removed, but
    // only if it was a copy and has the same content still. If `isCopy` is false, the package had
    // moved, and what lies there now is another file: nothing is touched, and the user hears where
    // his package is. With the old place empty it is moved back.
    const bool isBack = opened.exists() ? isCopy && areSame (opened, now) && desktop::inPlace::remove (now)
                                        : CopyProgressDialog::CopyFileTo (now, opened, true, false);
    if (! isBack)
        tell (opened.getFileName().quoted() + " lies in " + now.getFullPathName() + " now.");
}

void TzDownloadInstaller::settle()
{
    desktop::BegunJob::settle (SetAside::kind, [] (const juce::StringArray& note)
    {
        const File place (note[0]);

        // Without its drive nothing can be judged, so the job is reported as not settled.
        if (! desktop::answers (place.getParentDirectory()) || Utilities::isOnMissingDrive (place.getParentDirectory()))
            return false;

        // Found by its mark, as the note can't hold the new name: it was written before the
        // package had one.
        const auto other = desktop::MovedAway().find (place, note[1]);
        const bool isBeside = other.getParentDirectory() == place.getParentDirectory();    // nothing else is set aside

        // Nobody knows how far the installation came, so the look of the file isn't trusted here,
        // and `true` asks for the comparison of contents. Anything but a package file beside its
        // old place is left as it is.
        if (isBeside && place.hasFileExtension (TzDownloadProductData::packageExtension) && other.existsAsFile())
            settleSetAside (place, other, true);

        return true;
    });
}

// Packages that were set aside come first, so that they have had the chance to get their own names
// back when the watch folders are compared.
static const ProgramStep settling { ProgramStep::beforeWindow, []
{
    TzDownloadInstaller::settle();
    TzDownloadInstaller::settleWatchFolders();
} };

// Into a watch folder, under the name by which its items find it. No file: the user gave up, or it failed.
static File placeInWatchFolder (const File& package, const String& name, SetAside& other)
{
    QFFileReader reader;
    reader.LoadFile (package.getFullPathName());
    // The dialog hears how much room is needed: the package and its previews, whose size the
    // reader gives in units of 1024 bytes. A preview size of 300 thus adds 307,200 bytes.
    WatchFolderDialog dialog (name, package.getSize() + reader.GetPreviewFileSize() * 1024);
    const auto answer = dialog.run();
    const auto target = dialog.getFolder().getChildFile (name);
    const bool isToMove = answer == WatchFolderDialog::moved && ! package.isAChildOf (desktop::Folders::installation());    // its own stay

    if (answer != WatchFolderDialog::cancelled && Utilities::isOnMissingDrive (dialog.getFolder()))
    {
        tell (Utilities::tellFolderAway (dialog.getFolder()));
        return {};
    }

    // A name for which a browser is still loading isn't free, even if no finished file has it yet.
    if (answer != WatchFolderDialog::cancelled && DownloadedFile::isAwaited (target))
    {
        tell ("A web browser is putting another " + name.quoted() + " into " + target.getParentDirectory().getFullPathName()
                + ". Please choose another watch folder, or try again when that is done.");
        return {};
    }

    // setAside comes last as it is the first step that changes a file. A check that is added
    // behind it has to give the other package its name back before it returns, as the end of this
    // function does. The folder of the package itself matters only if it is to be moved, since a
    // copy takes nothing away there.
    if (answer == WatchFolderDialog::cancelled || ! isWatchFolderUsers (dialog.getFolder())
         || (isToMove && ! Utilities::isFolderMeant (package.getParentDirectory()))
         || ! setAside (target, package, other))
        return {};

    // A folder gets past setAside, and so does a link that leads nowhere. Neither is to be written
    // over or followed, so both end in the message below.
    if (! target.isDirectory() && ! target.isSymbolicLink()
         && CopyProgressDialog::CopyFileTo (package, target, isToMove, false))
        return target;

    if (other.now != File())
        desktop::renameToFree (other.now, target);

    tell ("The file could not be placed in " + target.getParentDirectory().getFullPathName() + ".");
    return {};
}

//---- Install

// Such as a library of textures that two computers have on one drive. Mostly empty.
static String tellOthersWhoUse (const File& package)
{
    // A set, as a package can bring many files into one folder, and each folder need be looked at
    // only once. The first shared one is enough for the sentence.
    std::set<File> folders;

    for (const auto& file : BroughtFiles (package).getFiles())
        folders.insert (file.getParentDirectory());

    for (const auto& folder : folders)
        if (const auto shared = sharedFolders::findShared (folder); shared != File())
            return ", also on other computers that use " + desktop::asShown (FolderMove::placeToTell (shared));

    return {};
}

// The catalog has room for one package of a name. Nothing: there is nothing to ask, as the user was looking for this one.
static String askWhetherAgain (const File& opened, const String& name, bool isExpected)
{
    // Another package of this name gets the warning that the items of the installed one leave,
    // even when the user was looking for it. Otherwise an expected one needs no question. For the
    // rest it depends on whether the installed file is still in its place, as without it nobody
    // can say for sure that this is the same one.
    const InstalledPackage installed (name);
    const auto likeness = installed.compareModally (opened);
    const auto folder = desktop::asShown (installed.place.getParentDirectory());

    if (likeness == InstalledPackage::other)
        return "Another " + name.quoted() + " is installed from " + folder
             + ". Its items leave Korvane when you install this one, and lists and texts that you saved with them may look or sound "
               "different" + tellOthersWhoUse (installed.place) + ". Would you like to continue?";

    if (isExpected)
        return {};

    return likeness == InstalledPackage::similar && installed.place != File() && ! installed.place.exists()
               ? "You have installed " + name.quoted() + " from " + folder + ", where it isn't now, so this may be another one. Then the "
                 "items that you have leave Korvane. Would you like to continue?"
               : String ("The item you are trying to install is already installed in Korvane, would you like to reinstall?");
}

// All looks of a font have its letters and lie in its folder.
bool TzDownloadInstaller::isFontWanted (const String& name, const QFFileReader& package)
{
    // An empty name means that no font of the user is concerned, and counts as a yes without a
    // question.
    const auto font = PackageFiles::findFontOfUser (package);
    return font.isEmpty()
        || ask (name.quoted() + " says that it belongs to the font " + font.quoted() + ", which you have already. They "
                "use each other's files then, so please only install it if both are from the same maker. Do you want to install it?");
}

// Installs one package that the user has chosen. `expectedName` is set when he looks for one that
// has moved: then any other package is refused, the same one is installed again without a
// question, and a no counts as a failure. The checks go from those that change nothing to placing
// the file in a watch folder, so that most refusals leave it where it was.
bool TzDownloadInstaller::Install (const File& opened, const String& expectedName)
{
    if (auto path = opened.getFullPathName(); opened.hasFileExtension ("tzproject"))
    {
        // A project isn't a package. It is handed on as an event, and the result is false because
        // no download was installed.
        KvEventHandler::getInstance()->handleEvent (Event::installPlugIn, &path);
        return false;
    }

    const auto isSound = isValid (opened);

    // Validating can take long, and the file can be renamed in that time. The result for the old
    // path is dropped then, even if it says damaged, and all begins anew with the new path. This
    // ends as soon as findNow gives back the path that it got.
    if (const auto now = PackageTurn::findNow (opened); now != opened)    // a scan has given it its own name
        return Install (now, expectedName);

    // Both a damaged package and an unknown state stop here, but only the first is called corrupt.
    // In the other case the user gave up himself, or isValid has told him of the drive.
    if (! isSound.value_or (false))
    {
        if (isSound)
            DisplayCorruptedQFF ({ opened });

        return false;
    }

    QFFileReader reader;
    reader.LoadFile (opened.getFullPathName());
    const auto name = getStoredName (opened);

    // The user looks for one that he has moved, and another may have its name.
    if (expectedName.isNotEmpty() && (! name.equalsIgnoreCase (expectedName) || PackageFiles::hasOtherItems (opened, expectedName)))
    {
        tell ("The selected does not match to the original. Please select a valid file.");
        return false;
    }

    // With newestVersion at 2, containers of versions 1 and 2 go on, and one of version 3 is
    // refused before anything is asked or moved.
    if (reader.GetVersionNumber() > TzDownloadInstallerThread::newestVersion)
    {
        tell ("The item you are trying to install requires you to update your current version of Korvane. "
              "Please choose \"Korvane 3 Updates\" from the \"help\" menu to Update the Korvane 3 application.");
        return false;
    }

    const auto contents = TzDPreferenceParser::read (PackageFiles::readDocument (reader, "Browser.xml"));

    // The name to compare is the one under which the package will be kept, not the one that its
    // file has now. getSiblingFile only forms that path; no such file need exist.
    if (const auto alike = NamesInUse::findAlike ({ .contents = contents, .package = opened.getSiblingFile (name) }); alike.isNotEmpty())
    {
        tell (name.quoted() + " can't be installed: its name" + NamesInUse::tellAlike (alike));
        return false;
    }

    // Read once and kept, as it is also the consent for the installer below. If the name comes
    // into the catalog after this line, the user hasn't agreed to replace anything, and the later
    // value must not be used in its stead.
    const bool isKnown = KorvaneDB::IsDownloadedContentExistsInDB (name);

    // A scan was faster. He wants to see it, and has never installed it himself.
    if (isKnown && expectedName.isEmpty() && PackageTurn::isNew (opened) && InstalledPackage (name).isUntouched (opened))
    {
        showDownloads ({ name });
        return true;
    }

    if (const auto question = isKnown ? askWhetherAgain (opened, name, expectedName.isNotEmpty()) : String();
        question.isNotEmpty() && ! ask (question))
    {
        if (expectedName.isEmpty())
            showDownloads ({ name });

        // He opened a package and doesn't want it again: that is fine, as he is shown the one that
        // he has. For RelocateQFF it is a failure, since the package that it looks for wasn't
        // installed.
        return expectedName.isEmpty();
    }

    // Only for names that the catalog lacks, as the known ones have had their question above.
    // Someone who turns this down isn't asked about fonts any more.
    const bool isSuccessor = ! isKnown && InstalledPackage (name).isFollowedModallyBy (opened);

    if ((isSuccessor && ! ask (tellUsedInPlaceOf (name.quoted()) + " Do you want to install it?"))
         || (! isKnown && ! isFontWanted (name, reader)))
        return false;

    const auto folder = opened.getParentDirectory(), underOwnName = folder.getChildFile (name);
    const bool isNameFree = ! underOwnName.exists() && ! DownloadedFile::isAwaited (underOwnName);
    // A package can stay in its folder if that is a watch folder with write access and the package
    // has its own name there or can get it. "One (1).tzd" with the stored name "One.tzd" stays as
    // long as no "One.tzd" is there or being loaded; otherwise it goes through placeInWatchFolder,
    // which can set the other aside.
    const bool isInPlace = TzDPreferences::GetInstance()->isWatchFolder (folder) && folder.hasWriteAccess()
                            && (Utilities::isSameFolder (opened, underOwnName) || isNameFree);

    // placeInWatchFolder makes this check for the folder that is chosen there. A package that
    // stays doesn't get that far, so its folder is checked here.
    if (isInPlace && ! isWatchFolderUsers (folder))
        return false;

    SetAside other;
    const auto package = isInPlace ? opened : placeInWatchFolder (opened, name, other);

    if (package == File())
        return false;

    // Has to be asked before the installation. If the new file has the look of the installed one
    // already, finding that look afterwards would not show that it was installed, and
    // settleSetAside must compare the contents.
    const bool looksInstalled = other.now != File() && InstalledPackage (name).isUntouched (package);
    const bool isCopy = opened.exists();    // else a drive that can be reached in two ways would show the one that has moved as another

    // Of one that a scan brings meanwhile he knows nothing.
    const auto failed = Install (std::vector<File> { package }, isKnown);

    if (const auto left = other.now != File() ? settleSetAside (package, other.now, looksInstalled) : File(); left != File())
        takeBack (left, opened, isCopy);

    DisplayCorruptedQFF (failed);
    // No failure isn't yet a success: the list holds only damaged packages, and not those that
    // were cancelled, refused or had no room. So the catalog has the last word.
    return failed.empty() && KorvaneDB::IsDownloadedContentExistsInDB (name);
}

// Runs the installer to its end and returns the damaged packages, which the caller has to show.
// Without `mayReplace`, names that another package has taken in the meantime are left alone, and
// complete() tells of them as namesakes.
std::vector<File> TzDownloadInstaller::Install (const std::vector<File>& packages, bool mayReplace)
{
    if (packages.empty())
        return {};

    TzThreadWithProgressWindow window (ProgressWindow, packages.size() > 1);
    // Declared after the window and so destroyed before it: its destructor waits for the thread,
    // which holds a pointer to the window.
    TzDownloadInstallerThread installer (packages, mayReplace ? TzDownloadInstallerThread::othersGo : TzDownloadInstallerThread::othersStay);
    window.setThread (&installer);
    installer.setProgressBarHandler (&window);
    window.setNumberOfProgressBars (packages.size() > 1 ? 2 : 1);
    window.runThread();
    complete (installer);
    return installer.getFailed();
}

// Tells the user all that the thread has gathered, except for damaged packages, which are the
// callers' matter. The lists are read without a lock, so the thread must have ended. The installed
// items are shown before the first message, so that they are there already while he reads.
void TzDownloadInstaller::complete (const TzDownloadInstallerThread& installer)
{
    PackageTurn::noteShown (installer.getInstalled());
    installFontsOf (installer.getExclusive());
    juce::StringArray installed;

    for (const auto& package : installer.getInstalled())
        installed.add (package.getFileName());

    if (! installed.isEmpty())
        showDownloads (installed);

    constexpr int mostShown = 5;
    juce::StringArray misnamed;

    for (const auto& package : installer.getMisnamed())
        misnamed.add (package.getFullPathName() + " could not be installed, as it can't be called " + getStoredName (package).quoted()
                      + " there.");

    if (! misnamed.isEmpty())
        tell (firstLines (misnamed, mostShown) + (misnamed.size() == 1 ? " " : "\n\n")
              + "Please choose it in File > Install Downloaded Content..., and another watch folder for it.");

    tellNamesakes (installer.getNamesakes());

    if (const auto& refusals = installer.getRefusals(); ! refusals.isEmpty())
        tell (refusals.joinIntoString ("\n\n"));

    if (const auto& lacking = installer.getLacking(); ! lacking.isEmpty())
        tell ("Some files of your downloads could not be installed, as others have their places:\n\n" + firstLines (lacking, mostShown)
              + "\n\nOnce these have gone, install your downloads again to have all of them.");

    // The texts can be empty. Trimmed, a few empty lines count as nothing and bring up no blank
    // message.
    if (const auto renamed = installer.getRenamed().joinIntoString ("\n").trim(); renamed.isNotEmpty())
        tell (renamed);

    if (const auto& left = installer.getWithoutRoom(); ! left.empty())
        tell ((left.size() == 1 ? left[0].getFileName() : String (left.size()) + " items")
              + " could not be installed due to low disk space.");

    noteAsTold (installer.getPassedOver());
}

void TzDownloadInstaller::showDownloads (const juce::StringArray& packages)
{
    ProductDetail downloads;
    downloads.productName = ProductNames::getProductNameOnProductType (kTzDownloads);
    downloads.volumeName = "Downloads";
    RefreshKorvaneOnInstallation (downloads);

    auto& model = *KvDataModel::getInstance();
    std::vector<int> places;

    // Places are numbers in the list on show, so they mean something only while that is the list
    // of downloads. The catalog has been refreshed before, or new items would be missing from it.
    // Names are compared without regard to case.
    if (const auto* items = model.getPlayItemsList(); items != nullptr && model.getCurrentViewedProduct() == kTzDownloads)
        for (int i = 0; i < items->size(); ++i)
            if (packages.contains ((*items)[i]->productData->qffFileName, true))
                places.push_back (i);

    // None of them is on show, so the index numbers stay as they were instead of being replaced by
    // an empty list.
    if (places.empty())
        return;

    model.replaceIndexNumbers (places);
    KvEventHandler::getInstance()->handleEvent (Event::showItemsAnew);
}

//---- Watch folders

void TzDownloadInstaller::ScanAndInstall (bool isQuiet)
{
    TzThreadWithProgressWindow window (ProgressWindow, true);
    WatchFolderScan scan (TzDPreferences::GetInstance()->GetAllWatchFolders(), true);
    window.setThread (&scan);
    scan.setProgressBarHandler (&window);
    const bool isComplete = window.runThread();
    const auto found = findWanted (scan, true);
    // The scan did find something, even if the user then turned it all down. To tell him that
    // there is nothing would be wrong, so this holds the dialog back.
    const bool hadToChoose = ! scan.getSuccessors().empty() || ! scan.getFontsToChoose().empty();

    // Nothing found means something only after a complete scan. If that was cancelled, he is asked
    // about what had been found until then. `isQuiet` silences only the dialog on finding nothing;
    // the questions of findWanted come all the same.
    if (found.empty() && ! hadToChoose && isComplete && ! isQuiet)
        showWebLinkDialog (KorvaneDB::GetTotalTzDownloadItemsFromDB() > 0);
    else if (! found.empty()
              && (isComplete || ask ("Korvane has found " + String (found.size()) + " downloaded item(s) , would you like to install")))
        DisplayCorruptedQFF (Install (found, false));
}

// What the user has changed among a package's files, or put beside them, stays, and the usual watch folder is a hidden one.
static void tellOfFilesLeftIn (const std::set<File>& folders)
{
    juce::StringArray left;

    for (const auto& folder : folders)
        left.add (MadeForVolume::tellOfUsersFiles (folder));

    tellAfterGivingUp (left);
}

// The user can keep his library in a watch folder. It stays when that moves, with what packages have brought there.
static bool isInLibraryWithin (const File& watchFolder, const File& file)
{
    const File libraries[] { File (Utilities::getDefaultKorvane3CatalogPath()), getTextureFolder(), getPatternFolder(), getPresetsFolder() };
    return std::ranges::any_of (libraries, [&] (auto& one)
    {
        // The library itself, what lies in it, and a folder around it, as moving that would take
        // the library along. With the watch folder /w and textures in /w/a/textures, this holds
        // for /w/a, /w/a/textures and all files in that, but not for /w/b. A library that is the
        // watch folder itself isn't within it.
        return one.isAChildOf (watchFolder) && (file == one || file.isAChildOf (one) || one.isAChildOf (file));
    });
}

// What he has kept of others is his own, and stays where his projects look for it. While the catalog is lost, nobody counts as uninstalled.
static bool isInstalled (const File& package)
{
    const auto name = package.getFileName();
    return KorvaneDB::IsDownloadedContentExistsInDB (name) || InstalledPackage (name).isKnown();
}

// For notes, while packages move: those in the old folder, and what has come to the new one. Whatever else comes into either is the user's.
static constexpr auto packagesThatMove = "packages in a watch folder that moves", arrivedPackages = "packages in its new place";

// The catalog learns the new place first, then the settings. The user may have either folder also for other packages, and need not have
// installed one of these.
static bool hasNewPlace (const File& from, const File& to, const desktop::MadeFiles& arrived)
{
    // A kill between the two steps leaves a catalog that names the new folder and settings that
    // name the old one, so either sign will do once the catalog has nothing left in the old one.
    // That alone isn't enough: it is also the case before the move if none of the packages was
    // installed. And only a package that is noted as arrived counts, as others may have lain in
    // the new folder before.
    const auto& settings = *TzDPreferences::GetInstance();
    const auto hasArrived = [&] (const String& name) { return arrived.isNoted (to.getChildFile (name)); };
    return KorvaneDB::GetContentsOnWatchFolderPath (from).isEmpty()
        && ((settings.isWatchFolder (to) && ! settings.isWatchFolder (from))
             || std::ranges::any_of (KorvaneDB::GetContentsOnWatchFolderPath (to), hasArrived));
}

// The program was killed in the midst of it. In the place that counts no more goes what is in both.
void TzDownloadInstaller::settleWatchFolders()
{
    // `originals` names the packages in the old folder, `arrived` what the move has brought to the
    // new one. If either is empty, there is nothing to compare, and only the mark goes.
    desktop::MadeFiles originals (packagesThatMove), arrived (arrivedPackages);
    const auto packages = originals.getFiles(), copies = arrived.getFiles();

    if (packages.empty() || copies.empty())
        return desktop::PlaceMark::remove (packagesThatMove);

    // Only packages that lie directly in the watch folder are noted here, so the parent of any of
    // them is that folder.
    const auto from = packages.front().getParentDirectory();
    File to;

    // The new folder is the outermost one into which a file with the first package's name has
    // come. If /n/One.tzd and /n/sub/One.tzd are both noted, /n wins in either order, as /n/sub is
    // a child of it.
    for (const auto& copy : copies)    // a package can bring a file that is called like it
        if (const auto place = copy.getParentDirectory(); copy.getFileName() == packages.front().getFileName()
             && (to == File() || to.isAChildOf (place)))
            to = place;

    // The notes stay, so the next start tries again, perhaps with the drive in its place.
    if (to == File() || Utilities::isOnMissingDrive (from) || Utilities::isOnMissingDrive (to))
        return;

    if (Utilities::isSameFolder (from, to))    // earlier versions noted the new place in both
    {
        originals.forget();
        return arrived.forget();
    }

    // This sets the direction. If the new place counts already, the move is completed and doubles
    // go from the old folder; if not, it is undone and they go from the new one. `left` is the
    // folder to clear, `inUse` the one that stays.
    const bool areMoved = hasNewPlace (from, to, arrived);
    const auto &left = areMoved ? from : to, &inUse = areMoved ? to : from;
    const bool areDrivesKnown = desktop::PlaceMark::isThere (packagesThatMove);    // else two of one name may have changed places
    const auto isUsers = [cutOff = (areMoved ? originals : arrived).getLastNoted()] (const File& file)    // he has copied it there since
    {
        return desktop::wasMadeSince (file, cutOff);
    };
    using Doubles = std::set<File>;

    // A copy can be damaged after a loss of power.
    const auto findDoubles = [=, files = areMoved ? packages : copies] (auto& goesOn)
    {
        Doubles found;

        // A file may go only if the folder in use has its counterpart with the same content. That
        // must also be another file, and not the same one reached by a link or a second path, or
        // the only one would be deleted. After a completed move from /a to /b, /a/One.tzd is
        // compared with /b/One.tzd. Folders are listed without a comparison.
        for (const auto& file : files)
            if (const auto other = inUse.getChildFile (file.getRelativePathFrom (left)); goesOn() && (file.isDirectory()
                 || (other.existsAsFile() && ! isUsers (file) && other.hasIdenticalContentTo (file)
                      && desktop::behindLinks (other) != desktop::behindLinks (file)
                      && ! Utilities::isSameFolder (other.getParentDirectory(), file.getParentDirectory()))))
                found.insert (file);

        return found;
    };
    const auto compared = Utilities::doUnlessGivenUp<Doubles> ("Comparing the packages in " + from.getFileName(), findDoubles);
    // Without a complete comparison nothing counts as a double, so nothing is removed and both
    // folders keep what they have.
    const auto doubles = compared.value_or (Doubles());

    if (areDrivesKnown)
        (areMoved ? originals : arrived).remove (doubles);

    // Forgotten only after the removal. If the program is killed before this, the next start finds
    // the notes and compares once more.
    originals.forget();
    arrived.forget();
    desktop::PlaceMark::remove (packagesThatMove);

    if (areMoved)
    {
        const auto hasMoved = [&] (auto& file) { return file.isAChildOf (from) && to.getChildFile (file.getRelativePathFrom (from)).exists(); };

        for (const auto& package : packages)
            if (isInstalled (package))
            {
                BroughtFiles brought (to.getChildFile (package.getFileName()));
                std::set<File> ofUser;

                // Files that came into the old folder after the last note are the user's. They
                // leave the package's list before the others are carried over to the new place.
                for (const auto& file : brought.getFiles())
                    if (file.isAChildOf (from) && ! file.isDirectory() && isUsers (file))
                        ofUser.insert (file);

                brought.leave (ofUser);
                brought.keepMoved (hasMoved);
            }

        auto& settings = *TzDPreferences::GetInstance();
        // The kill may have come after the change of the catalog and before that of the settings.
        // This brings the two in line, and the file is written at once.
        settings.replaceWatchFolder (from, to);
        settings.WritePreferenceToXML (TzDPreferences::getFile());
    }

    std::vector<File> stayed;
    // Packages that are still in the old folder, because they differ from their copies or have
    // none. Links and what the user has put there since don't count.
    std::ranges::copy_if (packages, std::back_inserter (stayed), [&] (auto& package)
    {
        return package.existsAsFile() && ! package.isSymbolicLink() && ! isUsers (package);
    });

    // The first case that fits is told. A move that has been undone after a full comparison, with
    // the drives known, ends without a message, as the old folder simply stays in use.
    if (! compared)
        tell ("The move of the watch folder " + from.getFullPathName() + " to " + to.getFullPathName() + " was interrupted, and the packages "
              "weren't compared. They may lie in both folders. Korvane uses " + inUse.getFullPathName() + " from now on.");
    else if (! areDrivesKnown && std::ranges::any_of (doubles, [] (auto& file) { return file.existsAsFile(); }))
        tell ("The move of the watch folder " + from.getFullPathName() + " to " + to.getFullPathName() + " was interrupted. All packages "
              "stay in both folders, as other drives may have these names now. Please look which one is complete before you delete any.");
    else if (areMoved && ! stayed.empty())
        tell ("The move of the watch folder " + from.getFullPathName() + " to " + to.getFullPathName() + " was interrupted, and has been "
              "completed.\n\n" + FolderMove::tellWhatStayed (stayed));
}

// The old files go only when the catalog names the new ones.
bool TzDownloadInstaller::RelocateWatchFolder (const File& oldFolder, const File& newFolder, const std::function<void()>& keepPlace)
{
    // The comma drops what tell gives back and yields false, so that each refusal is one return.
    // The whole move goes in this order: check and ask, list the files, look at their targets,
    // write notes, link or copy, change the catalog, let the caller keep the place, and remove the
    // originals. If it fails before the catalog has changed, the old folder stays in use and what
    // has arrived is removed.
    const auto refuse = [&] (const String& why) { return tell ("The watch folder could not be moved to " + newFolder.getFullPathName()
                                                               + ". " + why), false; };

    if (Utilities::isOnMissingDrive (oldFolder))
        return refuse (Utilities::tellFolderAway (oldFolder));

    // An interrupted move has to be settled first: this one uses the same notes, and forgets the
    // old ones before it writes its own.
    settleWatchFolders();

    // The order matters: the new folder is only created once it is clear that it isn't the place
    // of a drive that is unmounted.
    if (! oldFolder.isDirectory() || desktop::isUnmounted (newFolder) || ! newFolder.createDirectory())
        return refuse ("One of the folders can't be reached.");

    if (desktop::isClosed (oldFolder))
        return refuse ("Not all that lies in " + oldFolder.getFullPathName() + " can be read. Its drive may be damaged.");

    // The same folder under another path. Only the path is kept: linking, copying and then
    // removing the originals would hit the very files that are to stay.
    if (Utilities::isSameFolder (newFolder, oldFolder))
        return keepPlace(), true;

    // Taken before the questions and compared after them, as a drive can be pulled out or
    // exchanged while a dialog is open.
    const auto drives = desktop::numbersOfMounts ({ oldFolder, newFolder });

    // Those of earlier versions were chosen without a word of where they lead.
    if (! isWatchFolderUsers (oldFolder) || ! isWatchFolderUsers (newFolder) || ! Utilities::isFolderMeant (oldFolder))
        return false;

    CopyProgressDialog::Pairs files, toCopy;
    // A list, since `found` keeps pointers to its elements. A vector would move them as it grows.
    std::list<BroughtFiles> broughtByAll;
    auto packages = oldFolder.findChildFiles (File::findFiles, false, WatchFolderScan::pattern);
    const auto isOfUser = [] (const File& package) { return desktop::FileMode (package).isOfUser(); };
    // A file that belongs to somebody else is taken only if the catalog names this very file as
    // the package. One that merely lies there stays where it is.
    packages.removeIf ([&] (auto& package)
    {
        const auto name = package.getFileName();
        return ! ForeignName (name).isUsable()    // never installed
            || (! isOfUser (package) && KorvaneDB::findPackage (name) != package);
    });
    if (desktop::mayBeShared (oldFolder) && ! packages.isEmpty()
         && ! ask ("Somebody else may use the packages in " + desktop::asShown (oldFolder) + ", too. They would leave that folder. Do you "
                   "want to continue?", Utilities::kButtonsYesNoClicked))
        return false;

    if (desktop::numbersOfMounts ({ oldFolder, newFolder }) != drives)
        return refuse ("A drive was pulled out or exchanged.");

    // Keeps the way below the folder: from /a to /b, /a/x/1.png becomes /b/x/1.png.
    const auto placeOf = [&] (const File& file) { return newFolder.getChildFile (file.getRelativePathFrom (oldFolder)); };
    const auto movesAlong = [&] (const File& file) { return file.isAChildOf (oldFolder) && ! isInLibraryWithin (oldFolder, file); };
    // Stricter than movesAlong, which looks at the path alone and so also fits folders and files
    // that have gone.
    const auto isToMove = [&] (const BroughtFiles& brought, const File& file)
    {
        return movesAlong (file) && file.existsAsFile() && brought.contains (file);
    };

    std::set<File> listed;    // several packages can have one
    std::map<File, BroughtFiles*> found;

    for (const auto& package : packages)
    {
        files.emplace_back (package, placeOf (package));

        // A package that isn't installed moves by itself. Only for an installed one are the files
        // that it has brought listed as well.
        if (! isInstalled (package))
            continue;

        auto& brought = broughtByAll.emplace_back (package);

        if (! areLinksUsers ({ &brought }))
            return false;

        for (const auto& link : brought.findLinksToDrivesAway())
            if (movesAlong (link))
                return refuse (Utilities::tellFolderAway (link));

        // The new folder may lie within the old one, but not in something that moves, or that
        // would have to go into itself. With /a/x brought by a package, /a/x/y is refused and /a/z
        // isn't. A file that several packages have is listed once, by the first of them.
        for (const auto& file : brought.getFiles())
            if (movesAlong (file) && (newFolder == file || newFolder.isAChildOf (file)))
                return refuse (file.getFileName() + " is in the way.");
            else if (isToMove (brought, file) && listed.insert (file).second)
                files.emplace_back (file, placeOf (file));
    }

    // What others have brought who don't move, or have gone, stays in its place. Packages that need it, too, get a copy.
    for (auto& brought : broughtByAll)
        for (const desktop::MadeFiles needed (Holders::listOfNeeded (brought.getThing())); const auto& file : needed.getFiles())
            if (movesAlong (file) && needed.maySuit (file) && listed.insert (file).second)
            {
                // Remembers whose list the copy is to join, as the file isn't among those that
                // this package has brought itself.
                found.emplace (file, &brought);
                files.emplace_back (file, placeOf (file));
            }

    for (const auto& [from, to] : files)
        for (auto above = to.getParentDirectory(); above.isAChildOf (newFolder); above = above.getParentDirectory())
            if (above.isSymbolicLink())    // the user has chosen the new folder, and not where its links lead
                return refuse (above.getFileName() + " is in the way.");

    // All targets are looked at before the first file is written, so a refusal here has nothing to
    // take back but folders at most. A link is asked about separately, as exists() is false for
    // one that leads nowhere.
    for (const auto& [from, to] : files)
        if (to.exists() || to.isSymbolicLink() || (packages.contains (from) && DownloadedFile::isAwaited (to)))
            return refuse (to.getFileName() + " is in the way.");

    for (auto& brought : broughtByAll)
        for (const auto& file : brought.getFiles())
            if (movesAlong (file))
                brought.makeFolder (placeOf (file).getParentDirectory());

    for (const auto& [file, brought] : found)
        brought->makeFolder (placeOf (file).getParentDirectory());

    // These two notes and the mark are what settleWatchFolders goes by after a kill. The packages
    // are noted before the first file is linked or copied, so that the old folder is known from
    // then on.
    desktop::MadeFiles originals (packagesThatMove), arrived (arrivedPackages);
    originals.forget();
    arrived.forget();
    const desktop::PlaceMark mark (packagesThatMove, newFolder);

    for (const auto& package : packages)
        originals.add (package);

    for (const auto& [from, to] : files)    // on one drive nothing need be copied
    {
        // What is in `found` stays with its owners in the old folder, so the moved package gets a
        // real copy and not a second name for the same file. Links and files of somebody else are
        // left to the copying, too, as is whatever can't be linked.
        const bool mayLink = ! from.isSymbolicLink() && isOfUser (from) && ! found.contains (from);

        if (mayLink)
            arrived.add (from, to);    // before it is there

        if (const desktop::StrangersFiles brought; ! mayLink || ! desktop::inPlace::link (from, to))
            toCopy.emplace_back (from, to);
    }

    std::set<String> names;

    for (const auto& [from, to] : toCopy)    // many drives take "One.tzd" and "one.tzd" for the same file
        if (! names.insert (to.getFullPathName().toLowerCase()).second)
        {
            // Some files can have been linked by now, so unlike the refusals above this one has to
            // remove what has arrived.
            arrived.remove();
            originals.forget();
            return refuse ("Two files are called " + to.getFileName() + " there. Please rename one of them.");
        }

    // Copied and not moved: the originals have to stay whole until the catalog names the new
    // places. Each arrival is noted in `arrived`.
    const bool haveArrived = CopyProgressDialog::CopyFiles (toCopy, false, false, &arrived);

    // Only what is noted as arrived joins the list of its package, so nothing is claimed there
    // that the copying didn't reach.
    for (auto& brought : broughtByAll)
        for (const auto& file : brought.getFiles())
            if (isToMove (brought, file) && arrived.contains (placeOf (file)))
                brought.add (placeOf (file));

    for (const auto& [file, brought] : found)
        if (arrived.contains (placeOf (file)))
            brought->add (placeOf (file));

    // The turning point. The catalog is changed only if all files are there; until then the new
    // files are the ones to go, and from here on the old ones.
    const bool isMoved = haveArrived && KorvaneDB::RelocateWatchFolder (oldFolder, newFolder);
    std::set<File> emptied;
    juce::StringArray ofMoved;

    if (isMoved)
    {
        for (const auto& package : packages)    // the next start need not read them
            if (KorvaneDB::wasOffered (package))
                KorvaneDB::noteAsOffered (placeOf (package));

        for (auto& brought : broughtByAll)
        {
            // Only folders directly in the old watch folder are gathered, as what lies deeper is
            // within them. In the end the user is told what of his is left there.
            for (const auto& file : brought.getFiles())
                if (file.getParentDirectory() == oldFolder && file.isDirectory() && movesAlong (file))
                    emptied.insert (file);

            brought.keepMoved (movesAlong);
            brought.forgetPlacesAround (oldFolder);
            ofMoved.add (Holders::listOfNeeded (brought.getThing()));
        }

        // The pointers in `found` lead into this list and must not be used after this line. What
        // is still needed of the packages is in `ofMoved`.
        broughtByAll.clear();

        // Else what was bought would be offered again.
        desktop::MadeFiles::forEach ([&] (auto& made) { for (auto& package : packages) made.moved (package, placeOf (package)); },
                                     [] (auto& notes) { return notes != packagesThatMove; });

        // Packages elsewhere may need some of these, too.
        desktop::MadeFiles::forEach ([&] (auto& needed)
        {
            // The lists of other packages change only for files that have arrived, and only if the
            // original has gone or the list belongs to a package that moved. One that stays and
            // still finds its file keeps the old place. The new place is added before the old one
            // is taken off, so the file isn't missing from the list in between.
            for (const auto& file : needed.getFiles())
                if (movesAlong (file) && placeOf (file).existsAsFile() && (! file.exists() || ofMoved.contains (needed.getThing())))
                {
                    needed.add (placeOf (file));
                    needed.leave ({ file });
                }
        }, [] (auto& notes) { return notes.startsWith (Holders::listOfNeeded ({})); });
    }

    // After the catalog, which is the order that hasNewPlace counts on, and before the originals
    // go.
    if (isMoved)
        keepPlace();

    (isMoved ? originals : arrived).remove();
    // As in settleWatchFolders, the notes outlast the removal: a kill in the midst of that is
    // settled at the next start.
    originals.forget();
    arrived.forget();

    if (isMoved)
        refreshBatchItems();

    tellOfFilesLeftIn (emptied);
    return isMoved || refuse ("Not all of its files could be written there.");
}

// Runs from the message loop once the caller has returned. The file is captured by value, as the
// caller's own may have gone by then.
void TzDownloadInstaller::locateSoon (const File& expected)    { juce::MessageManager::callAsync ([expected] { RelocateQFF (expected); }); }

// Asks the user where a package is that can't be found, and installs it from there. The expected
// name goes along, so that Install refuses any other package. A cancel, an empty box and a path to
// nothing all give false.
bool TzDownloadInstaller::RelocateQFF (const File& expected)
{
    const auto name = expected.getFileName();
    constexpr int width = 390;
    TzCustomDialog dialog (TzDialogNotification);
    dialog.body.setMessage ("Korvane is unable to locate files required for " + name + ".\n\nChoose a location to re-establish the link.");
    dialog.body.addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey));
    dialog.body.addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));

    // The box sits below the message, whose height depends on the name, but not above 92: a
    // message that ends at 80 gives 92, one that ends at 120 gives 120.
    const int top = juce::jmax (92, dialog.getMessageBottom (width));
    auto& box = dialog.addTextBox ({ 112, top, 190, 20 });

    dialog.addKvImageButton ("Browse...", { 308, top - 2, 72, KvImageButton::usualHeight }).onClick = [&box]
    {
        if (const auto chosen = Utilities::chooseFileToOpen ("Choose a file to link",
                                                             String ("*") + TzDownloadProductData::packageExtension); chosen != File())
            box.setText (chosen.getFullPathName());

        if (box.isShowing())
            box.grabKeyboardFocus();    // Return then accepts the path
    };

    const auto path = dialog.run (width, 220) == 1 ? box.getText().trim() : String();
    // The dialog lives until the end of this function. Unless hidden here, it would stay on the
    // screen beside the questions and progress windows of Install.
    dialog.setVisible (false);

    if (path.isEmpty())
        return false;

    auto found = typedFile (path, File::getCurrentWorkingDirectory());

    // With "/music" typed for the expected "/old/One.tzd", this looks for "/music/One.tzd".
    if (found.isDirectory())    // the text asks for a location
        found = found.getChildFile (name);

    if (found.existsAsFile())
        return Install (found, name);

    tell ("The file " + path + " could not be found.");
    return false;
}
