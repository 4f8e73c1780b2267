// The tables of a QuickTime or MP4 file can claim millions of samples in a few bytes, and the library takes memory for each of them when it
// opens the file. So they are looked at before.
#pragma once

#include <toolkit/toolkit.h>

namespace media
{
    struct ClaimedSamples
    {
        bool areCredible = true;         // the file is long enough for them
        bool haveManyEdits = false;      // so many that to follow them would take minutes
        bool haveManyChapters = false;   // whose titles would fill the memory
    };

    // Of another kind of file nothing is claimed. The stream stands anywhere afterwards.
    ClaimedSamples countClaimedSamples (juce::InputStream&);
}
