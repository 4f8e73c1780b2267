// How one image is drawn: the recipe of the table, made into a picture.
#pragma once

#include <makeskin/Easel.h>

class Recipe
{
public:
    explicit Recipe (const juce::String& text);

    // With as many pixels for each point as `scale` says.
    juce::Image draw (int width, int height, int scale, const Palette&, const Icons&, const Scenes&) const;
    const std::vector<Part>& parts() const    { return all; }

private:
    std::vector<juce::Rectangle<float>> places (juce::Rectangle<float> area) const;

    std::vector<Part> all;
};
