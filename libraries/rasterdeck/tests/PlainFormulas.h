// What kernels are compared with, by tests and before benchmarks: the formulas as they are written down, however slow.
#pragma once

#include <rasterdeck/Canvas.h>
#include <toolkit/Pixels.h>

namespace test
{
    using Pixels = std::vector<uint32_t>;

    // Random colours; the alpha runs through 0, 255 and all between in runs of several pixels, as in layers.
    inline Pixels randomPixels (size_t count, int seed)
    {
        // The seed alone settles the picture, so a failing comparison comes back on the next run
        // with the same numbers.
        juce::Random random (seed);
        Pixels pixels (count);
        uint32_t alpha = 0;
        int left = 0;

        for (auto& pixel : pixels)
        {
            // left starts at 0, so the first pixel already picks a kind. A run is left + 1 pixels
            // long: up to 200 for opaque ones, up to 40 for the others.
            if (--left < 0)
            {
                const auto kind = random.nextInt (4);
                // 256 is no alpha but a mark: pixels of such a run each draw an alpha of their own
                // below.
                alpha = kind == 0 ? 0 : kind == 1 ? 255 : 256;
                left = random.nextInt (kind == 1 ? 200 : 40);
            }
            // Colour stays random even where alpha is 0, so kernels also meet transparent pixels
            // that still carry a colour.
            pixel = ((uint32_t) random.nextInt() & 0xffffff) | (alpha == 256 ? (uint32_t) random.nextInt (256) : alpha) << 24;
        }
        return pixels;
    }

    inline int largestDifference (const uint32_t* a, const uint32_t* b, long count)
    {
        int largest = 0;
        // Channels are compared one by one, so 0xff000000 and 0xfe000001 differ by 1. The casts to
        // int come before the subtraction, as an unsigned difference would wrap around.
        for (long i = 0; i < count; ++i)
            for (int shift = 0; shift < 32; shift += 8)
                largest = std::max (largest, std::abs ((int) (a[i] >> shift & 255) - (int) (b[i] >> shift & 255)));
        return largest;
    }

    //==============================================================================
    // One channel along one direction, as the blur is written down.
    using Values = std::vector<long>;

    inline Values boxPass (const Values& line, long q, bool repeat)
    {
        Values result (line.size());
        const auto last = (long) line.size() - 1;
        for (long i = 0; i <= last; ++i)
        {
            // Starting at q, half the divisor 2 * q + 1 rounded down, makes the division round to
            // the nearest; this holds for values that aren't negative. With q = 1 the end of { 0,
            // 0, 9 } becomes (1 + 0 + 9 + 0) / 3 = 3, or (1 + 0 + 9 + 9) / 3 = 6 when the edge
            // repeats.
            auto sum = q;
            for (auto j = i - q; j <= i + q; ++j)
                sum += j >= 0 && j <= last ? line[(size_t) j] : repeat ? line[(size_t) std::clamp (j, 0L, last)] : 0;
            result[(size_t) i] = sum / (2 * q + 1);
        }
        return result;
    }

    inline Values blurredLine (Values line, long q, int passes, bool repeat)
    {
        // Without repetition q zeros go on either side, so that what one pass spreads over the
        // edge can flow back in the next. The margin is q wide however many passes follow, and is
        // cut off at the end.
        const auto margin = repeat ? 0 : q;
        line.insert (line.begin(), (size_t) margin, 0);
        line.resize (line.size() + (size_t) margin);
        for (int i = 0; i < passes; ++i)
            line = boxPass (line, q, repeat);
        return { line.begin() + margin, line.end() - margin };
    }

    inline Pixels plainBlur (const Pixels& pixels, long width, long height, int passes, bool repeat, long rx, long ry)
    {
        std::array<Values, 4> planes;
        // Colours are weighted by alpha, and alpha by 255, which puts the four planes on one scale
        // up to 65025. 0x80ff0000 gives 128 * 255 = 32640 for both red and alpha, and dividing
        // them later returns 255.
        for (auto p : pixels)
            for (size_t c = 0; c < 4; ++c)
                planes[c].push_back ((long) ((p >> 24) * (c == 3 ? 255 : p >> 8 * c & 255)));

        // Rows first, then columns of the result: step leads to the next value in a line, lane to
        // the next line. The radius is held below the length, so a picture one pixel wide isn't
        // blurred across.
        for (auto& plane : planes)
            for (auto [radius, length, lines, step, lane] : { std::tuple (std::min (rx, width - 1), width, height, 1L, width),
                                                              { std::min (ry, height - 1), height, width, width, 1L } })
                for (long l = 0; l < lines && radius > 0; ++l)
                {
                    Values line;
                    for (long i = 0; i < length; ++i)
                        line.push_back (plane[(size_t) (l * lane + i * step)]);
                    line = blurredLine (line, radius, passes, repeat);
                    for (long i = 0; i < length; ++i)
                        plane[(size_t) (l * lane + i * step)] = line[(size_t) i];
                }

        Pixels result (pixels.size());
        // Pixels without any alpha keep the 0 they were created with, which also avoids dividing
        // by zero.
        for (size_t i = 0; i < pixels.size(); ++i)
            if (const auto a = planes[3][i]; a > 0)
            {
                result[i] = (uint32_t) (a + 127) / 255 << 24;
                for (size_t c = 0; c < 3; ++c)
                    result[i] |= (uint32_t) std::min (255L, (255 * planes[c][i] + a / 2) / a) << 8 * c;
            }
        return result;
    }

    //==============================================================================
    // FreeImage's own result for premultiplied colours in real numbers, taken apart again.
    inline Pixels rescaledByFreeImage (const Pixels& pixels, int width, int height, int newWidth, int newHeight, FREE_IMAGE_FILTER filter)
    {
        auto* bitmap = FreeImage_AllocateT (FIT_RGBAF, width, height);
        // FreeImage counts scanlines from the bottom, but rows are written and read back by the
        // same number, so the picture returns the right way up.
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
            {
                const auto p = pixels[(size_t) (y * width + x)];
                const auto a = (float) pixel::alpha (p);
                ((FIRGBAF*) FreeImage_GetScanLine (bitmap, y))[x] = { a * (float) pixel::red (p), a * (float) pixel::green (p),
                                                                      a * (float) pixel::blue (p), a };
            }
        auto* scaled = FreeImage_Rescale (bitmap, newWidth, newHeight, filter);

        Pixels result;
        for (int y = 0; y < newHeight; ++y)
            for (int x = 0; x < newWidth; ++x)
            {
                const auto& p = ((const FIRGBAF*) FreeImage_GetScanLine (scaled, y))[x];
                // Filters with negative weights can overshoot, hence the clamping. Dividing by
                // alpha undoes the weighting: red 200 at alpha 128 was stored as 25600, and 25600
                // / 128 is 200 again.
                const auto channel = [&] (float c) { return p.alpha > 0 ? (int) (std::clamp (c / p.alpha, 0.0f, 255.0f) + 0.5f) : 0; };
                const auto a = (int) (std::clamp (p.alpha, 0.0f, 255.0f) + 0.5f);
                // An alpha that rounds to 0 makes the whole pixel 0, whatever colour the division
                // gave.
                result.push_back (a == 0 ? 0 : pixel::word (a, channel (p.red), channel (p.green), channel (p.blue)));
            }
        FreeImage_Unload (scaled);
        FreeImage_Unload (bitmap);
        return result;
    }
}
