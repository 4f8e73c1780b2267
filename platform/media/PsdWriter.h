// A transparent picture as a Photoshop document. It needs a layer: without one, programs take the alpha for a spare channel.
#pragma once

#include <platform/media/Media.h>

namespace media
{
    juce::MemoryBlock encodeTransparentPsd (const Pixels&, int dpi, const juce::MemoryBlock& iccProfile);

    // As the flattened picture of a transparent document holds a pixel. The alpha stays.
    juce::uint32 mixedWithWhite (juce::uint32 pixel);
}
