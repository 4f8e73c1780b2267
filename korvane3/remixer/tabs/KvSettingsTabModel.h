// The tabs in which a line shows its settings. The main ones stand side by side; each of the others takes their place for a while,
// and may open yet another. Message thread.
#pragma once

#include <toolkit/toolkit.h>

class KvBatchItemDS;

class KvSettingsTabModel
{
public:
    virtual ~KvSettingsTabModel() = default;

    //---- What a line says of its tabs. The panels stay its own.

    virtual juce::String GetTabName (int tab) const = 0;
    virtual juce::String getTabTip (int) const                                   { return {}; }     // what is found there
    virtual int GetNumberOfComponentsForTab (int) const                          { return 1; }
    virtual juce::Component* GetComponentAtIndex (int tab, int index) = 0;       // null: its place stays empty
    virtual int GetComponentHeightAtIndex (int, int, int available) const        { return available; }
    virtual int GetTabDepth() const                                              { return 40; }
    virtual int getTabDefaultBandHeight (int) const                              { return 10; }     // above each panel

    virtual void populateAllTabsData() = 0;                                      // calls showMainTabs
    virtual void SetCurrentBatchItemSettings (KvBatchItemDS*) = 0;               // null: the editing ends
    virtual void storeSettings() {}                                              // what is being typed goes into the item
    virtual void RefereshTabComponent (int) {}                                   // it comes into view
    virtual void ResetBatchItemData() {}                                         // the active one closes, with the item as it is shown

    //---- Which are shown

    struct Selection
    {
        std::vector<int> tabs;
        int active = -1;
    };

    const Selection& getShown() const    { return shown; }
    bool showsMainTabs() const           { return rememberedSelections.empty(); }
    void setActiveTab (int tab)          { shown.active = tab; }

    void showAlone (int tab)             { rememberedSelections.push_back (std::exchange (shown, { { tab }, tab })); }

    void ReStoreLastSelectedItems()
    {
        if (showsMainTabs())
            return;

        shown = rememberedSelections.back();
        rememberedSelections.pop_back();
    }

protected:
    void showMainTabs (Selection main)
    {
        rememberedSelections.clear();
        shown = std::move (main);
    }

private:
    Selection shown;
    std::vector<Selection> rememberedSelections;
};
