// Tells the roll-back program which volumes were installed since its backup, and whether the version in there can use them.
#pragma once

#include <toolkit/toolkit.h>

namespace Utilities
{
    juce::String GetBackUpVersion();    // empty: there is no backup of this installation

    // Only when that program has begun a log. Any thread, one at a time.
    void WriteToPBLogFile (const juce::File& keptDocument);
}
