/*
 * Opens the quick export dialog on a copy of an item, so that Cancel leaves the original as it
 * was. show() gives the copy the user's defaults and hands it to the batch panel if it is kept;
 * edit() moves the settings of the copy into the listed item. Both use run(), which shows the
 * dialog, stores defaults if asked to, and exports a picture once the window is closed.
 */
#include <korvane3/remixer/export/QuickExport.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/RenderItems.h>
#include <korvane3/data/records/StillForm.h>
#include <korvane3/data/records/StillValues.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/remixer/export/QuickExportFields.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/dialogs/MenuBarLock.h>

static KvBatchComponent& panel()    { return *KvBatchComponent::getPanel(); }

// Renders a list that holds just a copy of the item. An empty result counts as failure.
static bool exportNow (const KvBatchItemDS& item)
{
    KvBatchItems items;
    items.add (item.createCopy());
    return ! renderItems (items, false).empty();
}

// Whether he first took a picture or its document is remembered unasked, for this dialog alone: what he gathers in a list stays pictures.
// The rest is remembered only if he wants that.
static void storeAsDefault (const KvBatchItemDS& item, bool isWanted)
{
    auto& preferences = *KvUserPreferences::getInstance();
    const auto* defaults = preferences.getDefaultSettingsForProduct (item.productData->productType, item);
    const auto copy = item.createCopy();

    // If the settings aren't wanted as defaults, the copy gets the former ones back and only what
    // to render is new. Without former defaults there is nothing to go back to, and the item's
    // settings are stored whole.
    if (! isWanted && defaults != nullptr && defaults->outputSettings != nullptr)
    {
        copy->itemSettings = defaults->itemSettings->createCopy();
        copy->outputSettings = defaults->outputSettings->createCopy();
        const auto* chosen = dynamic_cast<const StillOutputValues*> (item.outputSettings.get());

        // The picture's bit is set along with the chosen one: kCopyDocument is stored as
        // kRenderPicture | kCopyDocument. offerWhatWasTakenFirst() takes the picture's bit off
        // again for this dialog.
        if (auto* still = dynamic_cast<StillOutputValues*> (copy->outputSettings.get()); still != nullptr && chosen != nullptr)
            still->renderType = kRenderPicture | chosen->renderType;
    }

    preferences.setDefaultSettingsForProduct (*copy);
}

static void offerWhatWasTakenFirst (KvBatchItemDS& item)
{
    auto* still = dynamic_cast<StillOutputValues*> (item.outputSettings.get());

    // Without a document bit the item stays as the defaults made it.
    if (still != nullptr && (still->renderType & (kCopyDocument | kCopyVectors)) != 0)
    {
        still->renderType &= ~kRenderPicture;
        renderWhatThereIs (*item.productData, *item.outputSettings);
    }
}

// What the user chose, as a QuickExportComp::Result
static int run (KvBatchItemDS& item, bool addsToBatch)
{
    int result = QuickExportComp::cancelled;

    {
        FakeWindow window ("Korvane 3 - Quick Export", true);
        auto& content = window.setContentComponent (std::make_unique<QuickExportComp> (item, addsToBatch));
        // Called by the dialog while it is still open; the result tells it whether it may close.
        content.copyOriginal = [&item] { return exportNow (item); };
        window.setBounds (Utilities::getXY (QuickExportComp::width, QuickExportComp::height));
        const MenuBarLock lock;
        result = window.runModalLoop();

        // The window owns the content, so its answers must be read before this block ends.
        if (result != QuickExportComp::cancelled && content.isDefault())
            storeAsDefault (item, content.isDefaultWanted());
    }

    // Comes after the block, when the window and the menu bar lock are gone. A copied original
    // needs nothing here, as copyOriginal has already exported it.
    if (result == QuickExportComp::exportsPicture)
        exportNow (item);

    return result;
}

void QuickExport::show (const KvBatchItemDS& listed)
{
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (listed.productData->productType);
    const auto item = facade->forBatchList (listed.createCopy());

    // The facade can decline the item; then no dialog opens.
    if (item == nullptr)
        return;

    KvBatchComponent::applyDefaultSettingsToBatchItem (*item);
    // Reads the type of rendering that the defaults have just set, so the order matters.
    offerWhatWasTakenFirst (*item);

    if (run (*item, true) == QuickExportComp::kept)
    {
        panel().addBatchItemFromWizard (*item);

        if (! KvStateManager::getInstance()->isBatchShown())
            KvEventHandler::getInstance()->handleEvent (Event::showBatchPane);
    }
}

void QuickExport::edit (KvBatchItemDS& item)
{
    auto copy = item.createCopy();

    // Any other result takes the settings over, so exporting from the dialog changes the listed
    // item as well.
    if (run (*copy, false) == QuickExportComp::cancelled)
        return;

    // Called while the item still has its former settings; after the moves below they are gone.
    keepSettingsOf ({ &item });
    item.itemSettings = std::move (copy->itemSettings);
    item.outputSettings = std::move (copy->outputSettings);
    item.edited = item.imageChanged = true;
    KvStateManager::getInstance()->setBatchAltered (true);
    panel().updateThumbnails();
}
