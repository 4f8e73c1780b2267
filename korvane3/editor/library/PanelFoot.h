// The bar at the foot of a settings panel: a caption, or the switch by which a choice shows on the canvas at once.
#pragma once

#include <toolkit/toolkit.h>

class SettingsBottomComp : public juce::Component
{
public:
    static constexpr int usualHeight = 25;

    SettingsBottomComp();

    void ShowLabel (bool, const juce::String& text);
    void ShowToggleButton (bool shown)      { toggle.setVisible (shown); }
    bool GetToggleState() const             { return toggle.getToggleState(); }
    void SetToggleState (bool on)           { toggle.setToggleState (on, juce::dontSendNotification); }

    std::function<void()> onToggle;         // by the user

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    juce::Label label { "Label", "Label in Edit Window" };
    juce::ToggleButton toggle { "Preview in Edit Window" };
};
