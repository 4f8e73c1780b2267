#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/DiscIdentity.h>
#include <korvane3/catalog/install/EarlierDocument.h>
#include <korvane3/catalog/install/FontFiles.h>
#include <korvane3/catalog/install/InstallJobs.h>
#include <korvane3/catalog/install/InstallRun.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/InstalledPreviews.h>
#include <korvane3/catalog/install/PausedInstall.h>
#include <korvane3/catalog/install/QuestionsBeforeInstall.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/install/TexturePreviews.h>
#include <korvane3/catalog/patches/PatchInstaller.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/catalog/wizard/InstallWizard.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/BuildVersion.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <kit/ProgramFolders.h>
#include <kit/files/MissingDrive.h>
#include <kit/files/WritableFolder.h>
#include <platform/NotedWrites.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;
using Jobs = std::vector<CatalogManagerData>;

static void tell (const String& message, const char* title = TzDialogNotification)
{
    Utilities::showErrorMessageDialog (title, message);
}

static void send (Event::Id event, EventData data = {})
{
    KvEventHandler::getInstance()->handleEvent (event, data);
}

static ProductTypes lineOf (const ProductDetail& detail)
{
    return ProductNames::getProductTypeOnProductName (detail.productName);
}

// A catalog that is made anew gets its volumes back from documents that an install leaves here.
bool canKeepDocuments (bool namesTheFolderItself)
{
    const File catalog (Utilities::getDefaultKorvane3CatalogPath()), folder (catalog.getChildFile ("UpdatesXML"));
    const auto canBeKeptIn = [] (const File& place) { return place.createDirectory().wasOk() && place.hasWriteAccess(); };

    if (! Utilities::isOnMissingDrive (catalog) && canBeKeptIn (writableFolder (folder.getFileName())))
        return true;

    return Utilities::showErrorMessageDialog (TzDialogNotification,
        "The Korvane is not able to write critical information to a folder in your catalog location which is important for restoring the "
        "product when you update the Korvane. Do you want to continue?\n\n1. Select OK to continue installation (product may not be "
        "restored on an update to the Korvane).\n\n"
        "2. Select Cancel to abort the installation (provide write access to the folder below and try again).\n\""
        + (namesTheFolderItself ? folder : folder.getParentDirectory()).getFullPathName() + "\"", Utilities::kButtonsOKCancel) == 1;
}

static bool hasSources (const ProductDetail& part)
{
    const auto& ofLine = ProductLine::of (lineOf (part)).store;

    switch (part.installationType)
    {
        case kInstallWithSources:
        case kInstallHigh:
        case kInstallFull:      return true;
        case kInstallMedium:    return ofLine.previews != nullptr && ! ofLine.bringsMediumQuality();
        default:                return false;
    }
}

// The user owns a volume of which he has a part: the rest goes where that part is. Until there is one, what he had before stays.
static void rememberPaused (Jobs& jobs)
{
    for (auto& job : jobs)
    {
        auto& volume = job.productRecord;
        const auto folder = job.installPath + "/" + volume.previewDiscId;

        if (volume.installationType == kInstallPreviewFolder || ! isOfDisc (volume.volumeName, volume.previewDiscId)
             || (! File (folder).isDirectory() && MyProductsDB::getMyProduct (volume.volumeName)))
            continue;

        volume.catalogFolder = folder;
        MadeForVolume::noteReplaced (volume.volumeName, volume.previewDiscId);
        MyProductsDB::noteDriveOf (volume, desktop::Drive::chosenAlone);
        MyProductsDB::addMyProduct (volume, volume.productName);
        MadeForVolume::noteShown (volume.previewDiscId);
    }

    InstallSessionInfo::UpdateInstallSessionInfo (jobs);
    SavedOwnership::save();
}

// Discs and folders of one volume go together. A collection has several volumes, and each can be one that the user had before.
static void giveUp (const Jobs& jobs)
{
    std::set<std::pair<String, String>> volumes;

    for (const auto& job : jobs)
        if (volumes.emplace (job.productRecord.volumeName, job.productRecord.version).second)
            AbortInstallation (job);
}

static void installSources (Jobs& sources, const InstallRun& install)
{
    const bool canBePaused = ! sources.empty() && InstallRun::canBePaused (sources.front());

    if (canBePaused)    // noted already now, in case that the program is killed
        InstallSessionInfo::UpdateInstallSessionInfo (sources);

    if (install.run (sources) == InstallResult::aborted)
        giveUp (sources);
    else if (canBePaused)
        InstallSessionInfo::UpdateInstallSessionInfo (sources);
}

// Of those volumes that are installed, or also of those whose install goes on another day.
static Jobs findSources (const ProductDetail& detail, const Jobs& volumes, const std::vector<bool>& areWithSources, bool isPaused = false)
{
    Jobs withSources;

    for (size_t i = 0; i < volumes.size(); ++i)
        if (areWithSources[i] && (volumes[i].completed || isPaused))
            withSources.push_back (volumes[i]);    // it knows by now where the volume was installed

    auto sources = PopulateSourceCatalogData (withSources, lineOf (detail));

    std::erase_if (sources, [&] (const CatalogManagerData& source)    // such a folder has come with the previews
    {
        return std::any_of (detail.children.begin(), detail.children.end(), [&] (const ProductDetail& part)
        {
            return part.previewDiscId.equalsIgnoreCase (source.productRecord.previewDiscId)
                && part.previewInstallDir.equalsIgnoreCase (source.productRecord.catalogFolder);
        });
    });

    return sources;
}

// One bar counts previews and sources, which are installed one after the other. Where the previews end:
static double findEndOfPreviews (const Jobs& jobs, const std::vector<bool>& areWithSources)
{
    double previews = 0, sources = 0;

    for (size_t i = 0; i < jobs.size(); ++i)
    {
        previews += jobs[i].productRecord.totalPreviewSize;
        sources += areWithSources[i] ? jobs[i].productRecord.totalSourceSize : 0;
    }

    const bool haveSources = std::find (areWithSources.begin(), areWithSources.end(), true) != areWithSources.end();
    return ! haveSources ? 1 : previews > 0 && sources > 0 ? previews / (previews + sources) : 0.5;
}

// Folders of preview discs may hold some. They go with their volume, but for those that the user had already.
static void installFontsOf (const Jobs& jobs)
{
    std::set<File> fonts;
    std::map<String, std::set<File>> brought;    // by the volume's disc

    for (const auto& job : jobs)
        if (const auto& volume = job.productRecord; job.completed && volume.installationType == kInstallPreviewFolder)
            for (const auto& font : findFontsIn (File (job.installPath)))
                if (font.getParentDirectory() == File (job.installPath))    // what lies deeper belongs to its projects
                {
                    fonts.insert (font);

                    if (! FontHandler (font).isInstalledByUser())
                        brought[KorvaneDB::getProdDetailOnVolume (volume.volumeName, volume.version).previewDiscId].insert (font);
                }

    if (! fonts.empty())
        installFonts ({ fonts.begin(), fonts.end() });

    for (const auto& [disc, files] : brought)
    {
        MadeForVolume made (disc);

        for (const auto& font : files)
            if (const auto installed = desktop::Fonts::folder().getChildFile (font.getFileName()); installed.hasIdenticalContentTo (font))
                made.add (installed);
    }
}

// In the first collection of the type line one volume lacks files that another has.
static void completeFirstCollection (const Jobs& jobs)
{
    const auto folderOf = [&] (const char* disc)
    {
        const auto found = std::find_if (jobs.begin(), jobs.end(),
                                         [=] (auto& job) { return job.completed && job.productRecord.previewDiscId == disc; });
        return found != jobs.end() ? File (found->installPath).getChildFile (disc) : File();
    };
    const auto complete = folderOf ("TM_V06D1D_V1"), incomplete = folderOf ("PG_V29D1D_V1");

    if (jobs.front().productRecord.libraryDiscId != "FONT_C01INS_R1" || ! complete.isDirectory() || ! incomplete.isDirectory())
        return;

    MadeForVolume made (incomplete.getFileName());
    desktop::NotedWrites noted (made);
    noted.makeWay = MadeForVolume::makeWay;

    for (auto* name : { "Poster.xml", "Standard.xml", "TT0815M_.phf" })
        if (const auto file = complete.getChildFile (name), copy = incomplete.getChildFile (name);
            file.existsAsFile() && made.mayWrite (copy))
            try
            {
                desktop::copyFile (file, copy, {});
            }
            catch (const desktop::Error& error)
            {
                juce::Logger::writeToLog (juce::String::fromUTF8 (error.what()));
            }
}

// What the user had before comes back only when that install is given up, not one that would begin upon it.
static int findPaused (const ProductDetail& detail)
{
    int found = detail.hasMasterDisc ? -1 : InstallSessionInfo::IsVolumeInstallationPaused (detail.volumeName, detail.version);

    for (const auto& volume : detail.children)
        if (found <= 0 && volume.selected)
            found = InstallSessionInfo::IsVolumeInstallationPaused (volume.volumeName, volume.version);

    return found;
}

bool InstallFromDisc (const ProductDetail& detail, bool keepExistingFiles, bool hasAgreed)
{
    if (const int paused = findPaused (detail); paused > 0)
    {
        ResumeInstallation (paused);
        return false;
    }

    if (const auto told = completeGivenUpInstalls(); told.isNotEmpty())    // its drive is back
        tell (told);

    if (isSecondPart (detail) && ! detail.inCatalog)
    {
        tell ("Please install Part 1 and then try to install Part 2.");
        return false;
    }

    const auto isAgain = [] (const ProductDetail& part) { return part.selected && part.inCatalog; };
    const bool isInstalled = detail.hasMasterDisc ? std::any_of (detail.children.begin(), detail.children.end(), isAgain)
                                                  : detail.inCatalog;

    // Nobody is asked about a further pack, or only whether to add its items. So it replaces no files.
    keepExistingFiles = keepExistingFiles || (isInstalled && (isFurtherPack (detail) || isSecondPart (detail)));

    if (isInstalledAsDownload (detail) || isRefused (detail) || (isInstalled && ! ConfirmReInstallation (detail))
         || (! hasAgreed && ! mayChangeSavedWork (detail)))
        return false;

    if (detail.isNewProduct && ! canKeepDocuments())
        return false;

    Jobs jobs;
    std::vector<bool> areWithSources;
    const auto placeOfPacks = findPlaceOfPacks (detail), firstPack = placeOfPacks.getChildFile (detail.previewDiscId);

    if (desktop::isOnNamesake (firstPack) || desktop::isUnmounted (firstPack))
    {
        tell (Utilities::tellFolderAway (firstPack));
        return false;
    }

    if (placeOfPacks != File() && firstPack.isDirectory() && ! canBeWrittenTo (firstPack))
    {
        tell ("You may not write to " + firstPack.getFullPathName() + ", where the other packs of this volume are. Please choose \"Copy "
              "Files\" for it in File > Catalog Manager..., and then install this one.");
        return false;
    }

    const auto add = [&] (const ProductDetail& part, const ProductDetail* library)
    {
        jobs.push_back (PopulateCatalogManagerData (part, placeOfPacks != File() ? placeOfPacks.getFullPathName() : getInstallPath(),
                                                    library));
        areWithSources.push_back (hasSources (part));
    };

    if (! detail.hasMasterDisc)
        add (detail, nullptr);

    for (const auto& part : detail.children)
        if (part.selected)
            add (part, &detail);

    if (jobs.empty())
    {
        tell ("There is nothing to install on the disc of " + detail.volumeName + ".");
        return false;
    }

    // It can be given up then, and after a pause each volume of a collection by itself. They can be of several lines.
    const bool canBeGivenUp = std::any_of (jobs.begin(), jobs.end(), InstallRun::canBePaused);

    for (const auto& job : jobs)
        if (const auto& volume = job.productRecord; canBeGivenUp && volume.installationType != kInstallPreviewFolder)
        {
            MadeForVolume (volume.previewDiscId).noteAsEarlier();
            EarlierDocument::keep (volume.previewDiscId);
        }

    const auto noteRest = [&] (const Jobs& soFar)
    {
        if (detail.hasMasterDisc)    // volumes of their own, and no parts of one
            return;

        InstallSessionInfo::UpdateInstallSessionInfo (soFar);
        InstallSessionInfo::UpdateInstallSessionInfo (findSources (detail, soFar, areWithSources));
    };

    const double endOfPreviews = findEndOfPreviews (jobs, areWithSources);
    const InstallRun install { .keepExistingFiles = keepExistingFiles, .ofBar = { 0, endOfPreviews }, .noteRest = noteRest };
    const auto result = install.run (jobs);

    if (result == InstallResult::aborted)
        giveUp (jobs);

    if (result == InstallResult::failed || result == InstallResult::aborted)
        return false;

    if (result == InstallResult::paused)
        rememberPaused (jobs);
    else if (result == InstallResult::complete && InstallRun::canBePaused (jobs.front()))
        InstallSessionInfo::UpdateInstallSessionInfo (jobs);

    auto sources = findSources (detail, jobs, areWithSources, result == InstallResult::paused);

    if (result == InstallResult::paused)
        InstallSessionInfo::UpdateInstallSessionInfo (sources);
    else
        installSources (sources, { .keepExistingFiles = keepExistingFiles, .ofBar = { endOfPreviews, 1 } });

    installFontsOf (jobs);
    PatchInstaller::ApplyTzFontPatch (jobs);
    makeTexturePreviews (detail, jobs);
    completeFirstCollection (jobs);
    return true;
}

bool previewFrom (PlayOption option, const ProductDetail& detail)
{
    if (isInstalledAsDownload (detail))
        return false;

    MyProductData volume;
    volume.volumeName = detail.volumeName;
    volume.version = detail.version;
    volume.previewDiscId = detail.previewDiscId;
    volume.option = option;

    bool isToBeRead = detail.isNewProduct;

    if (! isToBeRead)    // the catalog tells what it is, by the disc's name alone
    {
        volume.productName = detail.productName;
        const auto document = findBelow (File (detail.catalogFileFolder), volume.previewDiscId + ".xml");
        const bool isPack = detail.isDownloadableProduct || ProductLine::of (lineOf (detail)).install.growsByPacks;
        const auto identity = identifyDisc (volume, document, isPack, MadeForVolume (volume.previewDiscId));

        if (identity.refusal.isNotEmpty())
        {
            tell (volume.volumeName + " can't be previewed: " + identity.refusal);
            return false;
        }

        isToBeRead = identity.isOnlyNamesake;
    }

    if ((findOtherDisc (detail).isNotEmpty() && ! ConfirmReInstallation (detail)) || ! mayChangeSavedWork (detail))
        return false;

    if (isToBeRead)
    {
        Jobs jobs { PopulateCatalogManagerData (detail, getInstallPath()) };
        jobs.front().jobKind = kJobCatalogOnly;
        jobs.front().productRecord.option = option;

        if (InstallRun().run (jobs) != InstallResult::complete)
            return false;

        volume.version = jobs.front().productRecord.version;    // the catalog may have known another one's
    }

    // He may have its previews here, and want them again.
    juce::StringPairArray known;
    known.set ("catalogFolder", {});
    KorvaneDB::GetVolumeAttributes (volume.previewDiscId, known);
    const auto folder = known["catalogFolder"];
    const auto previews = File::isAbsolutePath (folder) ? File (folder) : MadeForVolume::findHidden (volume.previewDiscId);

    MadeForVolume::noteReplaced (volume.volumeName, volume.previewDiscId);
    MadeForVolume::noteHidden (volume.previewDiscId, previews);
    const bool isOwned = MyProductsDB::addMyProduct (volume, detail.productName);
    SavedOwnership::save();
    return isOwned;
}

// Where nobody asks which of two types the user wants.
static void chooseUsualPreviews (const ProductDetail& detail)
{
    KvDataModel::getInstance()->SetPreviewsTypeToInstall (ProductLine::of (lineOf (detail)).store.hasLayers (detail.version) ? 1 : 0);
}

// What of it the user wants, if there is a choice. Nothing: he has cancelled.
static std::optional<InstallAnswer> askWhatToInstall (ProductDetail& detail)
{
    return InstallChoices::areOffered (detail) ? ShowInstallationOptionDialog (detail) : InstallAnswer { false };
}

static void installLocally (ProductDetail& detail, bool hasAskedForDisc)
{
    if (const int paused = InstallSessionInfo::IsVolumeInstallationPaused (detail.volumeName, detail.version); paused > 0)
        return ResumeInstallation (paused);

    const bool isTemplate = kindOf (lineOf (detail)) == ItemKind::project;

    if (hasAskedForDisc || detail.isDownloadableProduct)
        chooseUsualPreviews (detail);

    if (! isTemplate && ! ShowLicenceDialog (detail))
        return;

    if (detail.baseVersion.isNotEmpty() && ! Utilities::IsVersionCompatible (detail.baseVersion))
        return tell ("The Product you are trying to install requires\nyou to update your current version of Korvane.\n\n"
                     "Please choose \"Korvane 3 Updates\" from the \"Help\" menu to Update the Korvane 3 application.");

    if (detail.volumeName.contains ("Noisewell"))
        tell ("Installation and integration of Noisewell may take 20 minutes or more to complete.");

    const auto disc = findDiscOf (detail);

    if (isTemplate)
    {
        // One that was found on a disc needn't be called like it.
        const auto package = File::isAbsolutePath (detail.discRootPath) ? File (detail.discRootPath)
                                                                        : findBelow (disc, detail.previewDiscId + ".tzproject");

        if (! package.existsAsFile())
            return tell ("No valid preview disk inserted.", TzDialogInstall);

        auto found = detail;
        found.previewDiscId = package.getFullPathName();
        send (Event::installPlugInFromDetail, &found);
    }
    else if (disc != File() || detail.isDownloadableProduct || detail.hasMasterDisc)
    {
        if (const auto answer = askWhatToInstall (detail))
            InstallFromDisc (detail, answer->keepExistingFiles);
    }
    else
        tell ("Please Insert Install Disc of " + detail.displayName + " " + String (detail.volumeNumber), TzDialogInstall);
}

// The catalog may have been told of it by another disc of that name.
static ProductDetail asOnDisc (const ProductDetail& known)
{
    const auto disc = Utilities::findDvdRoot (known.previewDiscId);
    const auto document = disc != File() ? findCatalogDocument (disc, known.previewDiscId) : File();
    const bool isPack = ProductLine::of (lineOf (known)).install.growsByPacks;
    const auto onDisc = isToldOtherwise (known.previewDiscId, document, isPack) ? describeVolume (document) : std::nullopt;
    return onDisc && ! onDisc->hasMasterDisc ? *onDisc : known;
}

void InstallProduct (ProductDetail detail, PlayOption option, bool askForDisc, bool askForLocation)
{
    // A paused install asks for its discs itself.
    const bool needsDisc = askForDisc && option == kPreviewsInstalled
                            && InstallSessionInfo::IsVolumeInstallationPaused (detail.volumeName, detail.version) <= 0;

    if (needsDisc && ! SortLEDChoosePath (detail, askForLocation && ! InstallChoices::areOffered (detail)))
        return;

    if (needsDisc)
        detail = asOnDisc (detail);

    if (option == kPreviewsInstalled)
        installLocally (detail, askForDisc);
    else if (! previewFrom (option, detail))
        return;

    RefreshKorvaneOnInstallation (detail);
}

void ReInstallProduct (const String& name, const String& version)
{
    auto detail = CreateProductDetailData (name, version);

    if (! ShowLicenceDialog (detail))
        return;

    const auto answer = askWhatToInstall (detail);

    // What he has doesn't go before it can come back.
    if (! answer || (! detail.isDownloadableProduct && ! askForDisc (detail, "Please Insert Tessary DVD " + name))
         || ! mayChangeSavedWork (detail))
        return;

    String folder;
    auto option = kPreviewsOnWeb;
    MyProductsDB::getPreviewLocation (name, version, folder, option);
    auto told = giveUpProduct (name, version, true);
    const bool areInTrash = told.contains (MadeForVolume::inTrash);
    told.removeString (MadeForVolume::inTrash);    // the new ones take their place
    tellAfterGivingUp (told);

    if (File::isAbsolutePath (folder) && File (folder).isDirectory())    // with files of the user's, beside which it lies again
        MadeForVolume (detail.previewDiscId).add (File (folder));

    detail.inCatalog = false;
    const bool isInstalled = InstallFromDisc (detail, answer->keepExistingFiles, true);
    RefreshKorvaneOnInstallation (detail);

    // There he finds them again, and the room that the new ones may need.
    if (areInTrash && (! isInstalled || InstallSessionInfo::IsVolumeInstallationPaused (name, version) > 0))
        tell (MadeForVolume::inTrash);
}

String getEditedVolume()
{
    const auto& state = *KvStateManager::getInstance();
    const auto* item = state.getActiveWindowState() == kSettingsCard ? state.currentBatchItem : nullptr;
    return item != nullptr && item->productData != nullptr ? item->productData->volumeName : String();
}

void refreshBatchItems()
{
    auto& state = *KvStateManager::getInstance();
    const bool isEditing = state.getActiveWindowState() == kSettingsCard;

    if (isEditing && state.storeSettingsPanels != nullptr)
    {
        juce::NullCheckedInvocation::invoke (state.leaveSettingsPage, KvStateManager::PageLeft::goingOn);
        state.storeSettingsPanels();    // a value may be half typed there
    }

    juce::NullCheckedInvocation::invoke (Utilities::showItemsInstalledSince);

    // Here the tree waits until it is seen again.
    if (isEditing)
    {
        state.SetReloadTreePanel (true);
        send (Event::editDefaultSettings);
    }
}

void RefreshKorvaneOnInstallation (const ProductDetail& installed)
{
    ++libraryChanges;

    // Of a collection the tree has the volumes.
    const auto& parts = installed.children;
    auto shown = std::find_if (parts.begin(), parts.end(), [edited = getEditedVolume()] (auto& part)
    {
        return part.selected && part.volumeName.equalsIgnoreCase (edited);
    });

    if (shown == parts.end())
        shown = std::find_if (parts.begin(), parts.end(), [] (auto& part) { return part.selected; });

    const auto& detail = installed.hasMasterDisc && shown != parts.end() ? *shown : installed;
    auto& state = *KvStateManager::getInstance();
    state.setInstallProductTpye (lineOf (detail));
    state.setSelectedProductItem (detail.volumeName);
    state.setSelectedProductDisplayName (detail.isDownloadableProduct && detail.newProductName.isNotEmpty()
                                             ? detail.newProductName : detail.displayName);
    state.setProductSelectionChanged (true);
    KvDataModel::getInstance()->forgetChoice();

    {
        const juce::ScopedValueSetter<bool> showsSelection (KvUserPreferences::getInstance()->general().autoUpdateBrowser, true);
        send (Event::reloadProductTree);
    }

    refreshBatchItems();

    if (! state.isProductShown())
    {
        send (Event::showProductTree);
        send (Event::redrawProductTree);
        send (Event::hideProductTree);
    }
}

void refreshAfterCatalogChange()
{
    ++libraryChanges;
    KvDataModel::getInstance()->forgetChoice();
    send (Event::reloadProductTree);

    refreshBatchItems();
}

bool askForDisc (const ProductDetail& volume, const String& question)
{
    while (findDiscOf (volume) == File())
        if (Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsOKCancel) != 1)
            return false;

    return true;
}

bool Utilities::InstallFromDisc (const KvBatchItemDS& item)
{
    if (item.productData == nullptr)
        return false;

    const auto& data = *item.productData;
    auto detail = CreateProductDetailData (data.volumeName, data.volumeVersion);

    if (! askForDisc (detail, "Please Insert the correct product disc " + data.productName + " " + data.getDiscIDWithProductName()))
        return false;

    detail = asOnDisc (detail);
    detail.inCatalog = false;    // nobody asks whether to install it again
    detail.children.clear();
    chooseUsualPreviews (detail);

    if (! ::InstallFromDisc (detail))
        return false;

    RefreshKorvaneOnInstallation (detail);
    return true;
}

bool Utilities::SetVolumeToPlayFromDVD (const KvBatchItemDS& item)
{
    if (item.productData == nullptr)
        return false;

    const auto& data = *item.productData;
    const auto detail = CreateProductDetailData (data.volumeName, data.volumeVersion);

    if (! askForDisc (detail, "Please Insert " + data.productName + " " + data.getDiscIDWithProductName())
         || ! previewFrom (kPreviewsOnDisc, detail))
        return false;

    RefreshKorvaneOnInstallation (detail);
    return true;
}
