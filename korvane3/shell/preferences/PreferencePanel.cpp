#include <korvane3/shell/preferences/PreferencePanel.h>
#include <widgetry/skin/SkinSelector.h>

CheckButton& PreferencePanel::addSwitch (const juce::String& caption, bool& setting, int y)
{
    auto& box = *switches.emplace_back (Switch { std::make_unique<CheckButton> (caption), setting }).box;
    box.setToggleState (setting, juce::dontSendNotification);
    box.setBounds (indent, y, 480, 22);
    addAndMakeVisible (box);
    return box;
}

void PreferencePanel::updateSwitches()
{
    for (auto& each : switches)
        each.setting = each.box->getToggleState();
}

void PreferencePanel::setAllSwitches (bool on)
{
    for (auto& each : switches)
        each.box->setToggleState (on, juce::dontSendNotification);
}

void PreferencePanel::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const auto font = skin.getFont (13);
    g.setFont (font);

    for (const auto& group : groups)
    {
        const juce::Rectangle<int> frame (margin, group.y, getWidth() - 2 * margin - 1, group.height);
        g.setColour (skin.getPrefTabComInnerLineColour());
        g.drawRect (frame.translated (1, 1));
        g.setColour (skin.getPrefTabComOuterLineColour());
        g.drawRect (frame);

        const juce::Rectangle<int> caption (frame.getX() + 16, group.y - 8, font.getStringWidth (group.caption) + 10, 17);
        g.setColour (skin.getPrefGenSelectAreaColour());
        g.fillRect (caption.withY (group.y).withHeight (2));
        g.setColour (skin.getDialogboxTextColour());
        g.drawText (group.caption, caption, juce::Justification::centred, false);
    }
}
