// A message names some of many files or items, and says how many more there are. An endless one would hide the others.
#pragma once

#include <platform/desktop/ShownNames.h>

inline juce::String firstLines (const juce::StringArray& lines, int most)
{
    const int more = lines.size() - most;
    auto shown = lines;
    shown.removeRange (most, shown.size());

    constexpr int longest = 450;    // a link, and where it leads

    for (auto& line : shown)
        line = desktop::asShown (line, longest);

    return shown.joinIntoString ("\n") + (more > 0 ? "\nand " + juce::String (more) + " more" : juce::String());
}
