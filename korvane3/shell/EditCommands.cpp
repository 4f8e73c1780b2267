/*
 * Builds the Edit menu. Each command brings a condition as a function, so it is judged by the
 * state at the time of asking and not when the menu is built.
 */
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/preferences/KvUserPreferences.h>

// Each tutorial opens a page on the web. Nothing can be done with several.
static bool areTutorials (const SelectableItems* items)
{
    // The lists are compared, too, because the focus may be in another one, whose items can still
    // be selected while tutorials are in view.
    return KvDataModel::getInstance()->getCurrentViewedProduct() == kTzTraining && items == getItemsInView();
}

static SelectableItems* getItemsToSelect()
{
    // Null switches both selection commands off.
    auto* items = isOnSettingsCard() ? nullptr : getItemsWithFocus();
    return areTutorials (items) ? nullptr : items;
}

static bool canSelectAll()
{
    auto* items = getItemsToSelect();
    // An empty list gives 0 < 0, so there is nothing to select.
    return items != nullptr && items->getNumSelectedItems() < items->getNumOfItems();
}

static bool canSelectNone()
{
    auto* items = getItemsToSelect();
    return items != nullptr && items->getNumSelectedItems() > 0;
}

Commands editCommands()
{
    const auto canEdit = [] { return ! isOnSettingsCard() && hasBatchItems() && ! areDiscsShown(); };
    const auto hasHistory = [] { return ! isOnSettingsCard() && KvUserPreferences::getInstance()->getSearchHistory().size() > 1; };

    return
    {
        { 20, "Settings",             commandAnd ('e'), Event::editBatchItem, canEdit },
        { 21, "Select All",           commandAnd ('a'), Event::selectAll, canSelectAll },
        { 22, "Select None",          {}, Event::selectNone, canSelectNone },
        { 23, "Clear search history", {}, Event::clearSearchHistory, hasHistory }
    };
}
