// How two folders lie to each other on the drive, by whatever links or mounts their paths lead there. Whoever moves a folder asks this
// first: a folder that is copied onto itself and then deleted is gone. Neither needs to exist.
#pragma once

#include <toolkit/toolkit.h>

namespace Utilities
{
    bool isSameFolder (const juce::File&, const juce::File&);
    bool liesWithin (const juce::File& inner, const juce::File& outer);    // at any depth, and is not that one itself

    // What a link names, with its whole path, also when nothing is there.
    juce::File targetOf (const juce::File& link);

    // For a place that the user chose, before this folder moves: a link in there that leads to the place goes along.
    juce::File besidesLinksIn (const juce::File& folder, const juce::File& place);

    // It is there, but under another name. Some drives give each file a short one as well ("UPDATE~1"), or overlook letters that nobody sees.
    bool hasOtherName (const juce::File&);

    // The same, or one within the other.
    inline bool overlap (const juce::File& a, const juce::File& b)
    {
        return isSameFolder (a, b) || liesWithin (a, b) || liesWithin (b, a);
    }
}
