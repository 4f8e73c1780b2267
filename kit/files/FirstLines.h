// A message names some of many files or items, and says how many more there are. A name that brings line breaks could add sentences of its
// own, and an endless one would hide the others.
#pragma once

#include <toolkit/toolkit.h>

inline juce::String firstLines (const juce::StringArray& lines, int most)
{
    const int more = lines.size() - most;
    auto shown = lines;
    shown.removeRange (most, shown.size());

    constexpr int longest = 300;

    for (auto& line : shown)
        line = (line.length() > longest ? "..." + line.getLastCharacters (longest) : line).replaceCharacters ("\r\n", "  ");

    return shown.joinIntoString ("\n") + (more > 0 ? "\nand " + juce::String (more) + " more" : juce::String());
}
