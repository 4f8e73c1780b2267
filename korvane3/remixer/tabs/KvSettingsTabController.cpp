#include <korvane3/remixer/tabs/KvSettingsTabController.h>

void KvSettingsTabController::change (const std::function<void()>& showOthers)
{
    showOthers();

    if (currentBatchItem != nullptr && currentTabModel.showsMainTabs())
        rememberedTabs[currentBatchItem] = currentTabModel.getShown().active;

    juce::NullCheckedInvocation::invoke (onTabsChanged);

    if (currentBatchItem != nullptr)
        currentTabModel.RefereshTabComponent (currentTabModel.getShown().active);
}

void KvSettingsTabController::SetCurrentBatchItem (KvBatchItemDS* item)
{
    while (! currentTabModel.showsMainTabs())    // each gives back what it tried on the one below
    {
        currentTabModel.ResetBatchItemData();
        currentTabModel.ReStoreLastSelectedItems();
    }

    currentTabModel.ResetBatchItemData();
    change ([&]
    {
        // Without an item the tab stays, so that nothing jumps while a list is rendered.
        const auto shownLast = rememberedTabs.find (item != nullptr ? item : currentBatchItem);
        currentBatchItem = item;
        currentTabModel.populateAllTabsData();
        currentTabModel.SetCurrentBatchItemSettings (item);

        if (shownLast != rememberedTabs.end())
            currentTabModel.setActiveTab (shownLast->second);
    });
}

void KvSettingsTabController::selectTab (int tab)
{
    if (const auto& shown = currentTabModel.getShown(); tab != shown.active && std::count (shown.tabs.begin(), shown.tabs.end(), tab) > 0)
    {
        currentTabModel.ResetBatchItemData();
        change ([&] { currentTabModel.setActiveTab (tab); });
    }
}

void KvSettingsTabController::ShowTabWithIndex (int tab)    { change ([&] { currentTabModel.showAlone (tab); }); }

void KvSettingsTabController::goBack()
{
    currentTabModel.ResetBatchItemData();
    change ([&] { currentTabModel.ReStoreLastSelectedItems(); });
}

void KvSettingsTabController::storeSettings()
{
    while (! currentTabModel.showsMainTabs())
        goBack();

    currentTabModel.ResetBatchItemData();
    currentTabModel.storeSettings();
}
