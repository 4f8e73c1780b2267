#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/install/EditionPictures.h>
#include <korvane3/catalog/install/FontFiles.h>
#include <korvane3/catalog/install/InstallRun.h>
#include <korvane3/catalog/install/InstallThread.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/PausedInstall.h>
#include <korvane3/catalog/install/SmallJob.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/manager/FolderMove.h>
#include <korvane3/catalog/manager/FoundVolume.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/manager/SharedFolders.h>
#include <korvane3/catalog/manager/VolumeLampPages.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/catalog/uninstall/UninstallList.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacade.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/LineRoles.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/KvEventHandler.h>
#include <kit/ProgramFolders.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/files/FirstLines.h>
#include <platform/SamePeople.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>
#include <widgetry/dialogs/KvThread.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

//---- Away with a volume

static String joinTold (juce::StringArray told)
{
    told.removeEmptyStrings();
    told.removeDuplicates (false);
    return told.joinIntoString ("\n\n");
}

// The catalog gives it up first, and a crash in between leaves a note with which the next start goes on.
static constexpr auto kind = "uninstall";
static constexpr int numNames = 3;    // the note begins with the volume's disc, name and version. Folders follow, unless he keeps them:
static constexpr int drive = 5;       // that of the volume, that of its extras, and the number of the drive with the first
static constexpr int which = 6;       // the first was: another one can get its name

// What an earlier version installed stays: it noted nothing, and by then the user may have put something else there.
String awaitDrive (const String& previewDiscId, const File& folder, const String& numberOfDrive)
{
    const auto around = folder.isSymbolicLink() ? folder : folder.getParentDirectory();
    const bool isReadOnly = desktop::isReadOnly (folder);
    const auto place = isReadOnly                       ? folder.getFullPathName() + " is on a drive that is read-only now, and "
                     : desktop::isOnNamesake (folder) ? around.getFullPathName() + " can't be reached, as another drive has its "
                                                            "name now, and "
                                                      : around.getFullPathName() + " can't be reached. If it lies on a drive that isn't "
                                                                                   "connected, ";
    const auto made = MadeForVolume (previewDiscId).getFiles();

    if (std::none_of (made.begin(), made.end(), [&] (auto& file) { return file == folder || file.isAChildOf (folder); }))
        return place + "the previews there stay.";

    // Until then he may use another one of that name. A link leads to another one.
    const auto number = numberOfDrive.isNotEmpty() || folder.isSymbolicLink() ? numberOfDrive : desktop::numberNotedFor (folder);
    desktop::BegunJob::leave (MyProductsDB::awaitingDrive, { previewDiscId, folder.getFullPathName(), number });
    return place + "you are asked about the previews there when the program starts " + (isReadOnly ? "and can write there."
                                                                    : desktop::isOnNamesake (folder) ? "with the right one."
                                                                                                     : "with that drive.");
}

// Hosts look for them in folders that the user may have on another drive than the rest.
static juce::StringArray awaitDrivesOfHosts (const String& previewDiscId)
{
    juce::StringArray told;

    for (const auto& link : MadeForVolume (previewDiscId).findLinksToDrivesAway())
    {
        desktop::BegunJob::leave (MyProductsDB::awaitingDrive, { previewDiscId, link.getFullPathName(), String() });
        told.add (link.getFullPathName() + " can't be reached. If it lies on a drive that isn't connected, you are asked about the "
                                           "templates there when the program starts with that drive.");
    }

    return told;
}

// Or the user has moved it to a drive, and left a link in its place.
static bool isFolderAway (const File& folder)
{
    return Utilities::isOnMissingDrive (folder) || (folder.isSymbolicLink() && ! folder.isDirectory());
}

// What has changed since the install counts as the user's. After a home was copied without the times of its files, that is all.
static String tellOfMostLeft (const std::vector<File>& noted, const File& folder)
{
    int previews = 0, left = 0;

    for (const auto& file : noted)
        if (file.isAChildOf (folder) && ! file.isDirectory())
        {
            ++previews;
            left += file.existsAsFile() ? 1 : 0;
        }

    if (2 * left <= previews)
        return {};

    if (folder.isSymbolicLink())    // nobody has agreed to it since it came
        return "The previews in " + folder.getFullPathName() + " stay, as that is a link to "
             + desktop::behindLinks (folder).getFullPathName() + " now. You can delete them there.";

    return "Most of the previews in " + folder.getFullPathName() + " have changed since they were installed, and stay there, as clips of "
           "your own may be among them.";
}

// What to tell the user, or nothing. `cutOff`: what he has put there since then stays.
static juce::StringArray removePreviews (const juce::StringArray& note, std::optional<juce::Time> cutOff = {})
{
    MyProductData volume;
    volume.volumeName = note[1];
    volume.version = note[2];
    volume.option = kPreviewsOnWeb;

    MadeForVolume made (note[0]);    // while the catalog still says where it lies
    MyProductsDB::removeMyProduct (volume);    // on a full drive it is tried again when the previews have made room
    bool areRemoved = true;
    juce::StringArray told;
    const auto linksAway = made.findLinksToDrivesAway();

    for (int i = numNames; i < note.size(); ++i)    // textures and presets lie in places of their own
    {
        const File folder (File::isAbsolutePath (note[i]) ? note[i] : String());

        if (folder == File())
            continue;

        if (isFolderAway (folder) || desktop::isReadOnly (folder) || (i == numNames && ! desktop::isOnDrive (folder, note[drive])))
        {
            told.add (awaitDrive (note[0], folder, i == numNames ? note[drive] : String()));
            continue;
        }

        for (const auto& link : linksAway)
            if (link.isAChildOf (folder))
                told.add (awaitDrive (note[0], link));

        if (cutOff)
            made.leaveKept (made.findChangedSince (*cutOff, folder, i == numNames ? note[which] : String()));

        auto noted = made.getFiles();
        const auto removal = made.removeFrom (folder);

        if (! removal.isComplete && ! desktop::answers (folder))    // its server has fallen asleep
        {
            told.add (awaitDrive (note[0], folder));
            continue;
        }

        std::erase_if (noted, [&] (auto& file) { return removal.ofOthers.contains (file); });
        areRemoved = removal.isComplete && areRemoved;
        told.add (removal.message);
        told.add (removal.isComplete ? tellOfMostLeft (noted, folder) : String());
        made.leaveToUser (folder);
        desktop::noteDriveOf (folder, desktop::Drive::noLonger);
    }

    if (note.size() > numNames)
        made.removeFonts();

    if (! areRemoved)
        told.add ("Some files of " + note[1] + " could not be deleted.");

    return told;
}

// Animations may have had the sounds of the volume that went, in place of those that the user still has.
static void attachOtherSounds (const String& previewDiscId)
{
    if (! ProductLine::named (KorvaneDB::isPreviewDiscExists (previewDiscId).value_or (String())).catalog.matchesAnimations)
        return;

    for (const auto& disc : findDiscsOfSounds())
    {
        CatalogImport sounds;

        if (sounds.read (SavedDocument::placeOf (disc)) == ProcedureStatus::Success)
            Databasefunc::Instance()->inTransaction ([&] { return sounds.attachAgain(); });
    }
}

static void makeWayForEarlierEdition (const juce::StringArray& note)
{
    const auto& previewDiscId = note[0];

    if (note.size() > numNames || ! MadeForVolume::isAnythingThere (previewDiscId))    // he may keep its previews
        MadeForVolume (previewDiscId).removePicturesOfSongs();

    MadeForVolume::noteHidden (previewDiscId, {});
    ownEarlierEdition (note[1]);
    attachOtherSounds (previewDiscId);
}

static void forgetRest (const juce::StringArray& note)
{
    InstallSessionInfo::RemoveInstallSessionInfo (note[1], note[2]);    // it would replace what he has kept

    if (note.size() <= numNames)
        MadeForVolume (note[0]).noteAsKept();
}

String completeUninstalls()
{
    juce::StringArray told;

    desktop::BegunJob::settle (kind, [&] (const juce::StringArray& note, juce::Time begun)
    {
        told.add ("The uninstall of " + note[1] + " was interrupted, and has been completed.");

        const File folder (note[numNames]);

        if (desktop::isOnDrive (folder, note[drive]))
            MadeForVolume (note[0]).noteIfOthersCame (folder);

        told.addArray (removePreviews (note, begun));
        told.add (MadeForVolume::tellOfUsersFiles (folder));
        makeWayForEarlierEdition (note);
        forgetRest (note);
        return true;
    });

    return joinTold (told);
}

// The user may have installed the volume there again, or assigned the folder to it.
static bool isInUse (const File& folder)
{
    const auto volumes = MyProductsDB::getMyProducts();
    return std::any_of (volumes.begin(), volumes.end(), [&] (auto& volume) { return volume.catalogFolder == folder.getFullPathName(); });
}

static bool isTakenBack (const juce::StringArray& note)
{
    return isInUse (File (note[1])) || MadeForVolume::findHidden (note[0]) == File (note[1]);
}

static bool isStillAway (const juce::StringArray& note)
{
    const File folder (note[1]);
    return isFolderAway (folder) || desktop::isReadOnly (folder) || ! desktop::isOnDrive (folder, note[2]);
}

void removeAwaitedPreviews (const MayGo& mayGo)
{
    juce::StringArray back;

    desktop::BegunJob::settle (MyProductsDB::awaitingDrive, [&] (auto& note)
    {
        if (! isTakenBack (note) && ! isStillAway (note) && File (note[1]).exists())
            back.add (note[1]);

        return false;
    });

    const auto answer = back.isEmpty() ? true : mayGo (back);

    if (! answer)
        return;

    desktop::BegunJob::settle (MyProductsDB::awaitingDrive, [&] (auto& note)
    {
        const File folder (note[1]);

        if (isTakenBack (note))
            return true;

        if (isStillAway (note) || (folder.exists() && ! back.contains (note[1])))    // it has just come
            return false;

        if (! *answer)
        {
            MadeForVolume (note[0]).noteAsKept (folder);
            return true;
        }

        // He may just be installing it there again. Then it waits for the next start.
        const auto turn = CatalogThread::holdUp();

        if (! turn || isInUse (folder))
            return false;

        // Templates brought something to other places, too, unless the user has installed them again in one of these.
        if (const File package (folder.getFullPathName() + ".tzproject"); folder.getChildFile ("TzProject.xml").existsAsFile()
             && ! KorvaneDB::IsDownloadedContentExistsInDB (package.getFileName()))
        {
            BroughtFiles (package).removeAll();
            awaitDrivesOfHosts (note[0]);
        }

        sharedFolders::findNoteAsShared (folder).deleteFile();    // he has just said so
        MadeForVolume made (note[0]);
        const bool isComplete = made.removeFrom (folder).isComplete;
        made.leaveToUser (folder);
        const bool isDone = isComplete || desktop::answers (folder);

        if (isDone)
            desktop::noteDriveOf (folder, desktop::Drive::noLonger);

        return isDone;
    });
}

static std::optional<bool> askWhetherTheyGo (const juce::StringArray& folders)
{
    constexpr int mostShown = 5;
    const bool areToGo = Utilities::showErrorMessageDialog (TzDialogNotification,
        "You have uninstalled volumes whose drive wasn't connected. Should the previews there go to the trash now? Where "
        "a drive has none, they are deleted for good.\n\n"
            + firstLines (folders, mostShown) + "\n\nIf you use them by now, also with another computer, choose No.",
        Utilities::kButtonsYesNoClicked) == 1;
    const bool isEnding = juce::Thread::currentThreadShouldExit() || juce::MessageManager::getInstance()->hasStopMessageBeenSent();
    return isEnding ? std::nullopt : std::optional (areToGo);
}

struct AwaitedRemoval : KvThread
{
    AwaitedRemoval() : KvThread ("Removal of awaited previews")    { startThread(); }
    ~AwaitedRemoval() override                                     { stopThread (-1); }
    void run() override                                            { removeAwaitedPreviews (askWhetherTheyGo); }
};

static std::unique_ptr<AwaitedRemoval> removal;
static const ProgramStep removing { ProgramStep::windowShown, []
{
    if (! juce::JUCEApplicationBase::getCommandLineParameterArray().contains ("-r"))    // nobody may sit here to answer
        removal = std::make_unique<AwaitedRemoval>();
} };
static const ProgramStep ending { ProgramStep::stopWork, [] { removal.reset(); } };

static juce::StringArray removeWithProgress (const juce::StringArray& note)
{
    juce::StringArray told;

    KvComnEventsThread::runModally ("Deleting the previews of " + note[1] + "...", [&] (auto&)
    {
        told = removePreviews (note);
        return String();
    });

    return told;
}

// They came in a package: its items go, too, and what it placed elsewhere. False: the catalog knows of none.
static bool deleteTemplates (const String& package, bool withFiles)
{
    KvUninstallListModel packages (LineRoles::templates);

    for (const auto* row : packages.getRows())
        if (! row->isCategory && row->name == package)
            packages.tick (*row, true);

    if (packages.getTicked().empty())
        return false;

    packages.DeleteFromKorvane (withFiles);
    return true;
}

void ownEarlierEdition (const String& name)
{
    // It was there all along, and the tree would have both. Templates may be called like any volume.
    if (KorvaneDB::exists ("SELECT 1 FROM All_Products_Table WHERE volumeName = ? AND productInfo IN (1, 3) AND NOT EXISTS (SELECT 1 FROM "
                           "Tz_Download_Contents WHERE qff_file_name = previewDiscId || '.tzproject')", name))
    {
        KorvaneDB::execute ("UPDATE All_Products_Table SET productInfo = ?, option = 0 WHERE volumeName = ? AND productInfo = ?",
                            kVolumeSuperseded, name, kVolumeCatalogued);
        return EditionPictures::bringBack (name);    // a crash may have left them aside
    }

    for (const auto row : KorvaneDB::select ("SELECT previewDiscId, option FROM All_Products_Table WHERE volumeName = ? AND productInfo = "
                                             "? AND previewDiscId <> '' ORDER BY rowid DESC", name, kVolumeSuperseded))
    {
        const auto disc = row.text (0);
        const auto folder = MadeForVolume::findHidden (disc);
        const auto option = (PlayOption) row.integer (1);
        const bool wasElsewhere = option > kPreviewsInstalled;    // he may have its previews here, too

        if (const auto volume = wasElsewhere || folder != File() ? FoundVolume::withDisc (disc) : std::nullopt; volume
             && (wasElsewhere ? volume->ownAgain (option) : volume->ownIn (folder)))
            return EditionPictures::bringBack (name);
    }
}

// After "Copy Files", for instance: projects of the user's may need them. Mostly they lie in the hidden library, and are large. What else
// is noted, like fonts that others need, has no folder of the volume's around it. Templates can be called like its disc.
static String tellOfOtherCopy (const String& name, const String& previewDiscId, const File& removed, bool areTemplates)
{
    for (const auto& file : desktop::MadeFiles ("volume " + previewDiscId).getFiles())
        for (auto place = file.getParentDirectory(); ! place.isRoot(); place = place.getParentDirectory())
            if (place.getFileName() == previewDiscId && place != removed && desktop::isFile (file)
                 && (areTemplates || ! place.getChildFile ("TzProject.xml").exists()))
                return "Other previews of " + name + " are still in " + place.getFullPathName() + ".";

    return {};
}

// What a copied home lacks is on none, unless a link leads there.
static bool isOnDriveAway (File place)
{
    const bool isThere = place.exists(), isInHome = place.isAChildOf (File::getSpecialLocation (File::userHomeDirectory));

    while (! place.exists() && ! place.isSymbolicLink() && ! place.isRoot())
        place = place.getParentDirectory();

    return ! place.exists() || ! (isThere || isInHome);
}

static bool mayTakeFrom (const File& place, std::set<File>* ofOthers)
{
    const auto around = place.getParentDirectory();
    const bool isAway = isOnDriveAway (place);

    if (desktop::isOnNamesake (place))    // nothing goes from there, and he is asked once the right one is in
        return true;

    if (! sharedFolders::mayBeUsedElsewhere (place, isAway))    // it can lie beside others' and be his
        return true;

    if (ofOthers != nullptr && ofOthers->contains (around))
        return false;

    const bool mayTake = sharedFolders::mayTakeFromFormer (place, isAway);

    if (ofOthers != nullptr && ! mayTake)
        ofOthers->insert (around);

    return mayTake;
}

juce::StringArray giveUpProduct (const String& name, const String& version, bool withPreviews, std::set<File>* ofOthers)
{
    juce::StringArray told (completeGivenUpInstalls());    // else what had made way would come back later
    MyProductData volume;
    volume.volumeName = name;
    volume.version = version;
    const auto [category, previewDiscId] = KorvaneDB::getProdDetailOnVolume (name, version);
    volume.previewDiscId = previewDiscId;
    auto option = kPreviewsOnWeb;
    MyProductsDB::getPreviewLocation (name, version, volume.catalogFolder, option);

    if (volume.catalogFolder.isEmpty())
        volume.catalogFolder = MadeForVolume::findHidden (previewDiscId).getFullPathName();

    const auto line = ProductNames::getProductTypeOnProductName (category);
    const auto extrasOf = ProductLine::of (line).install.extrasOf;
    const auto extras = extrasOf != nullptr ? extrasOf (name) : File();
    const bool hasExtras = extras.isDirectory() || findLibraryAway (extras) != File();
    const File folder (File::isAbsolutePath (volume.catalogFolder) ? volume.catalogFolder : String());
    const bool isAway = folder != File() && Utilities::isOnMissingDrive (folder);
    const auto numberOfDrive = folder != File() && ! isAway ? desktop::numberOfLibrarysDrive (folder) : String();    // before any question

    const bool hasFolder = folder.isDirectory() || (folder != File() && isFolderAway (folder));

    for (const auto& [place, isAnyThere] : { std::pair (folder, hasFolder), { extras, hasExtras } })    // what is away goes later
        if (const MadeForVolume made (previewDiscId); withPreviews && isAnyThere && ! made.isOnlyAssigned (place))
        {
            made.noteIfOthersCame (place);
            withPreviews = mayTakeFrom (place, ofOthers);
        }

    if (withPreviews && (isAway || kindOf (line) != ItemKind::project))    // else the uninstall of the package asks
    {
        const MadeForVolume made (previewDiscId);
        areLinksUsers ({ &made });    // what he doesn't call his own stays
    }

    const bool areTemplates = withPreviews && kindOf (line) == ItemKind::project && deleteTemplates (previewDiscId, ! isAway);

    if (areTemplates && isAway)
        told.add (awaitDrive (previewDiscId, folder));
    else if (areTemplates && ! folder.getChildFile ("TzProject.xml").exists())    // the user's own folder stays
        told.add (MadeForVolume::inTrash);

    if (areTemplates && ! isAway)
        told.addArray (awaitDrivesOfHosts (previewDiscId));

    juce::StringArray note { previewDiscId, name, version };

    if (withPreviews)
        note.addArray ({ areTemplates ? String() : volume.catalogFolder,
                         hasExtras && ! areTemplates ? extras.getFullPathName() : String(),
                         numberOfDrive,
                         folder != File() && ! isAway ? desktop::Privacy::of (folder).file : String() });

    const desktop::BegunJob begun (kind, note);    // until an earlier edition is back

    if (withPreviews && ! areTemplates && (option == kPreviewsInstalled || folder != File() || hasExtras))
        told.addArray (removeWithProgress (note));

    volume.catalogFolder.clear();
    volume.option = kPreviewsOnWeb;
    MyProductsDB::removeMyProduct (volume);
    makeWayForEarlierEdition (note);
    forgetRest (note);

    for (const auto& place : { folder, extras })
        if (withPreviews && ! told.joinIntoString ({}).contains (place.getFullPathName()) && ! isFolderAway (place))
            told.add (MadeForVolume::tellOfUsersFiles (place));

    if (withPreviews)
        told.add (tellOfOtherCopy (name, previewDiscId, folder, kindOf (line) == ItemKind::project));

    SavedOwnership::save();
    return told;
}

void tellAfterGivingUp (const juce::StringArray& told)
{
    if (const auto text = joinTold (told); text.isNotEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, text);
}

//---- The light beside a volume in the product tree tells whether the user owns it, and changes that.

static void giveUp (const String& volume, const String& version)
{
    if (const auto trouble = FolderMove::tellNoRoomForNotes ("the uninstall"); trouble.isNotEmpty())
        return (void) Utilities::showErrorMessageDialog (TzDialogNotification, trouble);

    String folder;
    auto option = kPreviewsOnWeb;
    MyProductsDB::getPreviewLocation (volume, version, folder, option);
    const auto hidden = MadeForVolume::findHidden (KorvaneDB::getProdDetailOnVolume (volume, version).previewDiscId);
    const bool withPreviews = (option == kPreviewsInstalled || hidden != File())    // it may play from the web by now
                               && Utilities::showErrorMessageDialog (TzDialogConfirmation, "Do you want to delete the previews also?",
                                                                     Utilities::kButtonsOKCancel) == 1;
    const LeavingFonts fonts;
    auto told = giveUpProduct (volume, version, withPreviews);
    told.add (fonts.tell());
    tellAfterGivingUp (told);
    refreshBatchItems();
}

static void own (const SortYourProductContentCompTwo& choice, const String& product, const String& volume, const String& version)
{
    auto detail = CreateProductDetailData (volume, version);
    const auto isMounted = [] (const String& disc) { return Utilities::getRootDriveForDisc (disc).isNotEmpty(); };
    const bool isDiscPresent = isMounted (detail.previewDiscId) || isMounted (KorvaneDB::GetMasterDiscIdOnVolume (detail.previewDiscId));
    const auto option = choice.ShowNotificationDialog (product, volume, version, detail.volumeNumber, isDiscPresent);

    if (! option)
        return;

    detail.inCatalog = false;    // he has just been asked
    InstallProduct (detail, *option, true, true);
}

static void sortProductLEDClicked()
{
    using One = SortYourProductContentCompOne;
    using Two = SortYourProductContentCompTwo;

    auto& model = *KvDataModel::getInstance();
    const auto volume = model.getActiveVolume(), version = model.getActiveVolumeVersion();
    const auto line = model.getCurrentFacade() != nullptr ? model.getCurrentFacade()->getProductType() : kNoProductType;
    const auto product = ProductNames::getProductNameOnProductType (line);

    const auto window = std::make_unique<FakeWindow> ("Korvane 3 - Sort Your Product", false);
    const auto showFirst = [&] { window->setContentComponent (std::make_unique<One> (product, volume, version)); };
    showFirst();
    window->setBounds (Utilities::getXY (390, 215));

    for (;;)
    {
        const int answer = [&] { const MenuBarLock lock; return window->runModalLoop(); }();

        if (answer == One::owned)
        {
            window->setContentComponent (std::make_unique<Two>())
                .ShouldEnablePreviewFromWeb (! ProductLine::of (line).install.ownedWithPreviews);
            continue;
        }

        if (answer == Two::back)
        {
            showFirst();
            continue;
        }

        window->setVisible (false);

        if (answer == One::notOwned && KorvaneDB::isVolumeInstalled (volume, version))
            giveUp (volume, version);

        if (answer == Two::chosen)
            own (*dynamic_cast<Two*> (window->getContentComponent()), product, volume, version);

        KvStateManager::getInstance()->productLEDChanged = answer == One::notOwned || answer == Two::chosen;
        return;
    }
}

static const EventActions actions { { Event::productLightClicked, sortProductLEDClicked } };
