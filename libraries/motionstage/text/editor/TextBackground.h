// What lies behind a text: a checkerboard, a colour, or a picture on a colour.
#pragma once

#include <rasterdeck/Enumerations.h>
#include <toolkit/toolkit.h>

enum BackGroundOptions : int { checkerBoardBackground = 1, colourBackground = 2, imageBackground = 3 };

struct TextBackground
{
    BackGroundOptions status = checkerBoardBackground;
    juce::Colour colour = juce::Colours::black;
    juce::Colour checkerColour1 { 180, 180, 180 }, checkerColour2 { 255, 255, 255 };

    juce::Image image;
    juce::String imagePath;
    juce::RectanglePlacement placement { juce::RectanglePlacement::xLeft };
    bool isTiled = false;

    bool operator== (const TextBackground&) const = default;
    juce::Colour contrasting (float amount) const   { return colour.contrasting (amount); }

    void paint (juce::Graphics&, juce::Rectangle<int> canvas, float zoom) const;

    // Behind text that is written to a file; `area` is the canvas as large as it is shown.
    void drawInto (juce::Image& target, juce::Rectangle<int> area, bool fillWithColour, int interpolation) const;
};
