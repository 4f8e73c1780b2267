// The title strip of a panel of the main window, with the switch that hides and shows the panel, and perhaps a menu button.
#pragma once

#include <korvane3/frame/CardPanels.h>

class KvBrowserHeader : public juce::Component, juce::ComponentMovementWatcher
{
public:
    static constexpr int height = 24;

    // Without `menuClicked` there is no menu button.
    explicit KvBrowserHeader (PanelsType, std::function<void (juce::Component& button)> menuClicked = nullptr);

    PanelsType getPanelType() const;
    bool isPanelShown() const;
    void paint (juce::Graphics&) override;
    void resized() override;

private:
    // Any of the titles, a key or a menu shows and hides the panel: the switch follows when this title comes into view.
    void componentVisibilityChanged() override                { updateSwitch(); }
    void componentMovedOrResized (bool, bool) override        { updateSwitch(); }
    void componentPeerChanged() override                      {}
    using ComponentMovementWatcher::componentMovedOrResized;
    using ComponentMovementWatcher::componentVisibilityChanged;
    void updateSwitch();

    struct Panel;
    juce::String getTitle() const;

    const Panel& panel;
    KvImageToggleButton switchButton { "Show/Hide" }, menuButton { "Popup" };
};

void drawPanelTitle (juce::Graphics&, const juce::String&, juce::Rectangle<int>);
