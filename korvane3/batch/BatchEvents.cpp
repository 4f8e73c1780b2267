// What menus, keys and buttons do with the batch list.
#include <korvane3/batch/BatchListFiles.h>
#include <korvane3/batch/BatchMenus.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/RescuedBatchList.h>
#include <korvane3/browser/ItemInfoDialog.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <kit/files/FirstLines.h>
#include <widgetry/OncePerPress.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/text/TypedText.h>

static KvStateManager& state()           { return *KvStateManager::getInstance(); }
static void send (Event::Id event)       { KvEventHandler::getInstance()->handleEvent (event); }

static void returnToBrowser()
{
    if (isOnSettingsCard())
        send (Event::showBrowser);
}

static void tellUnlessSwitchedOff (bool& shouldTell, const char* message)
{
    bool isTicked = false;

    if (shouldTell)
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, message, Utilities::kButtonsOKDontShow, &isTicked);
        shouldTell = ! isTicked;
    }
}

//---- The list

static void addSelection()
{
    if (auto* shown = getItemsInView())
        KvBatchComponent::getPanel()->AddItemsToBatchList (shown->getSelectedItemsData());
}

static bool confirm (const juce::String& question, bool& shouldAsk)
{
    bool isTicked = false;
    const int answer = Utilities::showErrorMessageDialog (TzDialogConfirmation, question, Utilities::kButtonsOKCancelDontShow, &isTicked);
    shouldAsk = ! isTicked;
    return answer == 1;
}

// Nothing brings back what was set for an item, nor many that were gathered. Its button lies beside that for copies, and keys that are
// meant for a text reach the list, too. Who doesn't want to be asked is asked only for the item in work, and for a whole list that no file
// has.
static bool mayRemove (const KvBatchComponent& panel, const std::vector<KvBatchItemDS*>& going)
{
    constexpr size_t soonFoundAgain = 5;
    auto& preferences = KvUserPreferences::getInstance()->general();
    auto& asksForMany = preferences.notifyOnClearBatchList;

    const bool areAll = (int) going.size() == panel.getBatchListCount();

    if (asksForMany && areAll)    // it is asked whether to clear the list
        return true;

    const auto several = "Remove these " + juce::String (going.size()) + " items from the batch list";
    const auto withWork = several + ", with all that you have set for them?";
    const bool isOne = going.size() == 1;

    if (isOnSettingsCard() && std::count (going.begin(), going.end(), panel.editedItem) > 0)
        return Utilities::showErrorMessageDialog (TzDialogConfirmation,
                                                  isOne ? "Remove the item that you are editing from the batch list?"
                                                        : withWork + " You are editing one of them.",
                                                  Utilities::kButtonsOKCancel) == 1;

    const bool isAnyEdited = std::any_of (going.begin(), going.end(), [] (auto* item) { return item->edited; });

    if (preferences.notifyOnRemoveEditedItem && isAnyEdited)
        return confirm (isOne ? "Remove this from the batch list, with all that you have set for it?" : withWork,
                        preferences.notifyOnRemoveEditedItem);

    const bool isAskedAnyway = ! panel.getLeftOutItems().items.empty();

    if (areAll && state().isBatchAltered() && (isAnyEdited || ! isOne) && ! isAskedAnyway)
        return Utilities::showErrorMessageDialog (TzDialogConfirmation,
                                                  "The batch list has changes that aren't saved. Clear it all the same?",
                                                  Utilities::kButtonsOKCancel) == 1;

    return ! asksForMany || going.size() <= soonFoundAgain || ! state().isBatchAltered() || confirm (several + "?", asksForMany);
}

static void deleteSelection()
{
    if (areDiscsShown() || ! finishSavingBatchList())    // a disc isn't the list's, and its items aren't seen
        return;

    auto& panel = *KvBatchComponent::getPanel();

    if (! mayRemove (panel, panel.getSelectedBatchListItems (true)))
        return;

    if (panel.getActiveBatchItem() == nullptr)
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, "Select at least one item in the Batch List and redo this operation.");
        return;
    }

    const int countBefore = panel.getBatchListCount();
    const bool hasItemToEdit = panel.deleteKeyPressed();

    if (panel.getBatchListCount() < countBefore)
        state().setBatchAltered (true);

    if (panel.getBatchListCount() == 0)
        KvDataModel::getInstance()->setBatchListName ({});    // what comes next is another list: it doesn't replace this one's file

    if (! hasItemToEdit)
        returnToBrowser();
}

// Who duplicates an item to try a variant goes on with the copy, unless he is editing.
static void duplicateSelection()
{
    auto& panel = *KvBatchComponent::getPanel();
    takeWithoutPreview();

    if (const auto selected = panel.getSelectedBatchListItems (true); ! selected.empty())
    {
        const int countBefore = panel.getBatchListCount();
        panel.addCopiesOf (selected);
        state().setBatchAltered (true);

        if (const auto items = panel.getBatchListItems(); ! isOnSettingsCard() && ! areDiscsShown())
            panel.selectOnly ({ items.begin() + countBefore, items.end() });
    }

    panel.scrollToLastItem();
}

// Who has switched off the question about a list that he gathers anew each day may have worked on this one.
static bool mayClear (const KvBatchComponent& panel)
{
    return (! state().isBatchAltered() || mayRemove (panel, panel.getBatchListItems())) && confirmClearing (panel);
}

static void clearList (EventData isConfirmed)
{
    auto& panel = *KvBatchComponent::getPanel();

    if (! finishSavingBatchList() || panel.getBatchListCount() == 0 || (! isConfirmed.valueOr (false) && ! mayClear (panel)))
        return;

    panel.removeAllBatchItems();
    state().setBatchAltered (true);
    KvDataModel::getInstance()->setBatchListName ({});
    returnToBrowser();
}

//---- Editing an item's settings

static void showChanges()
{
    if (KvUserPreferences::getInstance()->general().applySettingsOnBatchIcon)
        KvBatchComponent::getPanel()->updateThumbnails();
}

// An item that was opened out of another leads back to it.
static bool closeChild (Event::Id how)
{
    const bool isOpen = isOnSettingsCard() && state().childEdit;

    if (isOpen)
        send (how);

    return isOpen;
}

// Of a saved list in which all that was set has been taken back
static void leaveNothingToSave()
{
    state().setBatchAltered (false);
    forgetRescuedBatchList();
}

static void noteWhetherChanged()
{
    if (areItemsChanged())
        state().setBatchAltered (true);
    else if (state().isBatchAltered() && wasListSaved())
        leaveNothingToSave();
}

static void editSelection()
{
    auto& panel = *KvBatchComponent::getPanel();
    auto& preferences = KvUserPreferences::getInstance()->general();

    if (isOnSettingsCard())    // the button works as a switch
    {
        leaveSettingsPage (KvStateManager::PageLeft::byOk);
        takeEditedSettings();
        closeChild (Event::keepChildItem);    // or the answer to the last one would count for it, too
        noteEdited();
        noteWhetherChanged();
        returnToBrowser();
        return showChanges();
    }

    if (panel.getBatchListCount() == 0)
        return tellUnlessSwitchedOff (preferences.notifyOnEmptySettingsClick,
                                      "Add at least one item to the Batch List to configure the settings.");

    auto* item = panel.getActiveBatchItem();

    if (item == nullptr)
        return tellUnlessSwitchedOff (preferences.notifyOnUnselectSettingsClick,
                                      "Select at least one item in the Batch List to configure the settings.");

    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (item->productData->productType);

    if ((facade != nullptr && facade->editInOwnWindow (*item)) || ! hasSettingsCard())
        return;

    takeEditedSettings();
    beginEditing();

    if (auto* player = getActivePlayer())
        player->unloadMovie();

    panel.editedItem = item;
    send (Event::showRemixer);
}

static void releaseEditedItem()
{
    KvBatchComponent::getPanel()->editedItem = state().currentBatchItem = nullptr;

    if (state().unbindSettingsPanels != nullptr)
        state().unbindSettingsPanels();

    endEditing();
}

static void confirmEdit()
{
    leaveSettingsPage (KvStateManager::PageLeft::byOk);
    takeEditedSettings();

    if (closeChild (Event::keepChildItem))
        return;

    if (isOnSettingsCard())
    {
        noteEdited();
        noteWhetherChanged();
    }

    releaseEditedItem();
    KvDataModel::getInstance()->clearBatchItemsCopy();
    KvBatchComponent::getPanel()->isSavedWhileEditing = false;
    returnToBrowser();
    showChanges();
}

// Whoever cancels may only think of the item in view, and have worked for an hour on the one before: Return keeps that. Without an answer
// he goes on editing.
static std::optional<std::vector<KvBatchItemDS*>> askWhichToKeep()
{
    constexpr int mostShown = 5, yes = 0, no = 1;
    const auto others = getOtherChangedItems();
    juce::StringArray names;

    if (others.empty())
        return others;

    for (auto* item : others)
        names.add (getGivenName (*item).isNotEmpty() ? getGivenName (*item) : item->productData->getItemName());

    const auto question = "You have changed other items, too:\n\n" + firstLines (names, mostShown)
                        + "\n\nDo you want to keep these changes?";
    const int answer = Utilities::showErrorMessageDialog (TzDialogConfirmation, question, Utilities::kButtonsYesNoCancel);

    if (answer == yes)
        return others;

    if (answer == no)
        return std::vector<KvBatchItemDS*>();

    return {};
}

// An item that was saved while it was edited goes back to what was saved.
static void cancelEdit()
{
    finishSavingBatchList();

    if (closeChild (Event::discardChildItem))
        return;

    // Such a page has a "Cancel" of its own. Who takes this one for it would lose the whole text.
    if (leaveSettingsPage (KvStateManager::PageLeft::byCancel))
        return;

    TypedText::takeIn (*KvBatchComponent::getPanel());    // the name of another item
    const auto others = askWhichToKeep();

    if (! others)
        return;

    const bool isAsSaved = others->empty() && wasListSaved();
    putItemsBack ({ others->begin(), others->end() }, []
    {
        returnToBrowser();
        releaseEditedItem();
    });
    KvDataModel::getInstance()->clearBatchItemsCopy();
    KvBatchComponent::getPanel()->itemsChanged();
    renewRescuedBatchList();

    if (isAsSaved)
        leaveNothingToSave();

    if (! others->empty())
        state().setBatchAltered (true);

    showChanges();    // copies that were made meanwhile have what was cancelled
}

static const EventActions actions
{
    { Event::addToBatch,         addSelection },
    { Event::deleteBatchItems,   [] { oncePerPress (*KvBatchComponent::getPanel(), deleteSelection); } },
    { Event::duplicateBatchItem, duplicateSelection },
    { Event::clearBatch,         clearList },
    { Event::editBatchItem,      editSelection },
    { Event::batchSongInfo,      [] { KvInfoDialog::show (KvBatchComponent::getPanel()->getActiveBatchItem()); } },
    { Event::confirmBatchEdit,   confirmEdit },
    { Event::cancelBatchEdit,    cancelEdit }
};
