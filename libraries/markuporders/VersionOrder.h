// Versions as discs, packages and update lists name them, "3.89 Build 172_a", from the oldest to the newest.
#pragma once

#include <toolkit/toolkit.h>

struct VersionOrder
{
    // Any piece may be missing. The first one is a decimal number: 3.10 comes before 3.9.
    explicit VersionOrder (const juce::String& text)
    {
        const auto rest = text.fromFirstOccurrenceOf ("Build", false, true);
        number = text.trim().getFloatValue();
        build = rest.getIntValue();
        letter = rest.fromFirstOccurrenceOf ("_", false, false).trim().toLowerCase().getLastCharacter();
    }

    auto operator<=> (const VersionOrder&) const = default;

    float number;
    int build;
    juce::juce_wchar letter;
};
