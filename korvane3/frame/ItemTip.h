// What the tool tip of an item's thumbnail says first: its name, and the line and volume that it comes from.
#pragma once

#include <korvane3/data/records/KvProductData.h>

inline juce::String getNameAndOrigin (const KvProductData& item)
{
    constexpr int mostLetters = 1000;    // lists from elsewhere may have names of any length
    const auto name = item.getItemName();
    juce::StringArray lines { name.isNotEmpty() ? name : item.getItemID(), item.productDisplayName + "  " + item.volumeDisplayName };
    lines.trim();
    lines.removeEmptyStrings();
    return lines.joinIntoString ("\n").substring (0, mostLetters);
}
