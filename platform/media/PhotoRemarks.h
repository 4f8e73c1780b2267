// A photograph tells more than it shows: where and when it was taken, by whom, and how it looked before it was cropped.
#pragma once

#include <toolkit/toolkit.h>

namespace media
{
    // The same picture alone, for whoever gets it from the user. Only a JPEG or PNG file is changed; its pixels, colours and the side that
    // is up stay.
    juce::MemoryBlock withoutRemarks (const juce::MemoryBlock& file);
}
