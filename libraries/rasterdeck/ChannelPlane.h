// One channel of a picture by itself: masks, shadows and single channels that are blurred.
#pragma once

#include <rasterdeck/BoxFilter.h>
#include <toolkit/Pixels.h>
#include <toolkit/WorkMemory.h>

namespace
{
    template <typename Formula>
    struct PlaneLoop
    {
        WIDEST_VECTORS static void read (uint16_t* values, const uint32_t* pixels, long count, Formula take)
        {
            // The result is cut to 16 bits, so take has to give 0 to 65535.
            for (long i = 0; i < count; ++i)
                values[i] = (uint16_t) take (pixels[i]);
        }

        WIDEST_VECTORS static void write (const uint16_t* values, uint32_t* pixels, long count, Formula put)
        {
            for (long i = 0; i < count; ++i)
                pixels[i] = put (pixels[i], (int) values[i]);
        }
    };
}

class ChannelPlane
{
public:
    // The memory is counted in 32-bit words and two values share one, rounded up: 9 values need 5
    // words.
    ChannelPlane (long w, long h) : width (w), height (h), memory (WorkMemory ((size_t) (w * h + 1) / 2)) {}

    // Rows follow each other without gaps, which lets readFrom and writeTo treat several rows as
    // one long run.
    uint16_t* row (long y) const    { return (uint16_t*) memory.data() + y * width; }

    // Each value becomes take (pixel).
    template <typename Take>
    void readFrom (const uint32_t* pixels, Take take)
    {
        inRows (width, height, [=, this] (long first, long end)
        {
            PlaneLoop<Take>::read (row (first), pixels + first * width, (end - first) * width, take);
        });
    }

    // The same moved by (dx, dy); 0 where nothing arrives.
    template <typename Take>
    void readMoved (const uint32_t* pixels, long dx, long dy, Take take)
    {
        // Columns from left up to, but not including, right receive pixels. For width 10, dx 3
        // gives 3 to 10 and dx -3 gives 0 to 7; a shift of 10 or more either way makes both ends
        // equal, and nothing is read.
        const auto left = std::clamp (dx, 0L, width), right = std::clamp (width + dx, left, width);

        inRows (width, height, [=, this] (long first, long end)
        {
            for (auto y = first; y < end; ++y)
            {
                const auto arrives = y - dy >= 0 && y - dy < height;
                // For a row that has no source, both ends are width, so the first fill clears it
                // whole and the other two steps do nothing.
                const auto from = arrives ? left : width, to = arrives ? right : width;
                std::fill (row (y), row (y) + from, (uint16_t) 0);
                PlaneLoop<Take>::read (row (y) + from, pixels + (y - dy) * width + from - dx, to - from, take);
                std::fill (row (y) + to, row (y) + width, (uint16_t) 0);
            }
        });
    }

    // Each pixel becomes put (pixel, value).
    template <typename Put>
    void writeTo (uint32_t* pixels, Put put) const
    {
        inRows (width, height, [=, this] (long first, long end)
        {
            PlaneLoop<Put>::write (row (first), pixels + first * width, (end - first) * width, put);
        });
    }

    void blur (const BoxFilter& filter, long horizontalRadius, long verticalRadius)
    {
        filter.blur (row (0), width, height, horizontalRadius, verticalRadius);
    }

private:
    const long width, height;
    FrameMemory memory;
};
