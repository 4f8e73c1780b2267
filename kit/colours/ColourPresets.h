// The user's stored colours, which all colour choosers share.
#pragma once

#include <toolkit/toolkit.h>

struct ColourPreset
{
    juce::String name;
    juce::Colour colour;
};

namespace ColourPresets
{
    // Shows them below the component until one is chosen; the one of the current name is ticked.
    std::optional<ColourPreset> choose (juce::Component& below, const juce::String& currentName);

    // Asks for a name. None when the user gave none, or the preset couldn't be stored.
    std::optional<ColourPreset> save (juce::Colour);
}
