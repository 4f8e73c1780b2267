// The directions in which a blur works, as its effects offer them.
#pragma once

#include <motionstage/effects/Effect.h>

struct BlurDimensions
{
    static juce::StringArray names()    { return { "Horizontal and Vertical", "Horizontal", "Vertical" }; }

    // The radius in each direction; nothing when no direction is chosen.
    static std::optional<juce::Point<int>> radii (int choice, double radius)
    {
        const auto pixels = (int) radius;

        switch (choice)
        {
            case 1:     return juce::Point (pixels, pixels);
            case 2:     return juce::Point (pixels, 0);
            case 3:     return juce::Point (0, pixels);
            default:    return {};
        }
    }
};
