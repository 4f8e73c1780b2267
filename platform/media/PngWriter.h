// Compresses a picture as a PNG file on all cores: sequences of them are a usual output of renders.
#pragma once

#include <platform/media/Media.h>

namespace media
{
    // `depth`: 32 with alpha, 24 without. The profile may be empty.
    juce::MemoryBlock encodePng (const Pixels&, int depth, int dpi, const juce::MemoryBlock& iccProfile);
}
