// The blurred rows of a picture, handed out one at a time, so that a filter can use them while they are in the cache.
#pragma once

#include <edgecrisp/GaussianBlur.h>
#include <edgecrisp/WeightedPixels.h>
#include <toolkit/WorkMemory.h>

namespace edgecrisp
{
    // Built once per picture and only read by the bands. Both sizes are odd, so size / 2 is the
    // centre's index and the reach to each side.
    struct Kernels
    {
        std::vector<uint32_t> horizontal, vertical;

        Kernels (double radiusX, double radiusY) : horizontal (GaussianKernel (radiusX)), vertical (GaussianKernel (radiusY)) {}
    };

    // Blurs rows sideways into a ring, then mixes the ring's rows downwards into one row of words
    // for use. The next row overwrites those words, so use must not keep the pointer.
    template <int channels, typename UseRow>
    class GaussianRows : WeightedPixels
    {
    public:
        // Calls use (source row, blurred row, row number) for a band of rows.
        WIDEST_VECTORS static void run (const uint32_t* source, long width, long height, const Kernels& kernels, long first, long end,
                                        const UseRow& use)
        {
            const auto sides = (long) kernels.horizontal.size() / 2, above = (long) kernels.vertical.size() / 2;
            // Width 100 takes 7 blocks of 16. The ring needs no more rows than the window spans or
            // the picture has.
            const auto blocks = (width + lanes - 1) / lanes, ringRows = std::min (2 * above + 1, height), rowLines = blocks * channels;

            // Kept for the thread's next band: fresh memory would cost more than the blur.
            static thread_local std::vector<Line> ring;
            static thread_local std::vector<uint16_t> padded;
            static thread_local std::vector<uint32_t> words;
            ring.resize ((size_t) (ringRows * rowLines));
            padded.resize ((size_t) (blocks * lanes + 2 * sides));
            words.resize ((size_t) (blocks * lanes));

            std::vector<const Line*> window ((size_t) (2 * above + 1));
            // The band's first row needs its neighbours above: with first 48 and above 3, start at
            // row 45.
            auto next = std::max (0L, first - above);

            for (auto y = first; y < end; ++y)
            {
                // Each row is blurred sideways once per band. With above 3 and a ring of 7, row 14
                // takes slot 0 from row 7, which row 11 no longer needs.
                for (; next <= std::min (y + above, height - 1); ++next)
                    blurAlong (source + next * width, width, kernels.horizontal, words.data(), padded.data(),
                               ring.data() + next % ringRows * rowLines);

                // Rows beyond the picture repeat its edge: for y 0 and above 3 the window is 0, 0,
                // 0, 0, 1, 2, 3.
                for (long i = 0; i <= 2 * above; ++i)
                    window[(size_t) i] = ring.data() + std::clamp (y + i - above, 0L, height - 1) % ringRows * rowLines;

                // Only now, because blurAlong uses the same words as scratch space.
                if constexpr (channels == 4)
                    std::copy_n (source + y * width, width, words.data());
                blurDown (window.data() + above, above, kernels.vertical.data() + above, blocks, words.data());
                use (source + y * width, (const uint32_t*) words.data(), y);
            }
        }

    private:
        // Lines of 16 pixels, the channels of a block side by side.
        [[gnu::always_inline]] static inline void blurAlong (const uint32_t* row, long width, const std::vector<uint32_t>& kernel,
                                                                      uint32_t* words, uint16_t* padded, Line* to)
        {
            const auto blocks = (width + lanes - 1) / lanes, sides = (long) kernel.size() / 2;
            // Whole blocks are read below, but the row may end inside its last one.
            std::copy_n (row, width, words);
            for (long block = 0; block < blocks; ++block)
                read<channels> (words + block * lanes, to + block * channels);

            // A lone weight of 65536 would give back the same values.
            if (sides == 0)
                return;

            for (int c = 0; c < channels; ++c)
            {
                // Taken out first, because the results go back into the same lines.
                for (long block = 0; block < blocks; ++block)
                    std::memcpy (padded + sides + block * lanes, to + block * channels + c, sizeof (Line));
                // The edge pixels repeat outwards. The right fill has to follow the copy, as it
                // also covers leftover lanes of the last block.
                std::fill_n (padded, sides, padded[sides]);
                std::fill_n (padded + sides + width, sides, padded[sides + width - 1]);

                for (long block = 0; block < blocks; ++block)
                {
                    Line centre, before, after;
                    const auto* at = padded + sides + block * lanes;
                    std::memcpy (&centre, at, sizeof (Line));
                    // 32768 is half a unit, for rounding. The weights add up to 65536, so values
                    // of 65535 reach at most 4294934528, which fits in 32 unsigned bits.
                    auto sum = __builtin_convertvector (centre, Sums) * kernel[(size_t) sides] + 32768;

                    // The kernel is symmetric, so one multiplication serves both neighbours.
                    for (long i = 1; i <= sides; ++i)
                    {
                        std::memcpy (&before, at - i, sizeof (Line));
                        std::memcpy (&after, at + i, sizeof (Line));
                        sum += (__builtin_convertvector (before, Sums)
                                + __builtin_convertvector (after, Sums)) * kernel[(size_t) (sides + i)];
                    }
                    to[block * channels + c] = __builtin_convertvector (sum >> 16, Line);
                }
            }
        }

        // The words hold the source's row: its colours stay where everything around is transparent.
        [[gnu::always_inline]] static inline void blurDown (const Line* const* rows, long above, const uint32_t* kernel, long blocks,
                                                            uint32_t* words)
        {
            for (long block = 0; block < blocks; ++block)
            {
                Line result[channels];
                for (int c = 0; c < channels; ++c)
                {
                    const auto line = block * channels + c;
                    // rows points at the window's centre, so negative indices are the rows above.
                    auto sum = __builtin_convertvector (rows[0][line], Sums) * kernel[0] + 32768;
                    for (long i = 1; i <= above; ++i)
                        sum += (__builtin_convertvector (rows[-i][line], Sums) + __builtin_convertvector (rows[i][line], Sums)) * kernel[i];
                    result[c] = __builtin_convertvector (sum >> 16, Line);
                }
                write<channels, true> (result, words + block * lanes);
            }
        }
    };

    // Calls use (source row, blurred row, row number) for every row, on several threads. What it writes may be the source.
    template <typename UseRow>
    void forGaussianRows (const uint32_t* source, long width, long height, double radiusX, double radiusY, const uint32_t* target,
                          const UseRow& use)
    {
        if (source == nullptr || target == nullptr || width < 1 || height < 1)
            return;

        FrameMemory copy;
        // Other bands may still read rows near a band's edge while use overwrites them, so
        // overlapping buffers need a copy. It is declared outside this block to outlive the bands.
        if (source < target + width * height && target < source + width * height)
        {
            copy = WorkMemory::copy (source, (size_t) (width * height));
            source = copy.data();
        }

        const Kernels kernels (radiusX, radiusY);
        // Decided once for the whole picture; an opaque one is spared the work on a fourth
        // channel.
        const auto opaque = pixel::isOpaque (source, width, height);
        // At radius 20 the kernel has 121 weights, so a band of 121 rows blurs at most 120 extra
        // ones.
        const auto rowsPerBand = std::max<long> (48, (long) kernels.vertical.size());     // each band blurs its neighbours' rows too

        // The lambda refers to locals, so inBands must not return before its last band is done.
        inBands (height, rowsPerBand, [&] (long first, long end)
        {
            if (opaque)
                GaussianRows<3, UseRow>::run (source, width, height, kernels, first, end, use);
            else
                GaussianRows<4, UseRow>::run (source, width, height, kernels, first, end, use);
        });
    }
}
