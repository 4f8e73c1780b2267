// The colour that the screen shows at a place in the toolkit's coordinates; none outside of the screen.
#pragma once

#include <platform/desktop/System.h>

inline std::optional<juce::Colour> ReadDesktopPixels (juce::Point<int> place)
{
    return desktop::screenPixel (juce::Desktop::getInstance().getDisplays().logicalToPhysical (place));
}
