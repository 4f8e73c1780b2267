// The engraved line between groups of controls on the remix preview's tool bars.
#pragma once

#include <widgetry/skin/SkinSelector.h>

inline void drawSeparator (juce::Graphics& g, const juce::Component& bar, int x)
{
    const auto& skin = SkinSelector::getSkinInstance();
    const auto bottom = (float) bar.getHeight() - 4;
    g.setColour (skin.getVideoPlayerInBorderColour());
    g.drawVerticalLine (x, 4, bottom);
    g.setColour (skin.getPrefTabComOuterLineColour());
    g.drawVerticalLine (x + 1, 4, bottom);
}
