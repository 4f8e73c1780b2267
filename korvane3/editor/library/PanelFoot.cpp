/*
 * Lays a caption and a switch over each other on one bar, and passes the user's clicks on the
 * switch to onToggle.
 */
#include <korvane3/editor/library/PanelFoot.h>
#include <widgetry/skin/SkinSelector.h>

SettingsBottomComp::SettingsBottomComp()
{
    label.setFont (SkinSelector::getSkinInstance().getFont (12));
    addChildComponent (label);
    addAndMakeVisible (toggle);
    SetToggleState (true);
    toggle.onClick = [this] { juce::NullCheckedInvocation::invoke (onToggle); };
}

// Leaves the switch as it is, though both have the same bounds; the caller hides that with
// ShowToggleButton.
void SettingsBottomComp::ShowLabel (bool shown, const juce::String& text)
{
    label.setText (text, juce::dontSendNotification);
    label.setVisible (shown);
}

void SettingsBottomComp::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getRemixer_ToolbarBg());
    g.setColour (skin.getVideoPlayerInBorderColour());
    g.drawRect (getLocalBounds());
}

void SettingsBottomComp::resized()
{
    label.setBounds (10, 5, getWidth() - 20, 15);
    toggle.setBounds (label.getBounds());
}
