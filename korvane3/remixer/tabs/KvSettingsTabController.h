// Drives the settings of a line that shows them in tabs: it hears what their panels tell, and changes which tabs are shown.
#pragma once

#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/remixer/PanelMessages.h>
#include <korvane3/remixer/tabs/KvSettingsTabModel.h>

class KvSettingsTabController : public KvSettingsTarget
{
public:
    explicit KvSettingsTabController (KvSettingsTabModel& tabs) : currentTabModel (tabs) {}

    virtual void SetCurrentBatchItem (KvBatchItemDS*);     // null: the editing ends. It opens on the tab on which it was left

    void selectTab (int tab);                              // one of those that are shown
    void ShowTabWithIndex (int tab);                       // in place of them
    void goBack();

    using PageLeft = KvStateManager::PageLeft;
    virtual bool leaveOpenPage (PageLeft)    { return false; }    // false: there is none
    virtual std::unique_ptr<KvBatchItemDS> copyWithoutTrial();    // of the item; null: nothing is tried on it

    // Called before the item is used, which then holds all that is shown and typed.
    void storeSettings();

    KvSettingsTabModel& currentTabModel;
    KvBatchItemDS* currentBatchItem = nullptr;
    std::function<void()> onTabsChanged;                   // for the frame that shows them

    std::function<void()> onLeave;                         // likewise, before others take their place or the item is used

private:
    void leavePage();
    void change (const std::function<void()>&);

    std::map<const KvBatchItemDS*, int> rememberedTabs;    // the items are only compared
};
