#include <korvane3/browser/library/K4BrowserController.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/frame/ShownItems.h>

// Textures and patterns that lie beside the volumes of type, and what others have shared
static bool isBesideType (const juce::String& name)
{
    return juce::StringArray { "Textures", "Patterns", "Community Fonts" }.contains (name, true);
}

static bool areFontsOfTemplates (ProductTypes line)
{
    constexpr int fonts = 2;
    return isTemplateLine (line) && K4BrowserController::GetInstance()->GetCurrentTabIndex() == fonts;
}

static bool canAddItems()
{
    const auto& model = *KvDataModel::getInstance();
    const auto product = model.getCurrentViewedProduct();

    if (isOnSettingsCard() || areDiscsShown() || product == kPlugIns || product == kTzTraining || isBesideType (model.getActiveVolume()) || areFontsOfTemplates (product))
        return false;

    auto* items = getItemsInView();
    const auto selected = items != nullptr ? items->getSelectedItemsData() : std::vector<KvBatchItemDS*>();
    return ! selected.empty() && ! (product == kTzFonts && (isBesideType (model.getActiveFolderItem()) || isBesideType (selected.front()->productData->itemId)));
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
