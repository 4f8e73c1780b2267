// Box blurs by running sums, so that their cost doesn't depend on the radius. Sixteen rows or columns run side by side in a strip
// that fits into the processor's cache; what the strip is read from and written to are formats of pixels.
#pragma once

#include <edgecrisp/WeightedPixels.h>

struct BoxFilter
{
    enum class Edges { repeated, fading, empty };       // fading: the picture continues transparent and is blurred there too

    long radius = 0;
    int passes = 1;
    Edges edges = Edges::repeated;
    bool rounds = true;

    static constexpr auto lanes = WeightedPixels::lanes;
    using Line = WeightedPixels::Line;
    using Sums = WeightedPixels::Sums;
    using Products = WeightedPixels::Products;

    //==============================================================================
    // A picture of one channel.
    struct Plane
    {
        using Element = uint16_t;
        static constexpr int channels = 1;

        static inline __attribute__ ((always_inline)) void read (const Element* from, Line* to)     { std::memcpy (to, from, sizeof (Line)); }
        static inline __attribute__ ((always_inline)) void write (const Line* from, Element* to)    { std::memcpy (to, from, sizeof (Line)); }
    };

    // What a picture is between two directions.
    template <int count>
    struct Weighted
    {
        using Element = uint64_t;
        static constexpr int channels = count;

        static inline __attribute__ ((always_inline)) void read (const Element* from, Line* to)
        {
            Products pixels;
            std::memcpy (&pixels, from, sizeof (pixels));
            for (int i = 0; i < count; ++i)
                to[i] = __builtin_convertvector (pixels >> 16 * i, Line);
        }

        static inline __attribute__ ((always_inline)) void write (const Line* from, Element* to)
        {
            Products pixels {};
            for (int i = 0; i < count; ++i)
                pixels |= __builtin_convertvector (from[i], Products) << 16 * i;
            std::memcpy (to, &pixels, sizeof (pixels));
        }
    };

    template <int count>
    struct Words
    {
        using Element = uint32_t;
        static constexpr int channels = count;

        static inline __attribute__ ((always_inline)) void read (const Element* from, Line* to)     { WeightedPixels::read<count> (from, to); }
        static inline __attribute__ ((always_inline)) void write (const Line* from, Element* to)    { WeightedPixels::write<count> (from, to); }
    };

    //==============================================================================
    // Blurs along the rows or the columns. `from` and `to` may be the same picture.
    template <typename From, typename To>
    void run (const typename From::Element* from, typename To::Element* to, long width, long height, bool alongRows) const
    {
        const auto length = alongRows ? width : height, lines = alongRows ? height : width;
        const auto step = alongRows ? 1 : width, lane = alongRows ? width : 1;

        inRows (length * lanes, (lines + lanes - 1) / lanes, [=, this] (long first, long end)
        {
            for (auto strip = first; strip < end; ++strip)
            {
                const auto count = std::min (lanes, lines - strip * lanes);
                Strip<From, To>::run (from + strip * lanes * lane, to + strip * lanes * lane, length, step, lane, count, *this);
            }
        });
    }

private:
    template <typename From, typename To>
    struct Strip
    {
        static_assert (From::channels == To::channels);
        static constexpr int channels = From::channels;

        WIDEST_VECTORS static void run (const typename From::Element* from, typename To::Element* to, long length, long step, long lane, long count, BoxFilter filter)
        {
            // Kept for the thread's next strip: fresh memory would cost more than the blur.
            static thread_local std::vector<Line> buffers[2];
            static thread_local std::vector<uint64_t> elements;

            const auto radius = std::min ({ filter.radius, length - 1, 32767L });
            const auto margin = filter.edges == Edges::fading ? radius : 0, extended = length + 2 * margin;
            for (auto& buffer : buffers)
                buffer.resize ((size_t) ((extended + 1) * channels));
            elements.resize ((size_t) (length * lanes));

            auto* read = (typename From::Element*) elements.data();
            for (long block = 0; block < length; block += lanes)
                for (long l = 0; l < count; ++l)
                    for (auto i = block; i < std::min (length, block + lanes); ++i)
                        read[i * lanes + l] = from[i * step + l * lane];

            auto *in = buffers[0].data(), *out = buffers[1].data();
            std::fill (in, in + margin * channels, Line {});
            std::fill (in + (margin + length) * channels, in + extended * channels, Line {});
            for (long i = 0; i < length; ++i)
                From::read (read + i * lanes, in + (margin + i) * channels);

            for (int pass = 0; pass < filter.passes; ++pass, std::swap (in, out))
                blur (in, out, extended, radius, filter);

            auto* written = (typename To::Element*) elements.data();
            for (long i = 0; i < length; ++i)
                To::write (in + (margin + i) * channels, written + i * lanes);

            for (long block = 0; block < length; block += lanes)
                for (long l = 0; l < count; ++l)
                    for (auto i = block; i < std::min (length, block + lanes); ++i)
                        to[i * step + l * lane] = written[i * lanes + l];
        }

        static inline __attribute__ ((always_inline)) void blur (Line* in, Line* out, long length, long radius, const BoxFilter& filter)
        {
            // n / size as a product: exact for every sum of 16-bit values that a window of up to 65535 can have.
            const auto size = (uint32_t) (2 * radius + 1);
            const auto shift = 31 - __builtin_clz (size);
            const uint64_t factor = ((1ull << (32 + shift)) + size - 1) / size;

            const auto repeats = filter.edges == Edges::repeated;
            const auto* beyond = in + length * channels;
            std::fill_n (in + length * channels, channels, Line {});
            const auto line = [=] (long i) { return i >= 0 && i < length ? in + i * channels : ! repeats ? beyond : i < 0 ? in : beyond - channels; };

            Sums sums[channels];
            for (auto& sum : sums)
                sum = Sums {} + (filter.rounds ? (uint32_t) radius : 0);
            for (auto i = -radius - 1; i < radius; ++i)
                for (int c = 0; c < channels; ++c)
                    sums[c] += __builtin_convertvector (line (i)[c], Sums);

            for (long i = 0; i < length; ++i)
            {
                const auto *entering = line (i + radius), *leaving = line (i - radius - 1);
                for (int c = 0; c < channels; ++c)
                {
                    sums[c] += __builtin_convertvector (entering[c], Sums) - __builtin_convertvector (leaving[c], Sums);
                    out[i * channels + c] = __builtin_convertvector (__builtin_convertvector (sums[c], Products) * factor >> (32 + shift), Line);
                }
            }
        }
    };
};
