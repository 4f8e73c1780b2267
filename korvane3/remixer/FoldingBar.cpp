/*
 * Draws a toggle button as the heading bar of a section, with one arrow for open and another for
 * folded. The toggle state is the only record of this here; the folding itself is left to whoever
 * owns the bar.
 */
#include <korvane3/remixer/FoldingBar.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

KvRemixerSettingsButton::KvRemixerSettingsButton (const juce::String& name) : juce::Button (name)
{
    setClickingTogglesState (true);
    setToggleState (true, juce::dontSendNotification);
}

void KvRemixerSettingsButton::paintButton (juce::Graphics& g, bool isMouseOver, bool)
{
    auto& skin = SkinSelector::getSkinInstance();
    const bool isOpen = getToggleState(), isBright = isOpen || isMouseOver;
    SkinStrip { "settings_Layer_head_left.png"_skin, "settings_Layer_head_tile.png"_skin, "settings_Layer_head_right.png"_skin }
        .drawAcross (g, getLocalBounds());

    const juce::Image arrow = isOpen ? "arrow_down.png"_skin : "arrow_normal.png"_skin;
    // Centred on x = 14 whatever its width: an arrow 10 wide starts at 9. The text begins at 26.
    g.drawImageAt (arrow, 14 - arrow.getWidth() / 2, (getHeight() - arrow.getHeight()) / 2);

    const auto text = getLocalBounds().withTrimmedLeft (26).withTrimmedRight (12);
    g.setFont (skin.getFont (17));
    g.setColour (isBright ? skin.getSettingsHeadingSelectedTextBgColour() : skin.getSettingsHeadingNormalTextBgColour());
    // The shadow, one pixel to the right and down, has to be drawn before the text that covers it.
    g.drawText (getName(), text.translated (1, 1), juce::Justification::centredLeft);
    g.setColour (isBright ? skin.getSettingsHeadingSelectedTextColour() : skin.getSettingsHeadingNormalTextColour());
    g.drawText (getName(), text, juce::Justification::centredLeft);

    drawFocusOutline (g, *this, getLocalBounds());
}
