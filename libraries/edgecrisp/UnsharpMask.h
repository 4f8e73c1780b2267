#pragma once

#include <toolkit/toolkit.h>

namespace edgecrisp
{
    // Adds to each pixel its difference from the blurred picture. The threshold is 0..255, where 255 sharpens every pixel; the
    // strength is on a scale of 256. Alpha is sharpened like a colour, so that text of one colour gets no coloured rims.
    void UnsharpMask (const uint32_t* source, uint32_t* target, long width, long height, double radiusX, double radiusY, int threshold,
                      int strength);

    // Each output channel (alpha, red, green, blue) is a sum of the input channels, the weights on a scale of 256.
    // Nothing in the program calls this.
    void MixChannels (uint32_t* pixels, long width, long height, const int (&weights)[4][4]);

    // Softens the rows of interlaced pictures into each other. Nothing in the program calls this.
    void Deflicker (uint32_t* pixels, long width, long height);
}
