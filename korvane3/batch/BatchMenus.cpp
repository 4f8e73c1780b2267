/*
 * Builds the two popup menus of the batch list and asks before it is emptied. Most entries pass an
 * event to KvEventHandler and are greyed while nothing handles it; the views, "Edit" and "Rename"
 * work on the panel itself. What can be chosen is decided from the state and the selection at the
 * moment the menu is built. The question also counts the records that the panel keeps without
 * showing them.
 */
#include <korvane3/batch/BatchMenus.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/CopiedAttributes.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/lists/ItemMenuPlace.h>

// Entries send events, and can be used while a feature carries them out.
static void addEvent (juce::PopupMenu& menu, const juce::String& caption, Event::Id event, bool isPossible = true)
{
    menu.addItem (caption, isPossible && KvEventHandler::isHandled (event), false,
                  [event] { KvEventHandler::getInstance()->handleEvent (event); });
}

void showBatchOptions (KvBatchComponent& panel, juce::Component& button)
{
    using Panel = KvBatchComponent;
    const auto& state = *KvStateManager::getInstance();
    const int view = state.currentBatchViewType;
    const bool hasItems = panel.getBatchListCount() > 0, canChange = view != Panel::disc;
    juce::PopupMenu menu;

    // The view is copied into the action, because the loop's own variables are gone by the time
    // the user chooses.
    for (auto& [caption, entry] : std::initializer_list<std::pair<const char*, Panel::View>> { { "Large Thumbnails", Panel::large },
            { "Small Thumbnails", Panel::small }, { "List", Panel::detail }, { "Discs", Panel::disc } })
        menu.addItem (caption, true, view == entry, [&panel, view = entry] { panel.showAs (view); });

    menu.addSeparator();
    addEvent (menu, "Load Batch List...", Event::loadBatchList, canChange);
    // Saving needs a changed list, saving under another name doesn't: an unchanged list can still
    // be written to a second file.
    addEvent (menu, "Save Batch List...", Event::saveBatchList, canChange && hasItems && state.isBatchAltered());
    addEvent (menu, "Save Batch List As...", Event::saveBatchListAs, canChange && hasItems);
    menu.addSeparator();
    addEvent (menu, "Output Location...", Event::chooseOutputLocation, hasItems && state.isBatchItemSelected());
    addEvent (menu, "Clear Batch", Event::clearBatch, canChange && hasItems);

    menu.showMenu (juce::PopupMenu::Options().withTargetComponent (button));
}

void showBatchItemMenu (KvBatchComponent& panel, KvBatchItemCell& pointedAt)
{
    // Renaming has a number instead of an action, since it has to wait until the menu is closed.
    // It isn't 0, which JUCE returns for a menu left without a choice.
    constexpr int rename = 1;
    const auto selected = panel.getSelectedBatchListItems (true);
    juce::PopupMenu menu;
    menu.addItem ("Edit", hasSettingsCard(), false, [&panel, cell = juce::Component::SafePointer (&pointedAt)]
    {
        if (cell != nullptr)    // else the first one of several would open
            panel.selectAlone (*cell);

        if (! isOnSettingsCard())    // which has just got it, and is left by this event
            KvEventHandler::getInstance()->handleEvent (Event::editBatchItem);
    });
    menu.addItem (rename, "Rename", selected.size() == 1);
    addEvent (menu, "Duplicate", Event::duplicateBatchItem);
    addEvent (menu, "Remove", Event::deleteBatchItems);
    menu.addSeparator();

    if (selected.size() == 1)
        addEvent (menu, "Copy Attributes", Event::copySettings);

    // One selected item that can't take the attributes is enough to leave the entry out.
    const auto allTake = [&] (auto canPaste)
    {
        return std::all_of (selected.begin(), selected.end(),
                            [&] (auto* item) { return (KvCopyPasteAttributes::getInstance().*canPaste) (*item); });
    };

    if (allTake (&KvCopyPasteAttributes::canPasteInto))
        addEvent (menu, "Paste Attributes", Event::pasteSettings);

    if (allTake (&KvCopyPasteAttributes::canPastePartsInto))
        addEvent (menu, "Paste Custom Attributes...", Event::pasteCustomAttributes);

    addEvent (menu, "Info...", Event::batchSongInfo, selected.size() == 1);
    addEvent (menu, "Output Location...", Event::chooseOutputLocation);
    menu.addSeparator();
    addEvent (menu, "Render", Event::renderSelected);

    // Goes the way of the F2 key, so keyPressed() checks the selection again, scrolls to the cell
    // and opens its name there.
    if (ItemMenuPlace::show (menu) == rename)
        ItemMenuPlace::whenClosed (panel, [] (auto& list) { list.keyPressed (juce::KeyPress (juce::KeyPress::F2Key)); });
}

// An unsaved list is the only place of those that it can't show.
bool confirmClearing (const KvBatchComponent& panel)
{
    auto& shouldAsk = KvUserPreferences::getInstance()->general().notifyOnClearBatchList;
    const auto unseen = panel.getLeftOutItems().items.size();

    // Items that can't be shown bring up the question even if the user has switched it off.
    if (! shouldAsk && unseen == 0)
        return true;

    juce::String question = "Are you sure you want to clear the Batch List?";

    if (unseen > 0)
        question << "\n\nThis also removes what the list has, but can't show now: " << juce::String (unseen)
                 << (unseen == 1 ? " item." : " items.");

    bool isTicked = false;
    const int answer = Utilities::showErrorMessageDialog (TzDialogConfirmation, question, Utilities::kButtonsOKCancelDontShow, &isTicked);
    // The tick counts with Cancel, too. A question that came up just for unseen items can't switch
    // the preference on again.
    shouldAsk = shouldAsk && ! isTicked;
    return answer == 1;
}
