// A message names some of many files or items, and says how many more there are.
#pragma once

#include <toolkit/toolkit.h>

inline juce::String firstLines (const juce::StringArray& lines, int most)
{
    const int more = lines.size() - most;
    return lines.joinIntoString ("\n", 0, most) + (more > 0 ? "\nand " + juce::String (more) + " more" : juce::String());
}
