/*
 * Opens a product line's wizard on a copy of the selected item. The event calls
 * showWizardDialog(), which gets the copy from initialiseWizardItem() and passes it to the wizard
 * that the line's facade supplies. The selected item itself is only read.
 */
#include <korvane3/remixer/wizard/OpenWizard.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/frame/ItemsInView.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/MessageDialog.h>

static const EventActions actions { { Event::showWizard, WzrdManager::showWizardDialog } };

// On the settings card the active batch item counts, elsewhere the first of the selected ones.
// Null if there is none.
static const KvBatchItemDS* getSelectedItem()
{
    if (isOnSettingsCard())
        return KvBatchComponent::getPanel()->getActiveBatchItem();

    auto* items = getItemsInView();
    const auto selected = items != nullptr ? items->getSelectedItemsData() : std::vector<KvBatchItemDS*>();
    return selected.empty() ? nullptr : selected.front();
}

std::unique_ptr<KvBatchItemDS> WzrdManager::initialiseWizardItem()
{
    const auto* selected = getSelectedItem();

    if (selected == nullptr)
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, juce::String ("Select at least one item in the ")
                                                                 + (isOnSettingsCard() ? "Batch List" : "Browser")
                                                                 + " and redo this operation.");
        return {};
    }

    // A search hit may still lack its details.
    if (selected->productData == nullptr || ! selected->productData->detailsLoaded)
        return {};

    // An unknown product type has no facade and so ends with null, as does a facade that gives no
    // item.
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (selected->productData->productType);
    auto item = facade != nullptr ? facade->forBatchList (selected->createCopy()) : nullptr;

    if (item != nullptr && item->itemSettings == nullptr)
        KvBatchComponent::applyDefaultSettingsToBatchItem (*item);

    // Both settings must exist, because panels dereference them without a test.
    return item != nullptr && item->itemSettings != nullptr && item->outputSettings != nullptr ? std::move (item) : nullptr;
}

void WzrdManager::showWizardDialog()
{
    if (areDiscsShown())    // what is set there could only be given up
        return (void) Utilities::showErrorMessageDialog (TzDialogNotification,
                                                         "The batch panel shows discs. Choose another view of it first.");

    takeWithoutPreview();    // the settings card shows its item anew afterwards
    const auto item = initialiseWizardItem();

    if (item == nullptr)
        return;

    // initialiseWizardItem() has already found this facade, so it isn't tested again. A line may
    // have no wizard; then nothing opens.
    if (const auto runWizard = KvFacadeFactory::getInstance()->getFacadeByType (item->productData->productType)->getWizard())
    {
        if (auto* player = getActivePlayer(); player != nullptr && player->isMoviePlaying())
            player->pausePlaying();

        // The wizard works on the item by reference and the copy dies with this function, so the
        // call must last as long as the dialog.
        runWizard (*item);

        // The wizard's player had the renderer.
        if (isOnSettingsCard())
            KvEventHandler::getInstance()->handleEvent (Event::editDefaultSettings);
    }
}
