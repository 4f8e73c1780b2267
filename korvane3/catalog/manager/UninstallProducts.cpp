#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/manager/VolumeCheckList.h>
#include <korvane3/data/KvDataModel.h>
#include <korvane3/data/KvStateManager.h>
#include <korvane3/data/MyProductsDB.h>
#include <korvane3/data/VolumeQueries.h>
#include <kit/KvEventHandler.h>
#include <kit/dialogs/MessageDialog.h>

using juce::String;

static std::vector<MyProductData> getVolumes()
{
    auto volumes = MyProductsDB::getMyProducts();
    std::erase_if (volumes, [] (auto& volume) { return volume.isDownloaded; });    // these go the way they came
    std::stable_sort (volumes.begin(), volumes.end(), [] (auto& a, auto& b) { return a.volumeName.compareNatural (b.volumeName) < 0; });
    return volumes;
}

static String sizeOf (const MyProductData& volume)
{
    const auto bytes = volume.option == kPreviewsInstalled ? KorvaneDB::getTotalPreviewAndSourceSize (volume.previewDiscId).previewBytes : 0;
    return bytes > 0 ? juce::File::descriptionOfSizeInBytes (bytes) : String();
}

struct Removal { std::vector<MyProductData> volumes; bool withPreviews; };

static Removal askWhich (const std::vector<MyProductData>& volumes)
{
    std::vector<VolumeCheckList::Entry> entries;

    for (const auto& volume : volumes)
        entries.push_back ({ volume.volumeName, sizeOf (volume), false });

    TzDialog dialog (TzDialogUninstall);
    auto list = std::make_unique<VolumeCheckList>();
    auto& chosen = *list;
    list->setEntries (std::move (entries));
    dialog.body.setMessage ("Choose the products to uninstall.");
    dialog.body.addCustomCompoent (std::move (list), { 109, 45, 345, 190 });
    dialog.body.addCheckButton ("Delete the previews also", true);
    auto& uninstall = dialog.body.addButton ("Uninstall", 1);
    uninstall.setEnabled (false);
    chosen.onTick = [&] { uninstall.setEnabled (chosen.isAnyTicked()); };
    dialog.body.addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
    Removal removal;

    if (dialog.run (480, 340) == 1)
        for (size_t i = 0; i < volumes.size(); ++i)
            if (chosen.getEntries()[i].isTicked)
                removal.volumes.push_back (volumes[i]);

    removal.withPreviews = dialog.body.getCheckButtonStatus();
    return removal;
}

static void uninstallProducts()
{
    const auto volumes = getVolumes();

    if (volumes.empty())
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, "Currently You Dont Own Any Product To UnInstall.");
        return;
    }

    const auto removal = askWhich (volumes);

    if (removal.volumes.empty())
        return;

    // What is shown may be about to go.
    auto& model = *KvDataModel::getInstance();
    model.setActiveVolume ({});
    model.setActiveVolumeVersion ({});
    model.setActiveVolumeNumber (0);
    model.SetActiveProductGrpId (0);

    for (const auto& volume : removal.volumes)
        giveUpProduct (volume.volumeName, volume.version, removal.withPreviews);

    KvEventHandler::getInstance()->handleEvent (Event::reloadProductTree);

    if (KvStateManager::getInstance()->getActiveWindowState() == kSettingsCard)
        KvStateManager::getInstance()->SetReloadTreePanel (true);
}

static const EventActions actions { { Event::uninstallProducts, uninstallProducts } };
