// Patches that were installed, or refused because the installation is newer. One that leaves no record of itself, or was made for an earlier
// version, would be offered again and again, and a patch keeps everything else waiting.
#pragma once

#include <toolkit/toolkit.h>

namespace TriedPatches
{
    void note();                                  // of those that wait to be installed
    bool isAny (const juce::String& digest);      // which would end in the same way, as the installation's record is that of then

    // One that couldn't be fetched or installed may go better another time, when there is room for it, say. For a week all else comes first.
    void noteFailure (const juce::StringArray& digests);
    bool hasFailedLately (const juce::String& digest);
    juce::StringArray getWaiting();               // the digests of those that wait to be installed
}
