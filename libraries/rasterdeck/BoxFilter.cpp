/*
 * Replaces each value with the mean of a window of 2 * radius + 1 neighbours, in place. The public
 * calls limit the radii and choose a pixel format; the free blur cuts the picture into strips of
 * 16 rows or columns. Strip::run unpacks a strip, runs the passes between two buffers of its
 * thread and packs the result. When both directions are wanted, the rows go into a tiled picture
 * with 16 bits a channel, which the columns then read, so the rows must be finished first.
 */
#include <edgecrisp/WeightedPixels.h>
#include <rasterdeck/BoxFilter.h>
#include <toolkit/WorkMemory.h>

// Sixteen rows or columns run side by side in a strip that fits into the processor's cache. What the strip is read from and
// written to are formats of pixels.
namespace
{
    constexpr auto lanes = WeightedPixels::lanes;
    using Line = WeightedPixels::Line;
    using Sums = WeightedPixels::Sums;
    using Products = WeightedPixels::Products;

    // A picture of one channel.
    struct Plane
    {
        using Element = uint16_t;
        using Block = Line;
        static constexpr bool isTiled = false;
        static constexpr int channels = 1;

        [[gnu::always_inline]] static inline void read (const Element* from, Line* to)     { std::memcpy (to, from, sizeof (Line)); }
        [[gnu::always_inline]] static inline void write (const Line* from, Element* to)    { std::memcpy (to, from, sizeof (Line)); }
    };

    // Pixels of 32 bits, of which `count` channels are blurred: three will do when the alpha is
    // known to stay opaque.
    template <int count>
    struct Words
    {
        using Element = uint32_t;
        using Block = Sums;
        static constexpr bool isTiled = false;
        static constexpr int channels = count;

        [[gnu::always_inline]] static inline void read (const Element* from, Line* to)     { WeightedPixels::read<count> (from, to); }
        [[gnu::always_inline]] static inline void write (const Line* from, Element* to)    { WeightedPixels::write<count> (from, to); }
    };

    // What a picture is between the two directions. It lies in tiles of 16 columns, so that both read and write it in one go.
    template <int count>
    struct Weighted
    {
        using Element = uint64_t;
        using Block = Products;
        static constexpr bool isTiled = true;
        static constexpr int channels = count;

        [[gnu::always_inline]] static inline void read (const Element* from, Line* to)
        {
            // Channel i lies in bits 16 * i to 16 * i + 15 of a pixel, so channel 2 is shifted
            // down by 32. Converting to 16 bits drops the channels above it.
            Products pixels;
            std::memcpy (&pixels, from, sizeof (pixels));
            for (int i = 0; i < count; ++i)
                to[i] = __builtin_convertvector (pixels >> 16 * i, Line);
        }

        [[gnu::always_inline]] static inline void write (const Line* from, Element* to)
        {
            Products pixels {};
            for (int i = 0; i < count; ++i)
                pixels |= __builtin_convertvector (from[i], Products) << 16 * i;
            std::memcpy (to, &pixels, sizeof (pixels));
        }
    };

    template <typename Block>
    [[gnu::always_inline]] inline void interleave (const Block (&from)[lanes], Block (&to)[lanes])
    {
        for (int i = 0; i < 8; ++i)
        {
            to[2 * i] = __builtin_shufflevector (from[i], from[i + 8], 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23);
            to[2 * i + 1] = __builtin_shufflevector (from[i], from[i + 8], 8, 24, 9, 25, 10, 26, 11, 27, 12, 28, 13, 29, 14, 30, 15, 31);
        }
    }

    // Sixteen lines of sixteen pixels, turned on their side: halves are interleaved until every pixel has changed places.
    template <typename Block>
    [[gnu::always_inline]] inline void transpose (Block (&block)[lanes])
    {
        Block mixed[lanes];
        interleave (block, mixed);
        interleave (mixed, block);
        interleave (block, mixed);
        interleave (mixed, block);
    }

    // Fewer than 16 come up at the right edge; the rest of the target then keeps what it held.
    template <typename Element>
    [[gnu::always_inline]] inline void copySome (Element* to, const Element* from, long count)
    {
        if (count == lanes)    // through a vector: the compiler would make one call of both ways
        {
            Element __attribute__ ((vector_size (lanes * sizeof (Element)))) all;
            std::memcpy (&all, from, sizeof (all));
            std::memcpy (to, &all, sizeof (all));
        }
        else
            std::copy_n (from, count, to);
    }

    constexpr long worthSplitting = 65536;      // pixels

    // Up to 16 rows or columns of a picture.
    struct Lines
    {
        long width, height;
        bool areRows;
        long first;             // a multiple of 16

        long length() const     { return areRows ? width : height; }
        bool areMany() const    { return width * height > worthSplitting; }

        // Calls move (place in the picture, number in the block, pixels side by side) for the rows of a block of 16 pixels of each line.
        template <typename Format, typename Move>
        [[gnu::always_inline]] inline void forBlock (long start, const Move& move) const
        {
            const auto column = areRows ? start : first, row = areRows ? first : start;
            const auto columns = std::min (lanes, width - column), rows = std::min (lanes, height - row);
            // Tiles follow one another, each `height` rows of 16. With a height of 100, row 5 of
            // the tile at column 32 starts at 32 * 100 + 5 * 16 = 3280; in a plain picture 200
            // wide it would be 5 * 200 + 32 = 1032.
            for (long i = 0; i < rows; ++i)
                move (Format::isTiled ? column * height + (row + i) * lanes : (row + i) * width + column, i, columns);
        }
    };

    template <typename From, typename To>
    struct Strip
    {
        static_assert (From::channels == To::channels);
        static constexpr int channels = From::channels;

        // The strip is read whole before anything is written, which is what lets `from` and `to`
        // be the same picture.
        WIDEST_VECTORS static void run (const typename From::Element* from, typename To::Element* to, const Lines& lines, long radius,
                                        const BoxFilter& filter)
        {
            // Fading edges get `radius` empty lines on both sides, so that what one pass spreads
            // beyond the picture can flow back in the next. With empty edges that share is lost.
            const auto length = lines.length(), margin = filter.edges == BoxFilter::Edges::fading ? radius : 0,
                extended = length + 2 * margin;

            // Kept for the thread's next strip: fresh memory would cost more than the blur.
            static thread_local std::vector<Line> buffers[2];
            // The 16 spare lines take the overhang of the last block and the empty line that blur
            // puts behind the end.
            for (auto& buffer : buffers)
                buffer.resize ((size_t) ((extended + lanes) * channels));

            auto *in = buffers[0].data(), *out = buffers[1].data();
            std::fill_n (in, margin * channels, Line {});
            typename From::Block read[lanes] {};
            for (long i = 0; i < length; i += lanes)
            {
                const auto* block = (const typename From::Element*) read;
                // The offset uses `length` as the height of a tile, which holds because tiles are
                // read along columns.
                if (From::isTiled && i + lanes <= length)
                    block = from + lines.first * length + i * lanes;      // its pixels lie side by side already
                else
                    lines.forBlock<From> (i, [&] (long place, long line, long columns)
                                          { copySome ((typename From::Element*) &read[line], from + place, columns); });
                // blur needs pixel j of all 16 rows side by side in entry j; columns arrive that
                // way already.
                if (lines.areRows)
                    transpose (read);
                for (long j = 0; j < lanes; ++j)
                    From::read (block + j * lanes, in + (margin + i + j) * channels);
            }
            // Must follow the reading, whose last block can spill leftovers into this margin.
            std::fill_n (in + (margin + length) * channels, margin * channels, Line {});

            // After the swap `in` names the newest result, whatever the number of passes.
            for (int pass = 0; pass < filter.passes; ++pass, std::swap (in, out))
                radius < 32 ? blur<true> (in, out, extended, radius, filter) : blur<false> (in, out, extended, radius, filter);

            typename To::Block written[lanes];
            for (long i = 0; i < length; i += lanes)
            {
                for (long j = 0; j < lanes; ++j)
                    To::write (in + (margin + i + j) * channels, (typename To::Element*) &written[j]);
                if (lines.areRows)
                    transpose (written);
                lines.forBlock<To> (i, [&] (long place, long line, long columns)
                {
                    // A full block of 16 fits even at the right edge, since tiles keep their whole
                    // width there, and `between` is aligned to such blocks.
                    if (To::isTiled && lines.areMany())
                        handOver (written[line], (typename To::Block*) (to + place));
                    else
                        copySome (to + place, (const typename To::Element*) &written[line], columns);
                });
            }
            finishHandingOver();
        }

        // The sums of a small window are exact in single precision, and so are their quotients.
        template <bool isSmall>
        [[gnu::always_inline]] static inline void blur (Line* in, Line* out, long length, long radius, const BoxFilter& filter)
        {
            using Numbers = int32_t __attribute__ ((vector_size (4 * lanes)));
            using Reals = float __attribute__ ((vector_size (4 * lanes)));

            // n / size as a product: exact for every sum of 16-bit values that a window of up to 65535 can have.
            const auto size = (uint32_t) (2 * radius + 1);
            // For a radius of 32, size is 65, shift is 6 and factor is 2^38 / 65 rounded up,
            // 4228890877. A sum of 130 then gives 130 * 4228890877 >> 38 = 2.
            const auto shift = 31 - __builtin_clz (size);
            // A radius of 0 would make this 2^32, one more than it can hold, so callers pass at
            // least 1.
            const auto factor = (uint32_t) (((1ull << (32 + shift)) + size - 1) / size);
            const auto reciprocal = 1.0f / (float) size;

            const auto repeats = filter.edges == BoxFilter::Edges::repeated;
            const auto* beyond = in + length * channels;
            // Stands in for places outside a picture whose edges aren't repeated. It is cleared in
            // each pass because the buffers change roles.
            std::fill_n (in + length * channels, channels, Line {});
            const auto line = [=] (long i)
            {
                return i >= 0 && i < length ? in + i * channels : ! repeats ? beyond : i < 0 ? in : beyond - channels;
            };

            Sums sums[channels];
            // Adding the radius first rounds to the nearest: in a window of 3, a sum of 5 becomes
            // 6 / 3 = 2 instead of 1.
            for (auto& sum : sums)
                sum = Sums {} + (filter.rounds ? (uint32_t) radius : 0);
            for (auto i = -radius - 1; i < radius; ++i)
                for (int c = 0; c < channels; ++c)
                    sums[c] += __builtin_convertvector (line (i)[c], Sums);

            for (long i = 0; i < length; ++i)
            {
                // A leaving line is needed long after its own mean was written, so `out` can't be
                // the same buffer as `in`.
                const auto *entering = line (i + radius), *leaving = line (i - radius - 1);
                for (int c = 0; c < channels; ++c)
                {
                    // The difference may wrap below zero; unsigned arithmetic still brings the sum
                    // to its true value.
                    sums[c] += __builtin_convertvector (entering[c], Sums) - __builtin_convertvector (leaving[c], Sums);
                    if (isSmall)
                    {
                        // The half keeps the product clear of whole numbers, where a reciprocal
                        // rounded down could cut an exact mean to one less. Sums reach at most 63
                        // * 65535 + 31, so a float holds even the half exactly.
                        const auto mean = (__builtin_convertvector ((Numbers) sums[c], Reals) + 0.5f) * reciprocal;
                        out[i * channels + c] = __builtin_convertvector (__builtin_convertvector (mean, Numbers), Line);
                    }
                    else
                    {
                        const auto product = __builtin_convertvector (sums[c], Products) * factor;
                        out[i * channels + c] = __builtin_convertvector (product >> (32 + shift), Line);
                    }
                }
            }
        }
    };

    enum class Direction { alongRows, alongColumns };

    // `from` and `to` may be the same picture.
    template <typename From, typename To>
    void blur (const typename From::Element* from, typename To::Element* to, long width, long height, Direction direction, long radius,
               const BoxFilter& filter)
    {
        const auto rows = direction == Direction::alongRows;
        // Rounded up: 100 rows make 7 strips, the last with 4 rows.
        const auto strips = ((rows ? height : width) + lanes - 1) / lanes;

        // Two strips of columns share what the processor reads at once.
        constexpr long stripsInBand = 2;

        inBands (strips, width * height > worthSplitting ? stripsInBand : strips, [&] (long first, long end)
        {
            for (auto strip = first; strip < end; ++strip)
                Strip<From, To>::run (from, to, { width, height, rows, strip * lanes }, radius, filter);
        });
    }

    template <int channels>
    void blurPixels (uint32_t* pixels, long width, long height, long horizontalRadius, long verticalRadius, const BoxFilter& filter)
    {
        using Pixels = Words<channels>;
        using Between = Weighted<channels>;

        if (verticalRadius <= 0)
            return blur<Pixels, Pixels> (pixels, pixels, width, height, Direction::alongRows, horizontalRadius, filter);
        if (horizontalRadius <= 0)
            return blur<Pixels, Pixels> (pixels, pixels, width, height, Direction::alongColumns, verticalRadius, filter);

        constexpr auto alignment = sizeof (typename Between::Block);
        // Two words for each 64-bit pixel, spare columns to complete the last tile, and room to
        // move the start up to a multiple of the alignment.
        const auto memory = WorkMemory ((size_t) (2 * (width + lanes) * height) + alignment / sizeof (uint32_t));
        auto* between = (uint64_t*) (((size_t) memory.data() + alignment - 1) / alignment * alignment);
        blur<Pixels, Between> (pixels, between, width, height, Direction::alongRows, horizontalRadius, filter);
        blur<Between, Pixels> (between, pixels, width, height, Direction::alongColumns, verticalRadius, filter);
    }

    // 65535 full values and the rounding make 65535 * 65535 + 32767 = 4294868992, just under 2^32;
    // a radius of 32768 could overflow.
    constexpr long largestRadius = 32767;       // its sums still fit into 32 bits
}

void BoxFilter::blur (uint32_t* pixels, long width, long height, long horizontalRadius, long verticalRadius) const
{
    // A picture one pixel wide ends up with a radius of 0, so this direction drops out.
    horizontalRadius = std::min ({ horizontalRadius, width - 1, largestRadius });
    verticalRadius = std::min ({ verticalRadius, height - 1, largestRadius });
    if (pixels == nullptr || width < 1 || height < 1 || (horizontalRadius <= 0 && verticalRadius <= 0))
        return;

    // Repeated edges average opaque pixels with opaque ones, so the alpha can't change. The other
    // edges lower it near the border and need the fourth channel.
    if (edges == Edges::repeated && pixel::isOpaque (pixels, width, height))
        blurPixels<3> (pixels, width, height, horizontalRadius, verticalRadius, *this);
    else
        blurPixels<4> (pixels, width, height, horizontalRadius, verticalRadius, *this);
}

void BoxFilter::blur (uint16_t* channel, long width, long height, long horizontalRadius, long verticalRadius) const
{
    // The columns work on what the rows left in the same channel. The leading :: below reaches the
    // free function, which the member of that name hides.
    for (auto [radius, direction] : { std::pair (std::min ({ horizontalRadius, width - 1, largestRadius }), Direction::alongRows),
                                      { std::min ({ verticalRadius, height - 1, largestRadius }), Direction::alongColumns } })
        if (radius > 0)
            ::blur<Plane, Plane> (channel, channel, width, height, direction, radius, *this);
}
