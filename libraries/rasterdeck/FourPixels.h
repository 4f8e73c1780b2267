// Four neighbouring pixels as 16 real numbers, for sums over a window of a picture. Vectors are handed over by reference: they can't
// be passed by value to functions for narrower processors.
#pragma once

#include <toolkit/toolkit.h>

struct FourPixels
{
    using Numbers = float __attribute__ ((vector_size (64)));       // blue, green, red, alpha of each

    // With colours on the scale of the alpha when they are weighted by it.
    template <bool weighted>
    [[gnu::always_inline]] static inline void read (const uint32_t* pixels, Numbers& to)
    {
        using Bytes = uint8_t __attribute__ ((vector_size (16)));
        Bytes bytes;
        std::memcpy (&bytes, pixels, sizeof (bytes));
        to = __builtin_convertvector (bytes, Numbers);
        if (weighted)
            to *= __builtin_shufflevector (to, Numbers {} + 1, 3, 3, 3, 16, 7, 7, 7, 16, 11, 11, 11, 16, 15, 15, 15, 16);
    }

    // One weight for all channels of a pixel.
    [[gnu::always_inline]] static inline void spread (const float* weights, Numbers& to)
    {
        using Four = float __attribute__ ((vector_size (16)));
        Four four;
        std::memcpy (&four, weights, sizeof (four));
        to = __builtin_shufflevector (four, four, 0, 0, 0, 0, 1, 1, 1, 1, 2, 2, 2, 2, 3, 3, 3, 3);
    }

    // The sum of the four.
    [[gnu::always_inline]] static inline void addUp (const Numbers& pixels, float* to)
    {
        const auto half = __builtin_shufflevector (pixels, pixels, 0, 1, 2, 3, 4, 5, 6, 7)
                        + __builtin_shufflevector (pixels, pixels, 8, 9, 10, 11, 12, 13, 14, 15);
        const auto sum = __builtin_shufflevector (half, half, 0, 1, 2, 3) + __builtin_shufflevector (half, half, 4, 5, 6, 7);
        std::memcpy (to, &sum, sizeof (sum));
    }
};
