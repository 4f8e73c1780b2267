#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/PausedInstall.h>
#include <korvane3/catalog/manager/FolderDeletion.h>
#include <korvane3/catalog/manager/VolumeLampPages.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/catalog/uninstall/UninstallList.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacade.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/LineRoles.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

//---- Away with a volume

static void deleteWithProgress (const File& folder, const String& volume)
{
    DeleteDirectoryThread remover ({ folder });
    TzThreadWithProgressWindow window (ProgressWindow, false);
    window.setLeftMessage ("Deleting the previews of " + volume + "...", 0);
    window.setThread (&remover);
    remover.setProgressBarHandler (&window);
    window.runThread();
}

// They came in a package: its items go, too, and what it placed elsewhere. False: the catalog knows of none.
static bool deleteTemplates (const String& package)
{
    KvUninstallListModel packages (LineRoles::templates);

    for (const auto* row : packages.getRows())
        if (! row->isCategory && row->name == package)
            packages.tick (*row, true);

    if (packages.getTicked().empty())
        return false;

    packages.DeleteFromKorvane (true);
    return true;
}

void giveUpProduct (const String& name, const String& version, bool withPreviews)
{
    MyProductData volume;
    volume.volumeName = name;
    volume.version = version;
    const auto [category, previewDiscId] = KorvaneDB::getProdDetailOnVolume (name, version);
    volume.previewDiscId = previewDiscId;
    auto option = kPreviewsOnWeb;
    MyProductsDB::getPreviewLocation (name, version, volume.catalogFolder, option);
    const File folder (volume.catalogFolder);

    const auto line = ProductNames::getProductTypeOnProductName (category);

    const bool areTemplates = withPreviews && kindOf (line) == ItemKind::project && deleteTemplates (previewDiscId);

    // Some volumes lie in a folder that others share.
    if (withPreviews && ! areTemplates && option == kPreviewsInstalled && volume.previewDiscId.isNotEmpty()
         && folder.getFileName() == volume.previewDiscId)
        deleteWithProgress (folder, name);

    // Textures and presets lie in places of their own.
    if (const auto extrasOf = ProductLine::of (line).install.extrasOf; withPreviews && extrasOf != nullptr)
        if (const auto extras = extrasOf (name); extras.isDirectory())
            deleteWithProgress (extras, name);

    volume.catalogFolder.clear();
    volume.option = kPreviewsOnWeb;
    MyProductsDB::removeMyProduct (volume);

    if (withPreviews)    // otherwise the rest can still come
        InstallSessionInfo::RemoveInstallSessionInfo (name, version);

    SavedOwnership::save();
}

//---- The light beside a volume in the product tree tells whether the user owns it, and changes that.

static void giveUp (const String& volume, const String& version)
{
    String folder;
    auto option = kPreviewsOnWeb;
    MyProductsDB::getPreviewLocation (volume, version, folder, option);
    const bool withPreviews = option == kPreviewsInstalled
                               && Utilities::showErrorMessageDialog (TzDialogConfirmation, "Do you want to delete the previews also?",
                                                                     Utilities::kButtonsOKCancel) == 1;
    giveUpProduct (volume, version, withPreviews);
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
