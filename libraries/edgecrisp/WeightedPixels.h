// What every blur computes with: colours multiplied by alpha and the alpha multiplied by 255, 16 bits each, so that transparent
// pixels lend no colour to their neighbours. Pixels are taken 16 at a time.
#pragma once

#include <toolkit/Pixels.h>

struct WeightedPixels
{
    static constexpr long lanes = 16;
    using Line = uint16_t __attribute__ ((vector_size (2 * lanes)));        // one channel of 16 pixels
    using Sums = uint32_t __attribute__ ((vector_size (4 * lanes)));
    using Products = uint64_t __attribute__ ((vector_size (8 * lanes)));

    // With three channels all pixels are opaque, and what becomes of their alpha needs no arithmetic.
    template <int channels>
    [[gnu::always_inline]] static inline void read (const uint32_t* pixels, Line* to)
    {
        Sums words;
        std::memcpy (&words, pixels, sizeof (words));

        const auto alpha = channels == 4 ? words >> 24 : Sums {} + 255;
        for (int i = 0; i < 3; ++i)
            to[i] = __builtin_convertvector ((words >> 8 * i & 255) * alpha, Line);
        if constexpr (channels == 4)
            to[3] = __builtin_convertvector (alpha * 255, Line);
    }

    // alpha: (A + 127) / 255; colours: (255 C + A / 2) / A. Where nothing is left, the word 0 or, if wanted, the colour that was there.
    template <int channels, bool keepsColours = false>
    [[gnu::always_inline]] static inline void write (const Line* from, uint32_t* pixels)
    {
        using Reals = float __attribute__ ((vector_size (4 * lanes)));
        using Numbers = int32_t __attribute__ ((vector_size (4 * lanes)));
        Sums words {};

        if constexpr (channels == 3)
        {
            for (int i = 0; i < 3; ++i)
                words |= (__builtin_convertvector (from[i], Sums) + 127) / 255 << 8 * i;
            words |= 0xff000000;
        }
        else
        {
            const auto alpha = __builtin_convertvector (from[3], Numbers);
            const auto reciprocal = 1.0f / __builtin_convertvector (alpha - (Numbers) (alpha == 0), Reals);

            // The numbers are too large for an exact quotient in single precision, but it is at most one off.
            for (int i = 0; i < 3; ++i)
            {
                const auto n = __builtin_convertvector (from[i], Numbers) * 255 + (alpha >> 1);
                auto quotient = __builtin_convertvector (__builtin_convertvector (n, Reals) * reciprocal, Numbers);
                const auto rest = n - quotient * alpha;
                quotient += (Numbers) (rest < 0) - (Numbers) (rest >= alpha);
                words |= (Sums) quotient << 8 * i;
            }
            words |= (Sums) ((alpha + 127) / 255) << 24;
            words &= (Sums) (alpha != 0);

            if constexpr (keepsColours)
            {
                Sums former;
                std::memcpy (&former, pixels, sizeof (former));
                words |= former & 0xffffff & (Sums) (alpha == 0);
            }
        }
        std::memcpy (pixels, &words, sizeof (words));
    }
};
