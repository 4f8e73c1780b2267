// The names under which the maker's web service knows songs and music categories.
#pragma once

#include <toolkit/toolkit.h>

namespace Utilities
{
    // The preview of a multitrack song, empty when the service doesn't know it. `itemName` is "volume: song". Waits for up to
    // six answers of the service, because catalog and web don't agree on every name and length.
    juce::String getLhmWebUrl (const juce::String& itemName, const juce::String& songLength);

    // One question to the service.
    juce::String getWebNameForStacks (const juce::String& volume, const juce::String& songName, const juce::String& songLength,
                                      bool splitWords);

    // Replaces the name or the length by what the web has, for the volumes that differ.
    void getCorrectedParameters (const juce::String& volume, juce::String& songName, juce::String& songLength);

    // Of a music-track category's folder, "08_Atmospheric" for instance; empty for an unknown one.
    juce::String getStrumvaultCategoryNameForWeb (const juce::String& categoryFolder, int volume);
}
