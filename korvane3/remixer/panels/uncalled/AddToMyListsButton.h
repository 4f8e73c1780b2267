// Names the user's list that takes what is rendered, and looks like a combo box. What a click does is its owner's.
#pragma once

#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

class KvAddToMyListsButton : public juce::Button
{
public:
    explicit KvAddToMyListsButton (const juce::String& name) : juce::Button (name) {}

    void paintButton (juce::Graphics& g, bool isMouseOver, bool) override
    {
        const auto opacity = isEnabled() ? 1.0f : 0.5f;
        const SkinStrip strip { "combo_left.png"_skin, "combo_tile.png"_skin,
                                isMouseOver ? "combo_btn_over.png"_skin : "combo_btn_nor.png"_skin };
        strip.drawAcross (g, getLocalBounds().withHeight (strip.end.getHeight()), opacity);

        const auto& skin = SkinSelector::getSkinInstance();
        g.setFont (skin.getFont (12));
        g.setColour (skin.getBrowserNormalTextColour().withMultipliedAlpha (opacity));
        g.drawText (getButtonText(), getLocalBounds().withTrimmedLeft (5).withWidth (getWidth() - 25), juce::Justification::centredLeft);
    }
};
