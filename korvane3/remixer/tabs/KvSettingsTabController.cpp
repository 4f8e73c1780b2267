/*
 * Leads the settings of a line from one item, tab or page to the next. Choosing a tab, going back
 * or changing the item closes the active tab first, while its item is still the current one;
 * opening a page over the tabs only takes in what was typed. All of them then pass through
 * change(), which alters the model, remembers the main tab, tells the frame and refreshes what has
 * come into view.
 */
#include <korvane3/remixer/tabs/KvSettingsTabController.h>
#include <korvane3/data/records/KvBatchItemDS.h>

std::unique_ptr<KvBatchItemDS> KvSettingsTabController::copyWithoutTrial()    { return nullptr; }

// What was typed into the page goes into the item first.
void KvSettingsTabController::leavePage()
{
    juce::NullCheckedInvocation::invoke (onLeave);
    currentTabModel.ResetBatchItemData();
}

void KvSettingsTabController::change (const std::function<void()>& showOthers)
{
    showOthers();

    // Comes after showOthers(), which may have set another item. A page shown alone isn't
    // remembered, so an item opens on a main tab again.
    if (currentBatchItem != nullptr && currentTabModel.showsMainTabs())
        rememberedTabs[currentBatchItem] = currentTabModel.getShown().active;

    juce::NullCheckedInvocation::invoke (onTabsChanged);

    if (currentBatchItem != nullptr)
        currentTabModel.RefereshTabComponent (currentTabModel.getShown().active);
}

void KvSettingsTabController::SetCurrentBatchItem (KvBatchItemDS* item)
{
    while (! currentTabModel.showsMainTabs())    // each may work on what the one below shows
    {
        currentTabModel.ResetBatchItemData();
        currentTabModel.ReStoreLastSelectedItems();
    }

    currentTabModel.ResetBatchItemData();
    change ([&]
    {
        // Without an item the tab stays, so that nothing jumps while a list is rendered.
        const auto shownLast = rememberedTabs.find (item != nullptr ? item : currentBatchItem);
        // Only after the lookup above, which falls back on the item that was current until now.
        currentBatchItem = item;
        currentTabModel.populateAllTabsData();
        currentTabModel.SetCurrentBatchItemSettings (item);

        // Has to follow populateAllTabsData(), whose call of showMainTabs replaces the selection
        // and the active tab with it.
        if (shownLast != rememberedTabs.end())
            currentTabModel.setActiveTab (shownLast->second);
    });
}

void KvSettingsTabController::selectTab (int tab)
{
    // A click on the tab that is already open must not close and reopen it.
    if (const auto& shown = currentTabModel.getShown(); tab != shown.active && std::count (shown.tabs.begin(), shown.tabs.end(), tab) > 0)
    {
        leavePage();
        change ([&] { currentTabModel.setActiveTab (tab); });
    }
}

void KvSettingsTabController::ShowTabWithIndex (int tab)
{
    juce::NullCheckedInvocation::invoke (onLeave);
    change ([&] { currentTabModel.showAlone (tab); });
}

void KvSettingsTabController::goBack()
{
    leavePage();
    change ([&] { currentTabModel.ReStoreLastSelectedItems(); });
}

void KvSettingsTabController::storeSettings()
{
    // Pages can lie over one another, and each turn takes off one: with two of them open, the main
    // tabs are back after two.
    while (! currentTabModel.showsMainTabs())
        goBack();

    leavePage();
    currentTabModel.storeSettings();
}
