// A row of a picture as the Animation codec stores it: pixels that stay as they were, one that repeats, and others as they are. Of all
// ways to write the row it finds the shortest.
#pragma once

#include <toolkit/toolkit.h>

namespace media
{
    class AnimationRow
    {
    public:
        AnimationRow (int width, bool alpha);

        // Writes a row of words 0xAARRGGBB and returns where it ends. `before` is the same row of the last picture; null in a key frame.
        uint8_t* write (const uint32_t* row, const uint32_t* before, uint8_t* to);

        static size_t mostBytes (int width)    { return (size_t) width * 5 + 16; }

        bool isSame (const uint32_t* row, const uint32_t* before) const;

    private:
        template <int bytes>
        void plan (const uint32_t* row, const uint32_t* before);

        template <int bytes>
        uint8_t* carryOut (const uint32_t* row, uint8_t* to) const;

        struct Step
        {
            int8_t code;            // 0 skips, a positive number of pixels follows, or one that is repeated so often
            uint8_t skipped;
        };

        const int width;
        const bool hasAlpha;
        std::vector<int> lengths;   // in bytes, of the rest of the row from each pixel on
        std::vector<Step> steps;    // with which the rest of the row begins
    };
}
