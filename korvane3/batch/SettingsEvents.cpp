// What is done with the settings of items in the batch list: shown, taken over by others, kept as defaults. An item can hold others,
// which are opened above it and closed again.
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/CopiedAttributes.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/OutputLocationDialog.h>
#include <korvane3/batch/PasteCustomAttributesDialog.h>
#include <korvane3/catalog/install/InstalledPreviews.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/records/PasteRules.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/dialogs/MessageDialog.h>

static KvBatchComponent& panel()    { return *KvBatchComponent::getPanel(); }

//---- Items that are open, the one of the batch list first

struct OpenedItem
{
    KvBatchItemDS* item;
    std::unique_ptr<KvBatchItemDS> before;
    juce::MemoryBlock shown {};    // its stored form when the card had loaded it. That of a copy has other ids
    unsigned changes = 0;          // of the list by then. What is only looked at may be stored with another zoom
};

static std::vector<OpenedItem>& openedItems()
{
    static std::vector<OpenedItem> items;
    return items;
}

static const ProgramStep closing { ProgramStep::releaseItems, [] { openedItems().clear(); } };

static std::set<int> changedItems;    // of the list, since the card was opened. The one in view joins them when it is left

static juce::MemoryBlock getStoredForm (const KvBatchItemDS& item)
{
    juce::MemoryOutputStream out;
    item.productData->writeProductDataToFile (out);

    if (item.itemSettings != nullptr)
        item.itemSettings->writeSettingsToFile (out, true, nullptr);

    if (item.outputSettings != nullptr)
        item.outputSettings->writeOutputSettingsToFile (out, true);

    return out.getMemoryBlock();
}

static void noteShown (OpenedItem& opened)
{
    opened.shown = getStoredForm (*opened.item);
    opened.changes = KvStateManager::getInstance()->getBatchChanges();
}

static void leaveOpenedItem()
{
    const auto inList = panel().getBatchListItems();

    if (! openedItems().empty())
        if (const auto& opened = openedItems().front(); std::count (inList.begin(), inList.end(), opened.item) > 0    // still
             && KvStateManager::getInstance()->getBatchChanges() != opened.changes && getStoredForm (*opened.item) != opened.shown)
        {
            noteChanged (*opened.item);
            opened.item->edited = opened.item->imageChanged = true;    // also by what was done to an item that it holds
        }

    openedItems().clear();
}

void noteChanged (const KvBatchItemDS& item)    { changedItems.insert (item.itemNumber); }

void beginEditing()
{
    openedItems().clear();
    changedItems.clear();
}

std::vector<KvBatchItemDS*> getOtherChangedItems()
{
    auto items = panel().getBatchListItems();
    std::erase_if (items, [] (auto* item) { return item == panel().editedItem || ! changedItems.contains (item->itemNumber); });
    return items;
}

void keepOpenedItems()
{
    changedItems.clear();

    for (auto& opened : openedItems())
    {
        opened.before = opened.item->createCopy();
        noteShown (opened);
    }

    if (auto* player = getActivePlayer())
        player->noteSaved();
}

static void showTopItem()
{
    auto* cards = KvGuiManager::getInstance()->cards.getComponent();
    auto* card = cards != nullptr ? cards->getShownCard() : nullptr;
    KvStateManager::getInstance()->childEdit = openedItems().size() > 1;

    if (card != nullptr && ! openedItems().empty())
        card->cardLoad (openedItems().back().item);
}

static void open (KvBatchItemDS* item)
{
    if (item == nullptr)
        return;

    openedItems().push_back ({ item, item->createCopy() });
    showTopItem();
    noteShown (openedItems().back());
}

static void close (bool keepChanges)
{
    auto& opened = openedItems();

    if (opened.empty())
        return;

    // The player has the old settings until another item is shown.
    KvBatchItemDS replaced;
    auto* item = opened.back().item;

    if (! keepChanges)
    {
        const auto copy = opened.back().before->createCopy();
        replaced.productData = std::exchange (item->productData, std::move (copy->productData));
        replaced.itemSettings = std::exchange (item->itemSettings, std::move (copy->itemSettings));
        replaced.outputSettings = std::exchange (item->outputSettings, std::move (copy->outputSettings));

        item->edited = opened.back().before->edited;

        if (item->itemSettings != nullptr)
            item->itemSettings->setPreviewPath (*item->productData);
    }

    if (opened.size() > 1)
        opened.pop_back();

    showTopItem();
}

static void showFromTheTop()
{
    if (! isOnSettingsCard())
        return;

    if (panel().editedItem == nullptr)
    {
        if (panel().getActiveBatchItem() == nullptr)
            panel().selectFirstItemInList();

        panel().editedItem = panel().getActiveBatchItem();
    }

    if (panel().editedItem != nullptr)
        Utilities::findPreviewsAgain ({ panel().editedItem });    // they may have been installed, or gone, since it was opened

    leaveOpenedItem();
    open (panel().editedItem);
}

//---- For several items

static void applyToAll()
{
    takeEditedSettings();

    if (const auto* item = panel().getItemInWork())
    {
        if (dynamic_cast<const PasteRules*> (item->itemSettings.get()) != nullptr)
            return (void) Utilities::showErrorMessageDialog (TzDialogNotification,
                                                             "Each text keeps settings of its own. Use \"Copy Attributes\" and "
                                                             "\"Paste Attributes\" in the batch list to give them to others.");

        panel().setValuesToAllItems (*item->createCopy());
        KvStateManager::getInstance()->setBatchAltered (true);

        if (KvUserPreferences::getInstance()->general().applySettingsOnBatchIcon)
            panel().updateThumbnails();

        showFromTheTop();
    }
}

static void storeAsDefaults()
{
    takeEditedSettings();
    panel().setDefaultClicked();
}

static void applyLocationToAll()
{
    takeEditedSettings();

    if (const auto* item = panel().getItemInWork(); item != nullptr && item->outputSettings != nullptr)
    {
        panel().setOutputLocationToAllItems (getOutputLocation (*item->outputSettings));
        KvStateManager::getInstance()->setBatchAltered (true);
    }
}

template <typename Content, typename... Arguments>
static void runDialog (const char* title, Arguments&... arguments)
{
    takeEditedSettings();    // the card shows its item anew afterwards
    FakeWindow dialog (title, false);
    dialog.setContentComponent (std::make_unique<Content> (arguments...));
    dialog.setBounds (Utilities::getXY (Content::width, Content::height));
    const MenuBarLock lock;
    dialog.runModalLoop();
}

static void chooseLocation()
{
    if (panel().getActiveBatchItem() != nullptr)
        runDialog<KvChooseLocationContentComp> ("Korvane 3 - Choose Location", panel());
}

static const EventActions actions
{
    { Event::editDefaultSettings,      showFromTheTop },
    { Event::applySettingsToAll,       applyToAll },
    { Event::storeDefaultSettings,     storeAsDefaults },
    { Event::applyOutputLocationToAll, applyLocationToAll },
    { Event::chooseOutputLocation,     chooseLocation },
    { Event::copySettings,             [] { KvCopyPasteAttributes::getInstance().copySettings(); } },
    { Event::pasteSettings,            [] { KvCopyPasteAttributes::getInstance().pasteSettings(); } },
    { Event::pasteCustomAttributes,    [] { runDialog<KvPasteCustomContentComponent> ("Paste Custom Attributes"); } },
    { Event::editChildItem,            [] (EventData item) { open (item.as<KvBatchItemDS>()); } },
    { Event::keepChildItem,            [] { close (true); } },
    { Event::discardChildItem,         [] { close (false); } }
};
