/*
 * Draws a button as a combo box: a strip of three skin pictures, chosen by the button's height and
 * state, with the current text on it. The same text serves as the tooltip.
 */
#include <kit/presets/LoadPresetsButton.h>
#include <widgetry/ProgramState.h>
#include <widgetry/skin/SkinSelector.h>

LoadPresetsButton::LoadPresetsButton (const juce::String& name, const juce::String& caption) : Button (name), currentText (caption)
{
    setMouseClickGrabsKeyboardFocus (false);
}

void LoadPresetsButton::setCurrentText (const juce::String& text)
{
    if (text != currentText)
    {
        currentText = text;
        repaint();
    }
}

// The setting is asked at each call, so a change takes effect at once; an empty text shows no
// tooltip.
juce::String LoadPresetsButton::getTooltip()    { return ProgramState::get().showTooltips ? currentText : juce::String(); }

void LoadPresetsButton::paintButton (juce::Graphics& g, bool isOver, bool isDown)
{
    const bool isLit = isEnabled() && (isOver || isDown || hasKeyboardFocus (false));
    const auto opacity = isEnabled() ? 1.0f : 0.4f;

    // Dialogs have a larger one.
    const SkinStrip strip = getHeight() < 22
        ? SkinStrip { "loadPreset_left.png"_skin, "loadPreset_tile.png"_skin,
                      isLit ? "loadPreset_btn_over.png"_skin : "loadPreset_btn_nor.png"_skin }
        : SkinStrip { "skinDialog_combo_left.png"_skin, "skinDialog_combo_tile.png"_skin,
                      isLit ? "skinDialog_combo_btn_over.png"_skin : "skinDialog_combo_btn_nor.png"_skin };
    // The strip keeps the height of its end picture and is centred, so a higher button has free
    // space above and below it.
    const auto area = getLocalBounds().withSizeKeepingCentre (getWidth(), strip.end.getHeight());
    strip.drawAcross (g, area, opacity);

    g.setColour (SkinSelector::getSkinInstance().getLabelTextColour().withMultipliedAlpha (opacity));
    // A strip 15 high gets a font of 12; from 17 on it stays at 13.
    g.setFont (SkinSelector::getSkinInstance().getFont (juce::jmin (13.0f, (float) area.getHeight() * 0.8f)));
    g.drawFittedText (currentText, area.withTrimmedLeft (6).withTrimmedRight (strip.end.getWidth()),
                      juce::Justification::centredLeft, 1, 0.8f);
}
