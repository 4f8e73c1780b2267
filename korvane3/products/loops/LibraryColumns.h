// What the library's list says of a clip where that differs from the other lists.
#pragma once

#include <korvane3/data/records/KvVideoProductData.h>

inline std::optional<juce::String> getLibraryText (const KvVideoProductData& clip, const juce::String& column)
{
    const auto orDashes = [] (const juce::String& text) { return text.isNotEmpty() ? text : "---"; };

    if (column == "Content Type")         return clip.itemType;
    if (column == "Disc ID")              return orDashes (clip.getDiscIDInDisplayFormat());
    if (column == "Source Resolution")    return orDashes (clip.width == 0 && clip.height == 0 ? juce::String() : juce::String (clip.width)
                                                           + " X " + juce::String (clip.height));

    return {};
}
