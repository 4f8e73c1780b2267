#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/frame/ItemsInView.h>

static bool canAddItems()
{
    if (isOnSettingsCard() || areDiscsShown())
        return false;

    auto* items = getItemsInView();
    const auto selected = items != nullptr ? items->getSelectedItemsData() : std::vector<KvBatchItemDS*>();
    const auto canBeAdded = ProductLine::of (KvDataModel::getInstance()->getCurrentViewedProduct()).browse.canBeAdded;
    return ! selected.empty() && (canBeAdded == nullptr || canBeAdded (*selected.front()->productData));
}

static void addItems()
{
    auto& events = *KvEventHandler::getInstance();
    events.handleEvent (Event::addToBatch);

    if (! KvStateManager::getInstance()->isBatchShown())
        events.handleEvent (Event::showBatchPane);
}

Commands batchCommands()
{
    const auto canClear = [] { return hasBatchItems() && KvStateManager::getInstance()->isBatchShown() && ! areDiscsShown(); };
    const auto canChange = [=] { return canClear() && KvStateManager::getInstance()->isBatchItemSelected(); };

    return
    {
        { 40, "Add Item(s) to Batch", juce::KeyPress ('a', juce::ModifierKeys::altModifier, 0), addItems, canAddItems },
        { 41, "Clear Batch",          {}, Event::clearBatch, canClear },
        { 42, "Remove Item(s)",       commandAnd (juce::KeyPress::deleteKey), Event::deleteBatchItems, canChange },
        { 43, "Duplicate Item",       commandAnd ('d', juce::ModifierKeys::shiftModifier), Event::duplicateBatchItem, canChange }
    };
}
