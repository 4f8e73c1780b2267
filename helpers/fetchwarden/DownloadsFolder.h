// The folder in which updates wait to be installed.
#pragma once

#include <toolkit/toolkit.h>

namespace DownloadsFolder
{
    juce::File make();      // a file in its place goes

    // The archives and scripts in and below a folder that the maker hasn't signed.
    juce::Array<juce::File> findNotAuthentic (const juce::File& folder);

    juce::Array<juce::File> sortedChildren (const juce::File& folder, int kind, const juce::String& pattern, bool searchBelow = false);
}
