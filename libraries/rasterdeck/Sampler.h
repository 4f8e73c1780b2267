// Reads a picture between its pixels: bilinear, colours weighted by alpha, transparent outside.
#pragma once

#include <toolkit/Pixels.h>

// Blends the four pixels around a place into one colour word. at() weighs each neighbour by
// nearness and alpha, and pixel() answers 0 beyond the edges, so the picture fades out there. The
// pixels are borrowed and must outlive the object.
class Sampler
{
public:
    Sampler (const uint32_t* p, long w, long h) : pixels (p), width (w), height (h) {}

    // Whole numbers are the pixels themselves.
    uint32_t at (double x, double y) const
    {
        const auto left = std::floor (x), top = std::floor (y);
        // Negated so that NaN fails too, and tested before the casts to long. From -1 on, the
        // right or lower neighbour still counts: at x = -0.5 column 0 has half the weight.
        if (! (left >= -1 && top >= -1 && left < (double) width && top < (double) height))
            return 0;

        const auto right = (float) (x - left), below = (float) (y - top);
        const auto column = (long) left, row = (long) top;
        const std::pair<uint32_t, float> corners[]
        {
            { pixel (column, row), (1 - right) * (1 - below) }, { pixel (column + 1, row), right * (1 - below) },
            { pixel (column, row + 1), (1 - right) * below }, { pixel (column + 1, row + 1), right * below }
        };

        float a = 0, r = 0, g = 0, b = 0;
        for (auto& [p, weight] : corners)
        {
            const auto share = weight * (float) pixel::alpha (p);
            a += share;
            r += share * (float) pixel::red (p);
            g += share * (float) pixel::green (p);
            b += share * (float) pixel::blue (p);
        }

        // Halfway between red and nothing, a is 127.5 and r * scale still 255, so edges don't
        // darken.
        const auto scale = a > 0 ? 1 / a : 0;
        const auto rounded = [] (float v) { return (int) (v + 0.5f); };
        return a < 0.5f ? 0 : pixel::word (rounded (a), rounded (r * scale), rounded (g * scale), rounded (b * scale));
    }

private:
    uint32_t pixel (long x, long y) const    { return x >= 0 && y >= 0 && x < width && y < height ? pixels[y * width + x] : 0; }

    const uint32_t* pixels;
    const long width, height;
};
