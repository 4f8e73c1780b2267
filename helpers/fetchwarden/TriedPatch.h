// The patch that was installed last, or refused because the installation is newer. One that leaves no record of itself, or was made for an
// earlier version, would be offered again and again, and a patch keeps everything else waiting.
#pragma once

#include <toolkit/toolkit.h>

namespace TriedPatch
{
    void note();                                  // of those that wait to be installed
    bool isThat (const juce::String& digest);     // whether it would end in the same way, as nothing else was installed since
}
