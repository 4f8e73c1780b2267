// Why nothing can be made in a folder whose drive isn't connected, and what the user can do.
#pragma once

#include <toolkit/toolkit.h>

namespace Utilities
{
    juce::String tellMissingDrive (const juce::File&);    // empty: the drive is there
    juce::String tellFolderAway (const juce::File&);      // of one that the program uses: see isOnMissingDrive
    juce::String tellResultsAway (const juce::File&);     // the same of one that the user renders to; empty: it is there
}
