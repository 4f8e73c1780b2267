// In which form sound is written: of what the settings card offers. Lists and settings from elsewhere can name anything, and with some numbers
// a few seconds of sound fill the drive, or more than the memory that is taken for them.
#pragma once

#include <toolkit/toolkit.h>

struct SoundForm
{
    int rate, bits, channels;

    // What can't be used becomes the usual.
    static SoundForm usable (juce::int64 rate, int bits, int channels)
    {
        const bool isOffered = bits == 8 || bits == 16 || bits == 24;
        return { rate >= 8000 && rate <= 96000 ? (int) rate : 48000, isOffered ? bits : 16, channels == 1 ? 1 : 2 };
    }
};
