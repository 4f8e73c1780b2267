// A message names some of many files or items, and says how many more there are. A name that brings line breaks could add sentences of its
// own.
#pragma once

#include <toolkit/toolkit.h>

inline juce::String firstLines (const juce::StringArray& lines, int most)
{
    const int more = lines.size() - most;
    auto shown = lines;
    shown.removeRange (most, shown.size());

    for (auto& line : shown)
        line = line.replaceCharacters ("\r\n", "  ");

    return shown.joinIntoString ("\n") + (more > 0 ? "\nand " + juce::String (more) + " more" : juce::String());
}
