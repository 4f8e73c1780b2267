// Paths as people type them. Only here "~" stands for the home folder; everywhere else it is a letter of a name.
#pragma once

#include <juce_core/juce_core.h>

// Half a path begins at `base`; without one it names no file.
inline juce::File typedFile (const juce::String& text, const juce::File& base = {})
{
    const auto typed = text.trim();

    if (juce::File::isAbsolutePath (typed) || typed == "~" || typed.startsWith ("~/"))
        return juce::File (typed);

    return base == juce::File() ? juce::File() : base.getChildFile (typed);
}
