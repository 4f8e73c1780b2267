// A photograph tells more than it shows: where and when it was taken, by whom, and how it looked before it was cropped.
#pragma once

#include <toolkit/toolkit.h>

namespace media
{
    // The same picture alone, for whoever gets it from the user. Of a JPEG or PNG file the pixels, colours and the side that is up stay.
    // Photoshop documents and others that may hold more than they show become a PNG file, or nothing when they can't be read.
    juce::MemoryBlock withoutRemarks (const juce::MemoryBlock& file);
}
