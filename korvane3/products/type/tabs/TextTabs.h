// The tabs in which a text is edited, and their panels. Pages of widgets and rows open over them.
#pragma once

#include <korvane3/editor/LayerEditorPanel.h>
#include <korvane3/products/type/TextCanvasSizePanel.h>
#include <korvane3/products/type/TextOutputPanel.h>
#include <korvane3/products/type/tabs/BrowseFontTab.h>
#include <korvane3/products/type/tabs/EditLayoutTab.h>
#include <korvane3/remixer/tabs/KvSettingsTabModel.h>
#include <korvane3/remixer/tabs/SettingsPage.h>

class KvLettrifySettingsTabModel : public KvSettingsTabModel
{
public:
    // Every further tab is a page: it has the number of the message that asks for it.
    enum Tab { browse, editFont, editLayout, openLayout, numOwnTabs };

    KvLettrifySettingsTabModel();

    juce::String GetTabName (int) const override;
    juce::String getTabTip (int) const override;
    juce::Component* GetComponentAtIndex (int tab, int) override;
    int getTabDefaultBandHeight (int tab) const override;
    int GetTabDepth() const override                                { return isScalingCanvas() ? 0 : KvSettingsTabModel::GetTabDepth(); }
    // The page that scales the canvas has no tabs: its header says all.
    bool isScalingCanvas() const                                    { return getShown().active == SettingsMessage::scaleCanvas; }

    void populateAllTabsData() override                             { showMainTabs ({ { browse, editFont, editLayout }, editFont }); }
    void SetCurrentBatchItemSettings (KvBatchItemDS*) override;
    void storeSettings() override;
    void RefereshTabComponent (int tab) override;
    void ResetBatchItemData() override;

    SettingsPage& getPage (VIDEOSETTINGS_MSG request);              // which must be offered
    std::function<void (SettingsPage&)> onPageMade;
    std::function<void()> onReset;                                  // before the active tab closes
    std::function<void()> onShown;                                  // another tab is the active one

    LettrifyRemixerSettings canvas;
    LettrifyOutputSettings output;
    LYMvcComponent fontEditor;
    LYFontLayoutComponent layoutEditor { canvas, output };
    LYBrowseFontComponent fonts { LYBrowseFontComponent::fonts }, layouts { LYBrowseFontComponent::layouts };

private:
    std::map<int, std::unique_ptr<SettingsPage>> pages;
};
