// The title strip of a panel of the main window, with the switch that hides and shows the panel, and perhaps a menu button.
#pragma once

#include <korvane3/frame/CardPanels.h>

class KvBrowserHeader : public juce::Component
{
public:
    static constexpr int height = 24;

    // Without `menuClicked` there is no menu button.
    explicit KvBrowserHeader (PanelsType, std::function<void (juce::Component& button)> menuClicked = nullptr);

    PanelsType getPanelType() const;
    bool isPanelShown() const;
    void UpdateToggleState();    // after the panel was shown or hidden

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    struct Panel;
    juce::String getTitle() const;

    const Panel& panel;
    KvImageToggleButton switchButton { "Show/Hide" }, menuButton { "Popup" };
};

void drawPanelTitle (juce::Graphics&, const juce::String&, juce::Rectangle<int>);
