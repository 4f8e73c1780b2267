// What each of the three colours becomes, whatever the others are.
#pragma once

#include <toolkit/Pixels.h>

class ColourTables
{
public:
    ColourTables (const unsigned char* red, const unsigned char* green, const unsigned char* blue);

    uint32_t mapped (uint32_t p) const
    {
        return (p & 0xff000000) | reds[(size_t) pixel::red (p)] | greens[(size_t) pixel::green (p)] | blues[(size_t) pixel::blue (p)];
    }

    // All pixels of a picture
    void map (uint32_t* pixels, long width, long height) const;

private:
    void mapInVectors (uint32_t* pixels, long count) const;

    // The entries stand where a pixel has the colour, so the three are put together without a shift.
    std::array<uint32_t, 256> reds, greens, blues;
    std::array<std::array<unsigned char, 256>, 3> bytes;    // blue first, as in a pixel
};
