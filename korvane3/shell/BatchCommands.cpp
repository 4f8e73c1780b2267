#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/frame/ShownItems.h>

static bool canAddItems()
{
    const auto& model = *KvDataModel::getInstance();
    const auto product = model.getCurrentViewedProduct();

    if (isOnSettingsCard() || areDiscsShown() || product == kPlugIns || product == kTzTraining)
        return false;

    // Fonts, textures and patterns that lie beside the volumes of type
    for (auto* volume : { "Open Type Fonts", "Textures", "Patterns" })
        if (model.getActiveVolume().equalsIgnoreCase (volume))
            return false;

    auto* items = getItemsInView();
    return items != nullptr && items->getNumSelectedItems() > 0;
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
