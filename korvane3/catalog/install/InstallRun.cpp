/*
 * Runs install jobs until they are complete, paused or given up, and later continues or takes back
 * what was left. Each round of InstallRun::run makes a new thread and window, queues the jobs that
 * aren't completed, and decides from the thread's state, the window's wish or the user's answer
 * whether another round follows. AbortInstallation turns a job into one that removes, and leaves a
 * note while it works, from which completeGivenUpInstalls can finish it another time.
 * ResumeInstallation gets the jobs of a paused session through goOnWith, which runs them and then
 * saves or aborts them.
 */
#include <korvane3/catalog/DrivesAsDiscs.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/DiscIdentity.h>
#include <korvane3/catalog/install/EarlierDocument.h>
#include <korvane3/catalog/install/InstallThread.h>
#include <korvane3/catalog/install/InstallRun.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/PausedInstall.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/manager/SharedFolders.h>
#include <korvane3/catalog/manager/VolumeFolderMove.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/catalog/wizard/InstallProgressWindow.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <kit/ProgramFolders.h>
#include <kit/dialogs/CatalogProgressWindow.h>
#include <kit/files/MissingDrive.h>
#include <platform/SamePeople.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;
using Jobs = std::vector<CatalogManagerData>;

static void tell (const String& message)    { Utilities::showErrorMessageDialog (TzDialogNotification, message); }

// A folder may be gone another day.
bool InstallRun::canBePaused (const CatalogManagerData& job)
{
    return ProductLine::named (job.productRecord.productName).install.manyDiscs && ! job.downloadable;
}

enum class Interruption { pause, abort, goOn };

static Interruption askWhatNext (const String& volume)
{
    TzDialog dialog (TzDialogInstall);
    dialog.body.setMessage ("The installation of " + volume
                            + " is not complete.\n\nTo continue it later, choose \"Continue Install Session\" from the \"File\" menu. "
                            "If you abort it, everything that it has installed is deleted.");
    dialog.body.addButton ("Abort & Cancel Installation", (int) Interruption::abort);    // not where "Cancel" was before
    dialog.body.addButton ("Pause & Resume Later", (int) Interruption::pause, juce::KeyPress (juce::KeyPress::escapeKey));
    // Neither shortcut aborts: Escape pauses and Return goes on, so a hasty key press deletes
    // nothing.
    dialog.body.addButton ("Continue", (int) Interruption::goOn, juce::KeyPress (juce::KeyPress::returnKey)).setExplicitFocusOrder (1);
    return (Interruption) dialog.run (500, 165);
}

static std::unique_ptr<TzThreadWithProgressWindow> createWindow (const CatalogManagerData& job, bool isPausable)
{
    if (TzFontsInstallProgressWindow::isUsedFor (job))
        return std::make_unique<TzFontsInstallProgressWindow> (job.productRecord, isPausable);

    return std::make_unique<KvCatalogProgressWindow>();
}

void noteCompletedJobs (const Jobs& jobs)
{
    auto& preferences = KvUserPreferences::getInstance()->general();

    for (const auto& job : jobs)
    {
        const auto& volume = job.productRecord;

        // Only completed jobs of these two kinds have an effect here. Jobs for a new product's
        // catalog, or for removing, are passed over.
        if (! job.completed || (job.jobKind != kJobInstall && job.jobKind != kJobAssignFolder))
            continue;

        // With its folder assigned the volume needs no more installing, so its paused session must
        // not be offered any longer.
        if (job.jobKind == kJobAssignFolder)
            InstallSessionInfo::RemoveInstallSessionInfo (volume.volumeName, volume.version);

        // Now that he has these sounds, he is asked for their disc again.
        preferences.promptInsertDiscNotifyForNWX2Item |= volume.volumeName.equalsIgnoreCase ("Noisewell II");
        // The |= can only switch a flag on. A volume of another name leaves it as it was.
        preferences.promptInsertDiscNotifyForNWX3Item |= volume.volumeName.equalsIgnoreCase ("Noisewell III");
        preferences.promptInsertDiscNotifyForNWX4Item |= volume.volumeName.equalsIgnoreCase ("Noisewell IV");
    }

    SavedOwnership::save();
}

InstallResult InstallRun::run (Jobs& jobs) const
{
    if (jobs.empty())
        return InstallResult::complete;

    const auto isCompleted = [] (const CatalogManagerData& job) { return job.completed; };
    // The first job decides for the whole list, so jobs that can be paused and others must not be
    // mixed.
    const bool isPausable = canBePaused (jobs.front());

    for (bool isContinued = false;;)
    {
        // Declared before the window, so it is destroyed after it: the window holds a pointer to
        // this thread.
        CatalogThread installer;
        // Holds pointers into jobs, so the completed flags that are read after the run are those
        // of the caller's list. The list must not change its size while the thread runs.
        CatalogThread::Jobs queue;
        double done = 0;

        // What is completed counts as done for the upper bar and isn't queued again: of jobs with
        // 300, 100 and 200, the first one completed, done is 300 and two are queued.
        for (auto& job : jobs)
            if (job.completed)
                done += job.productRecord.totalPreviewSize;
            else
                queue.push_back (&job);

        const auto window = createWindow (jobs.front(), isPausable);
        window->setNumberOfProgressBars (2);
        window->setThread (&installer);
        installer.setProgressBarHandler (window.get());
        installer.setRange (ofBar);
        installer.setKeepExistingFiles (keepExistingFiles);

        if (isContinued || goesOn)
            installer.goOn();

        // Lives as long as this round. A message that arrives after it finds the weak pointer
        // expired and does nothing, so it neither overwrites a newer state nor uses an InstallRun
        // that may be gone.
        const auto running = std::make_shared<bool>();

        if (isPausable && noteRest != nullptr)
            installer.onCompleted = [this, &jobs, stillRuns = std::weak_ptr (running)]
            {
                // The jobs are copied now, as the thread goes on changing them before the message
                // thread gets to this call.
                juce::MessageManager::callAsync ([this, soFar = jobs, stillRuns]
                {
                    if (! stillRuns.expired())    // else it is known what became of the install
                        noteRest (soFar);
                });
            };

        installer.SetIsPaused (isPausable);    // what was copied stays until the user has said what becomes of it
        installer.populateDataList (queue, done);
        const bool hasEnded = window->runThread();
        // Done after each round and before the returns below, as a completed job counts whatever
        // becomes of the others.
        noteCompletedJobs (jobs);

        using Wizard = TzFontsInstallProgressWindow;
        // Only the wizard window can bring a wish of its own. With the other one it stays none,
        // and the user is asked further down.
        const auto* wizard = dynamic_cast<const Wizard*> (window.get());
        const auto wish = wizard != nullptr ? wizard->getWish() : Wizard::none;

        const auto notice = installer.getNotice();
        // InstallReport puts a blank line between the parts of a notice, so without one there is
        // nothing to tell but that files were moved out of the way. If the user aborts, they come
        // back, and that message would only confuse him.
        const bool isOnlyAway = notice.startsWith (MadeForVolume::outOfWay) && ! notice.contains ("\n\n");
        const bool comesBack = wish == Wizard::abort && isOnlyAway;    // at once

        if (! installer.IsNetPathFound())
            tell ("The specified install location cannot be found. The installation will be terminated.");
        else if (notice.isNotEmpty() && ! comesBack)
            tell (notice);

        // Goes through the queue, not all jobs, so those completed in an earlier round aren't
        // logged again.
        for (const auto* job : queue)
            if (job->completed)
                juce::Logger::writeToLog (job->productRecord.productName + " - " + job->productRecord.volumeName
                                          + " - Installed from Disc successfully");

        if (const auto& disc = installer.getDoubtedDisc(); disc.isNotEmpty())    // of which nothing has been copied
        {
            // If the disc is accepted, the round is repeated with what is left. isContinued keeps
            // its value, since nothing of this disc was copied.
            if (mayStandForDisc (disc))
                continue;

            tell (isDriveOfUsers (Utilities::findDvdRoot (disc))
                    ? "Nothing was taken from your drive " + disc.quoted() + ". To go on, eject it, and insert the disc of that name."
                    : "Nothing was taken from the disc " + disc.quoted() + ". To go on, eject it, and insert the one that you bought.");
        }

        // Both are needed: a thread that has ended can have left jobs out, and one that was
        // stopped doesn't count as complete.
        if (hasEnded && std::all_of (jobs.begin(), jobs.end(), isCompleted))
            return InstallResult::complete;

        // The first of a collection may have been skipped before the catalog knew it.
        const auto known = std::find_if (jobs.begin(), jobs.end(), [] (const CatalogManagerData& job)
        {
            return KorvaneDB::isVolumeVersionAvailable (job.productRecord.volumeName, job.productRecord.version);
        });

        // Without a pause to offer, or a volume in the catalog that could be resumed, the outcome
        // is final. It is partial only if the thread ended by itself and completed at least one
        // job; a cancelled run counts as failed even if some are done.
        if (! isPausable || installer.isRefused() || known == jobs.end())
            return hasEnded && std::any_of (jobs.begin(), jobs.end(), isCompleted) ? InstallResult::partial : InstallResult::failed;

        // A wish from the wizard is an answer already, so the question below is skipped.
        if (wish != Wizard::none)
            return wish == Wizard::pause ? InstallResult::paused : InstallResult::aborted;

        if (const auto answer = askWhatNext (known->productRecord.volumeName); answer != Interruption::goOn)
            return answer == Interruption::pause ? InstallResult::paused : InstallResult::aborted;

        // The next round calls goOn on its new thread, as what this one copied is still there.
        isContinued = true;
    }
}

//---- Paused installs

// An edition that the user has given this one up for, or that this one had waited behind.
static void bringBackEditions (const MyProductData& volume)
{
    ownEarlierEdition (volume.volumeName);
    MadeForVolume (volume.previewDiscId).waitAsEarlier();
    ownEarlierEdition (volume.volumeName);    // he may have uninstalled the other one since
}

// Nothing was copied, the user has deleted it, or its drive is away. He may have had the volume elsewhere before.
static juce::StringArray giveUpWithoutFolder (MyProductData volume, const File& folder)
{
    MadeForVolume made (volume.previewDiscId);
    const auto before = made.findEarlierPlace();

    // With no earlier place, or with the same one, there is nothing to return to, and the product
    // is given up as a whole.
    if (before == File() || before == folder)
        return giveUpProduct (volume.volumeName, volume.version, true);

    made.keepEarlier();

    // The record is a copy of the caller's, and what is done to it here reaches the database only
    // through the update or the removal.
    if (made.playAsEarlier (volume))
    {
        MyProductsDB::updateMyProduct (volume);
    }
    else
    {
        volume.catalogFolder.clear();
        MyProductsDB::removeMyProduct (volume);
        bringBackEditions (volume);
    }

    return Utilities::isOnMissingDrive (folder) ? awaitDrive (volume.previewDiscId, folder) : String();
}

// During a pause another machine can have installed the volume there, too, or whoever had these settings before.
static bool mayBeOthersSince (const File& folder)
{
    return sharedFolders::isNotedAsShared (folder) || desktop::folderOrigin::mayBeUsedByFormer (desktop::Folders::maker(), folder, false);
}

// Takes an install back in one of three ways: it removes the volume's folder if that can be
// reached, leaves a note if its drive is away and held something before, or else gives up only the
// records. The job is a copy, since it is turned into one that removes.
void AbortInstallation (CatalogManagerData job)
{
    auto& volume = job.productRecord;
    auto folder = job.installPath + "/" + volume.previewDiscId;
    auto option = kPreviewsOnWeb;
    juce::StringArray told;    // when all is done: the message may stand there for long
    std::optional<desktop::BegunJob> begun;

    // The installPath of a part leads to the part, not to the volume. Folder and disc ID are
    // therefore looked up again, so that the whole volume is meant below.
    if (volume.installationType == kInstallSourceDisc || volume.installationType == kInstallPreviewFolder)    // a part of an owned one
    {
        MyProductsDB::getPreviewLocation (volume.volumeName, volume.version, folder, option);
        volume.previewDiscId = KorvaneDB::getProdDetailOnVolume (volume.volumeName, volume.version).previewDiscId;
    }

    juce::StringArray owned (volume.previewDiscId);
    // If the disc ID isn't this volume's, but the user owns a product with it, the folder belongs
    // to that one and must not be removed.
    const bool isOfOther = ! isOfDisc (volume.volumeName, volume.previewDiscId) && MyProductsDB::isMyProduct (owned);

    // The test for an empty ID matters most: with installPath "/V" the folder would be "/V/", and
    // the removal would begin at the whole library. A relative path, or another drive of the same
    // name, would lead it to the wrong place too.
    if (volume.previewDiscId.isNotEmpty() && ! isOfOther && File::isAbsolutePath (folder) && File (folder).isDirectory()
         && ! desktop::isOnNamesake (File (folder)))
    {
        const File place (folder);
        MadeForVolume made (volume.previewDiscId);
        made.noteIfOthersCame (place);

        if (mayBeOthersSince (place) && ! sharedFolders::mayTakeFromFormer (place))
            made.leaveToOtherMachine (place);

        // Noted before anything is deleted, so that a removal that is cut short can be finished.
        // completeGivenUpInstalls reads these strings by their position, from 0 for the disc ID to
        // 5 for the privacy file, so both places have to change together.
        begun.emplace (InstalledFolder::removing,
                       juce::StringArray (volume.previewDiscId, folder, volume.volumeName, volume.version,
                                          desktop::numberOfLibrarysDrive (place), desktop::Privacy::of (place).file));
        job.installPath = folder;
        job.jobKind = kJobRemove;

        CatalogThread remover;
        KvCatalogProgressWindow window;
        window.setThread (&remover);
        remover.setProgressBarHandler (&window);
        remover.populateDataList ({ &job });
        window.runThread();
        told.add (remover.getNotice());
        bringBackEditions (volume);
    }
    else if (const auto owned = MyProductsDB::getMyProduct (volume.volumeName);
             owned && owned->catalogFolder == folder && folder.isNotEmpty())    // it may play from the web by now
    {
        const File place (folder);
        const MadeForVolume made (volume.previewDiscId);

        // He had some of it there before, and only the drive can tell what is new.
        if (Utilities::isOnMissingDrive (place) && made.wasAnythingIn (place))
        {
            // Only four strings, as neither number nor privacy file can be had from a drive that
            // is away. A juce::StringArray gives an empty string for a missing index, and that is
            // how note[4] is recognised later.
            desktop::BegunJob::leave (InstalledFolder::removing, { volume.previewDiscId, folder, volume.volumeName, volume.version });
            InstallSessionInfo::RemoveInstallSessionInfo (volume.volumeName, volume.version);

            if (made.findEarlierPlace() != place && made.playAsEarlier (volume))
                MyProductsDB::updateMyProduct (volume);

            // Leaves before EarlierDocument::bringBack, which completeGivenUpInstalls makes up for
            // once the files can be reached.
            return tell (place.getFullPathName() + " can't be reached. The installation of " + volume.volumeName
                         + " is taken back when the program starts with its drive.");
        }

        told = giveUpWithoutFolder (volume, place);
    }

    InstallSessionInfo::RemoveInstallSessionInfo (volume.volumeName, volume.version);
    EarlierDocument::bringBack (volume.previewDiscId);
    // The note must last until the session is removed and the earlier document is back. It goes
    // before the messages, so that an open dialog doesn't hold it.
    begun.reset();
    tellAfterGivingUp (told);
}

// Goes through the notes of AbortInstallation and finishes each one whose drive is there. The
// callback returns false while that can't be done, and true once nothing is left to do, so that
// the note has served.
juce::String completeGivenUpInstalls()
{
    juce::StringArray told;

    desktop::BegunJob::settle (InstalledFolder::removing, [&] (const juce::StringArray& note, juce::Time begun)
    {
        // The folder itself may have gone already, with all that was new, and nothing else needs to lie beside it. While its drive was away
        // no number could be noted.
        const File folder (note[1]), place = folder.getParentDirectory();

        // With a drive number the folder's parent has to be on just that drive. Without one, only
        // a drive known to be another of the same name is turned away.
        if (! place.isDirectory() || Utilities::isOnMissingDrive (place)
             || (note[4].isEmpty() ? desktop::isOnNamesake (folder) : ! desktop::isOnDrive (place, note[4])))
            return false;

        CatalogManagerData job;
        job.jobKind = kJobRemove;
        job.installPath = note[1];
        job.productRecord.previewDiscId = note[0];
        job.productRecord.volumeName = note[2];
        job.productRecord.version = note[3];

        MadeForVolume made (note[0]);
        made.noteIfOthersCame (folder);
        const bool isInUse = sharedFolders::isNotedAsShared (folder);

        // The user has installed the volume in this folder again, so what lies there is wanted,
        // and nothing may be removed.
        if (! isInUse && made.cameAgainTo (folder))    // by himself
            return true;

        if (isInUse)
            made.leaveToOtherMachine (folder);

        // What the user has changed since the removal began is found and set apart before the
        // remover starts, which would otherwise take it for a part of the install.
        auto ofUser = made.findChangedSince (begun, folder, note[5]);
        std::erase_if (ofUser, [&] (auto& file) { return made.isKept (file); });    // the job may have brought it back itself
        made.leaveKept (ofUser);

        CatalogThread remover;
        remover.populateDataList ({ &job });
        // run is called directly, without a window or a thread of its own, so the removal is over
        // and its notice complete in the next statement.
        remover.run();
        told.addArray ({ "The installation of " + note[2] + " that you had aborted has been taken back"
                             + (isInUse ? ", but the files in " + note[1] + " stay: somebody else may use them by now." : String (".")),
                         remover.getNotice(), ofUser.empty() ? String() : MadeForVolume::tellOfUsersFiles (folder) });
        bringBackEditions (job.productRecord);
        InstallSessionInfo::RemoveInstallSessionInfo (note[2], note[3]);
        EarlierDocument::bringBack (note[0]);
        return true;
    });

    told.removeEmptyStrings();
    told.removeDuplicates (false);    // the note of the whole, and that of its folder
    return told.joinIntoString ("\n\n");
}

// He has paused it before anything was copied. Then it is the volume that he had before which lies on another drive of that name.
static bool beginsBesideEarlier (const MyProductData& volume, const File& folder)
{
    const bool isPart = volume.installationType == kInstallSourceDisc || volume.installationType == kInstallPreviewFolder;
    // For a part of a volume this is false at once, as a part goes into a volume that is there
    // already.
    return ! isPart && ! folder.exists() && MadeForVolume (volume.previewDiscId).wasAnythingIn (folder);
}

// He may have copied the drive to a new one. To assign the volume's folder there would end the install.
static bool hasTakenPlace (const MyProductData& volume, const File& folder)
{
    const auto disc = KorvaneDB::getProdDetailOnVolume (volume.volumeName, volume.version).previewDiscId;
    File ofVolume;

    // Doesn't stop at the first match, so the outermost folder wins: from "/V/ABC/Source/ABC/X",
    // with the disc "ABC", it ends with "/V/ABC".
    for (auto place = folder; ! place.isRoot(); place = place.getParentDirectory())    // sources can lie in another one of that name
        if (place.getFileName() == disc)
            ofVolume = place;

    if (! ofVolume.isDirectory() || findLibraryAway (ofVolume) != File())
        return tell (Utilities::tellFolderAway (folder)), false;

    // Only a clear Yes goes on. After any other answer the drive isn't noted, and goOnWith leaves
    // the paused session as it is.
    if (Utilities::showErrorMessageDialog (TzDialogNotification,
                                           "Another drive of that name is connected than the one on which " + volume.volumeName
                                               + " was being installed. Has it taken the place of that, with " + ofVolume.getFullPathName()
                                               + "?\n\nIf it is a backup, choose No, and connect the right one alone.",
                                           Utilities::kButtonsYesNoClicked) != 1)
        return false;

    desktop::noteDriveOf (ofVolume, desktop::Drive::chosenAlone);
    return true;
}

static void goOnWith (int place)
{
    auto [jobs, remaining, total] = InstallSessionInfo::GetCatalogManagerData (place);

    if (jobs.empty())
        return;

    // A copy, as the jobs are changed by the run, and the name and version are needed at the end.
    const auto volume = jobs.front().productRecord;

    // Mostly a backup. The volume would lie on both then, and be whole on neither.
    if (const auto& path = jobs.front().installPath; File::isAbsolutePath (path))
        if (const auto folder = File (path).getChildFile (volume.previewDiscId); desktop::isOnNamesake (folder)
             && ! beginsBesideEarlier (volume, folder) && ! hasTakenPlace (volume, folder))
            return;

    // The bar begins where the last session stopped: 300 left of 400 gives 0.25. A total of 0
    // would divide by zero and begins at 0; the limits catch a rest that is larger than the total.
    const InstallRun install { .goesOn = true, .ofBar = { total > 0 ? juce::jlimit (0.0, 1.0, 1 - remaining / total) : 0, 1 } };

    // Each result but an abort stores the jobs with their new completed flags, so that a later
    // session queues only the rest.
    if (install.run (jobs) == InstallResult::aborted)
        AbortInstallation (jobs.front());
    else
        InstallSessionInfo::UpdateInstallSessionInfo (jobs);

    RefreshKorvaneOnInstallation (CreateProductDetailData (volume.volumeName, volume.version));
}

void ResumeInstallation (int place)
{
    const auto& installs = KvDataModel::getInstance()->GetInstallSessionInfo();

    // Places count from 1. The -1 that stands for an event without a value is turned away here as
    // well.
    if (place < 1 || place > (int) installs.size())
        return;

    // The order has to match the values that the dialog returns for its buttons, with 0 for
    // cancel.
    enum Answer { cancelled, continued, reinstalled };
    // Copied out of the shared list, since going on or reinstalling can change it while these are
    // still in use.
    const auto name = installs[(size_t) place - 1].volumeName, version = installs[(size_t) place - 1].version;
    const int answer = Utilities::showErrorMessageDialog (TzDialogConfirmation, "You had paused the previous installation of " + name
                                                          + ". Do you want to continue with the installation?",
                                                          Utilities::kButtonsContinueReinstallCancel);
    if (answer == continued)
        goOnWith (place);

    // Reinstalling deletes what is there, so it needs a second Yes. Without it the paused install
    // stays untouched.
    if (answer == reinstalled && Utilities::showErrorMessageDialog (TzDialogConfirmation, "This will delete all currently installed items. "
                                                                    "Are you sure you want to reinstall?", Utilities::kButtonsYesNo) == 1)
        ReInstallProduct (name, version);
}

static const EventActions actions { { Event::resumeInstallation, [] (EventData place) { ResumeInstallation (place.valueOr (-1)); } } };
