// Patches that were installed, or refused because the installation is newer. One that leaves no record of itself, or was made for an earlier
// version, would be offered again and again, and a patch keeps everything else waiting.
#pragma once

#include <toolkit/toolkit.h>

namespace TriedPatches
{
    void note();                                  // of those that wait to be installed
    bool isAny (const juce::String& digest);      // which would end in the same way, as the installation's record is that of then
}
