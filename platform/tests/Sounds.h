/*
 * Converts a sound file by reading it whole in the wanted format and writing it out; the reader
 * opens first, so a bad source leaves no destination.
 */
#pragma once

#include <platform/media/Movie.h>

namespace test
{
    inline void convertSound (const juce::File& source, const juce::File& dest, bool aiff, int rate, int bits, int channels)
    {
        media::SoundReader reader (source);
        reader.setFormat (rate, bits, channels, true, false);
        media::SoundWriter writer (dest, aiff, rate, bits, channels);
        /* Rounded up to whole seconds after adding one: a sound of 1 s gets room for 2. */
        std::vector<char> samples ((size_t) (std::ceil (reader.seconds() + 1) * rate) * (size_t) (channels * bits / 8));
        writer.write (samples.data(), reader.read (samples.data(), (int) samples.size() / (channels * bits / 8)));
        writer.close();
    }
}
