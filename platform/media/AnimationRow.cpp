#include <platform/media/AnimationRow.h>

namespace media
{
    static constexpr int mostCopied = 127, mostRepeated = 128, mostSkipped = 254;

    AnimationRow::AnimationRow (int w, bool alpha) : width (w), hasAlpha (alpha), lengths ((size_t) w + 1), steps ((size_t) w) {}

    static uint32_t seen (uint32_t pixel, int bytes)    { return bytes == 4 ? pixel : pixel & 0xffffff; }

    bool AnimationRow::isSame (const uint32_t* row, const uint32_t* before) const
    {
        if (hasAlpha)
            return std::memcmp (row, before, (size_t) width * sizeof (uint32_t)) == 0;

        return std::equal (row, row + width, before, [] (uint32_t a, uint32_t b) { return seen (a ^ b, 3) == 0; });
    }

    uint8_t* AnimationRow::write (const uint32_t* row, const uint32_t* before, uint8_t* to)
    {
        hasAlpha ? plan<4> (row, before) : plan<3> (row, before);
        return hasAlpha ? carryOut<4> (row, to) : carryOut<3> (row, to);
    }

    // From the end to the start, so that the best way to write what follows is known. A repetition or a skip is taken wherever it is
    // possible; otherwise pixels are copied up to the place from which the whole becomes shortest. The best and the second-best
    // such place are enough to remember.
    template <int bytes>
    void AnimationRow::plan (const uint32_t* row, const uint32_t* before)
    {
        constexpr int never = std::numeric_limits<int>::max() / 2;
        struct Place { int length = never, index; } best { never, width }, second { never, width };
        int skipped = 0, repeated = 0;
        lengths[(size_t) width] = 0;

        for (int i = width - 1; i >= 0; --i)
        {
            // A row begins with a skip: it is free there, and anything else comes after an empty one.
            const int first = i == 0 ? 1 : 0;

            if (std::min (width, i + mostCopied) < best.index)
                best = std::exchange (second, { never, width });

            best.length += first;
            second.length += first;

            if (const int length = lengths[(size_t) i + 1] + 1 + bytes + first; length <= second.length)
            {
                if (length <= best.length)
                {
                    best = { length, i + 1 };
                    second.length = never;
                }
                else
                {
                    second = { length, i + 1 };
                }
            }

            const auto pixel = seen (row[i], bytes);
            skipped = before != nullptr && pixel == seen (before[i], bytes) ? std::min (skipped + 1, mostSkipped) : 0;
            repeated = i < width - 1 && pixel == seen (row[i + 1], bytes) ? std::min (repeated + 1, mostRepeated) : 1;

            const int withSkip = lengths[(size_t) (i + skipped)] + 2 - first;
            const int withRepeat = lengths[(size_t) (i + repeated)] + 1 + bytes + first;
            auto& step = steps[(size_t) i];
            auto& length = lengths[(size_t) i];

            if (repeated > 1 && (skipped == 0 || withRepeat < withSkip))
            {
                step = { (int8_t) -repeated, 0 };
                length = withRepeat;
            }
            else if (skipped > 0)
            {
                step = { 0, (uint8_t) skipped };
                length = withSkip;
            }
            else
            {
                step = { (int8_t) (best.index - i), 0 };
                length = best.length;
            }

            best.length += bytes;
            second.length += bytes;
        }
    }

    template <int bytes>
    uint8_t* AnimationRow::carryOut (const uint32_t* row, uint8_t* to) const
    {
        // A whole word: what is too much is overwritten by what follows.
        const auto put = [&to] (uint32_t pixel)
        {
            const auto word = __builtin_bswap32 (bytes == 4 ? pixel : pixel << 8);
            std::memcpy (to, &word, sizeof (word));
            to += bytes;
        };

        int i = steps[0].skipped;
        *to++ = (uint8_t) (i + 1);

        while (i < width)
        {
            const auto [code, skipped] = steps[(size_t) i];
            *to++ = (uint8_t) code;

            if (code == 0)
            {
                *to++ = (uint8_t) (skipped + 1);
                i += skipped;
            }
            else if (code < 0)
            {
                put (row[i]);
                i -= code;
            }
            else
            {
                for (const int end = i + code; i < end; ++i)
                    put (row[i]);
            }
        }

        *to++ = 0xff;
        return to;
    }
}
