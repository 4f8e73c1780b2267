// What is chosen in the browser, within the line in view: it decides which items are listed. The data model takes it only as a
// whole, so nothing of an earlier choice is left by accident.
#pragma once

#include <toolkit/toolkit.h>

struct BrowserChoice
{
    juce::String volume, version;                          // "Show All": every volume
    int volumeNumber = 0;
    int group = 0;                                         // a mask; 8: master-disc collection
    juce::String category, subCategory, subSubCategory;    // ids; empty: all
    juce::String folder;                                   // name or id; empty: none is open

    // The choice of that category in the same volume.
    BrowserChoice withCategory (const juce::String& id) const
    {
        return { .volume = volume, .version = version, .volumeNumber = volumeNumber, .group = group, .category = id };
    }

    // The choice of that folder in the same category.
    BrowserChoice withFolder (const juce::String& other) const
    {
        auto changed = *this;
        changed.folder = other;
        return changed;
    }
};
