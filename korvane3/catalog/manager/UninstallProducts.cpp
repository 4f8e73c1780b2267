/*
 * Gathers the installed volumes and packages, lets the user tick some in a dialog and removes
 * those. Volumes go through giveUpProduct(), packages through the download database. The active
 * volume is cleared before the first removal, and the product tree is reloaded after the last. The
 * dialog shows both kinds in one list, volumes first, and the choice is read back by that order.
 */
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/manager/VolumeCheckList.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/MyProductsDB.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

static std::vector<MyProductData> getVolumes()
{
    auto volumes = MyProductsDB::getMyProducts();
    std::erase_if (volumes, [] (auto& volume) { return volume.isDownloaded; });    // these go with their packages
    // Natural order puts "Volume 9" before "Volume 10". Volumes of the same name keep the order of
    // the database.
    std::stable_sort (volumes.begin(), volumes.end(), [] (auto& a, auto& b) { return a.volumeName.compareNatural (b.volumeName) < 0; });
    return volumes;
}

static std::vector<File> getPackages()
{
    // The two types are bits of one mask, so a single query finds both.
    constexpr int contents = (int) TzDownloadType::freecontent | (int) TzDownloadType::tzexclusive;
    const auto installed = KorvaneDB::GetTzItemsOnDownloadType (contents);
    std::vector<File> packages;

    for (const auto& name : installed.getAllKeys())
        packages.push_back (File (installed[name]).getChildFile (name));

    return packages;
}

static String sizeOf (const MyProductData& volume)
{
    // Only previews on this machine have a size to tell. For others, or a size of 0, the column
    // stays blank.
    const auto bytes = volume.option == kPreviewsInstalled ? KorvaneDB::getTotalPreviewAndSourceSize (volume.previewDiscId).previewBytes : 0;
    return bytes > 0 ? juce::File::descriptionOfSizeInBytes (bytes) : String();
}

struct Removal
{
    bool isEmpty() const    { return volumes.empty() && packages.empty(); }

    std::vector<MyProductData> volumes;
    std::vector<File> packages;
    // This is set after Cancel, too, so isEmpty() looks only at the two lists.
    bool withPreviews = false;
};

static Removal askWhich (const std::vector<MyProductData>& volumes, const std::vector<File>& packages)
{
    std::vector<VolumeCheckList::Entry> entries;

    for (const auto& volume : volumes)
        entries.push_back ({ volume.volumeName, sizeOf (volume), false });

    for (const auto& package : packages)
        entries.push_back ({ package.getFileName(), File::descriptionOfSizeInBytes (package.getSize()), false });

    TzDialog dialog (TzDialogUninstall);
    auto list = std::make_unique<VolumeCheckList>();
    // The dialog takes the list over below, but its ticks are still needed. The reference is good
    // for as long as the dialog lives, which is to the end of this function.
    auto& chosen = *list;
    list->setEntries (std::move (entries));
    dialog.body.setMessage ("Choose the products to uninstall.");
    dialog.body.addCustomCompoent (std::move (list), { 109, 45, 345, 190 });
    dialog.body.addCheckButton ("Delete the previews also", true);
    auto& uninstall = dialog.body.addButton ("Uninstall", 1);
    // Nothing is ticked at first, so the button waits for onTick. It goes off again when the last
    // tick is removed.
    uninstall.setEnabled (false);
    chosen.onTick = [&] { uninstall.setEnabled (chosen.isAnyTicked()); };
    dialog.body.addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
    Removal removal;

    if (dialog.run (480, 340) == 1)
    {
        for (size_t i = 0; i < volumes.size(); ++i)
            if (chosen.getEntries()[i].isTicked)
                removal.volumes.push_back (volumes[i]);

        // Packages follow the volumes in the list: with three volumes, package 0 is entry 3.
        // Whoever changes the order of the entries above must change this, too.
        for (size_t i = 0; i < packages.size(); ++i)
            if (chosen.getEntries()[volumes.size() + i].isTicked)
                removal.packages.push_back (packages[i]);
    }

    removal.withPreviews = dialog.body.getCheckButtonStatus();
    return removal;
}

// The package itself is the user's: he can install it again.
static void uninstall (const File& package, bool withPreviews)
{
    // If the database can't uninstall the package, the files beside it stay, even where the
    // previews were to go.
    if (KorvaneDB::UnInstallDownloadedContent (package.getFileName()) && withPreviews)
        PackageFiles::removeBeside (package);
}

static void uninstallProducts()
{
    const auto volumes = getVolumes();
    const auto packages = getPackages();

    if (volumes.empty() && packages.empty())
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, "Currently You Dont Own Any Product To UnInstall.");
        return;
    }

    const auto removal = askWhich (volumes, packages);

    if (removal.isEmpty())
        return;

    // What is shown may be about to go.
    auto& model = *KvDataModel::getInstance();
    model.setActiveVolume ({});
    model.setActiveVolumeVersion ({});
    model.setActiveVolumeNumber (0);
    model.SetActiveProductGrpId (0);

    for (const auto& volume : removal.volumes)
        giveUpProduct (volume.volumeName, volume.version, removal.withPreviews);

    for (const auto& package : removal.packages)
        uninstall (package, removal.withPreviews);

    // This comes once, after all removals, and also when one of them has failed.
    KvEventHandler::getInstance()->handleEvent (Event::reloadProductTree);

    if (KvStateManager::getInstance()->getActiveWindowState() == kSettingsCard)
        KvStateManager::getInstance()->SetReloadTreePanel (true);
}

static const EventActions actions { { Event::uninstallProducts, uninstallProducts } };
