// Cameras store their rows as the sensor lay, and note how the picture has to be turned.
#pragma once

#include <platform/media/Still.h>

namespace media
{
    // Numbered 1 to 8, as in TIFF and EXIF. Any other is upright.
    struct Orientation
    {
        int number = 1;

        static Orientation ofPhotograph (const juce::MemoryBlock& jpegOrPng);
        static Orientation ofDisplayMatrix (const int32_t* nineNumbers);

        bool isUpright() const     { return number < 2 || number > 8; }
        bool swapsSides() const    { return number >= 5 && number <= 8; }
        bool turnsRows() const     { return number == 3 || number == 4; }      // the last one is shown first

        void apply (const Pixels& stored, const Pixels& shown) const;
        void apply (Still&) const;
    };
}
