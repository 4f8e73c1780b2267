// Draws bars and frames from the pieces of the skin, each at its own size and only as far as the next one.
#pragma once

#include <toolkit/toolkit.h>
#include <widgetry/skin/SkinImage.h>

// Repeats the tile over the area, from its top left corner. Nothing without a tile.
void drawTiled (juce::Graphics&, const juce::Image& tile, juce::Rectangle<int> area, float opacity = 1.0f);

// Three pieces in a row: both ends, and the tile between them.
struct SkinStrip
{
    SkinImage start, tile, end;

    // As wide as the area, at the top of it.
    void drawAcross (juce::Graphics&, juce::Rectangle<int> area, float opacity = 1.0f) const;
    // As high as the area, at its left edge.
    void drawDown (juce::Graphics&, juce::Rectangle<int> area, float opacity = 1.0f) const;
    // Across the area, with every piece as high as it.
    void drawStretched (juce::Graphics&, juce::Rectangle<int> area, float opacity = 1.0f) const;
};

// The dotted outline of what the keyboard has moved the focus to. Nothing for what has it because it was clicked.
void drawFocusOutline (juce::Graphics&, const juce::Component&, juce::Rectangle<int> area);
