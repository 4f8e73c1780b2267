// The left panel of the settings card: the settings of the item that is edited, and a menu that makes them the defaults of the item's
// product or gives them to the whole batch list.
#pragma once

#include <korvane3/browser/PanelTitle.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/remixer/FoldingPanels.h>

class KvSettingsTabComponent;

class KvSettingsView : public juce::Component
{
public:
    KvSettingsView();

    void setBatchSettings (KvBatchItemDS*);        // null: none is edited
    KvBatchItemDS* getBatchSettings() const;
    void storeSettings();

    using PageLeft = KvStateManager::PageLeft;
    bool leaveOpenPage (PageLeft = PageLeft::byCancel);    // false: there is none
    std::unique_ptr<KvBatchItemDS> copyWithoutTrial();     // null: nothing is tried

    static juce::String getDefaultsName (const KvBatchItemDS&);    // whose defaults its settings can become, as the menu says

    // A panel that gets another height asks for its place anew.
    static void layOutAround (const juce::Component& panel);

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void showMenu (juce::Component& button);

    KvBrowserHeader header { kSettingsPanel, [this] (juce::Component& button) { showMenu (button); } };
    // The arrow keys aren't left to the canvas, which would move the picture: who has just set a value here doesn't look at that.
    struct ScrolledPanels : juce::Viewport
    {
        bool keyPressed (const juce::KeyPress& key) override
        {
            const int arrows[] { juce::KeyPress::upKey, juce::KeyPress::downKey, juce::KeyPress::leftKey, juce::KeyPress::rightKey };
            return Viewport::keyPressed (key) || (! key.getModifiers().isCommandDown() && std::ranges::count (arrows, key.getKeyCode()) > 0);
        }
    };

    ScrolledPanels viewport;       // its scroll bar keeps its place, so that folding a section up moves nothing sideways
    KvSettingsHolderComponent holder;

    // In place of the column, for a line that has tabs. They are its facade's.
    KvSettingsTabComponent* getTabs() const;
    SafePointer<juce::Component> tabs, logo;
};
