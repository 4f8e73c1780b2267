// The row of controls above the library browser. The line in view says which of them it has.
#pragma once

#include <korvane3/browser/library/LineInLibraryBrowser.h>
#include <widgetry/buttons/CheckButton.h>
#include <widgetry/buttons/MenuButton.h>
#include <widgetry/text/SkinCaption.h>

class K4ToolbarComponent : public juce::Component
{
public:
    static constexpr int height = 26;

    K4ToolbarComponent();
    void RefreshToolBar (K4BaseProductBrowserController*, K4FilterDataManager::Mode, bool hasFilters, bool hasThumbnails);

    bool GetFilterButtonState() const                  { return filterPanel.getToggleState(); }
    K4FilterDataManager::Mode GetMode() const          { return (K4FilterDataManager::Mode) mode.getSelectedId(); }
    bool GetMatteButtonState() const                   { return toggle.getToggleState(); }
    juce::String getSpeed() const                      { return speeds.getText(); }    // empty: the line has no speeds

    std::function<void()> onFilterPanelToggled, onModeChosen, onToggled, onSpeedChosen, onCustomize;

    FormCheckButton toggle;                            // some lines have it above their items, where it is lent to

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    KvImageToggleButton filterPanel { "Filter Panel" };
    MenuButton customize { "Customize Thumbnails", "Customize" };
    juce::ComboBox mode, speeds;
    const K4BaseProductBrowserController* lineOfToggle = nullptr;    // only compared
    SkinCaption speedCaption { "Set default speed:" };
};
