/*
 * Turns BGRA pictures into planar YUV: 8 bits with one colour for four pixels, or 10 bits with
 * colours for each row. The constructor derives weights of red, green and blue for light and both
 * colours from a decoding table. With these, convert fills 10-bit planes straight from the pixels,
 * while 8-bit pictures go through mixRows, which keeps colour rows at 15 bits and blends four of
 * them into one. Rounding differs from step to step on purpose, to match the media library, so the
 * shifts and added constants can't be merged or simplified.
 */
#include <platform/media/PlanarWriter.h>
#include <toolkit/Pixels.h>
#include <toolkit/WorkPool.h>

namespace media::ffmpeg
{
    namespace
    {
        constexpr int fraction = 15, one = 1 << fraction;

        template <typename Sample>
        struct Loops
        {
            // From 14 bits to those of a picture, or to 15 for what is mixed further.
            [[gnu::always_inline]] static inline Sample stored (int value)
            {
                // A signed sample marks the rows still to be mixed. Stored values are rounded:
                // 15040, white in 14 bits, becomes 235 in 8 bits and 940 in 10.
                constexpr int dropped = sizeof (Sample) == 1 ? 6 : 4;
                return (Sample) (std::is_signed_v<Sample> ? value * 2 : (value + (1 << (dropped - 1))) >> dropped);
            }

            // Black is 16 for light, and 128 for colours.
            WIDEST_VECTORS static void weigh (const uint32_t* pixels, int width, const int* weights, int black, Sample* __restrict to)
            {
                const int red = weights[0], green = weights[1], blue = weights[2];
                // The second part is half of the 1 << 9 that the shift drops. With the usual
                // weights, white is 255 * 28141 + (16 << 15) + 256, and shifted by 9 this is
                // 15040.
                const int start = (black << fraction) + (1 << (fraction - 7));

                for (int x = 0; x < width; ++x)
                {
                    const int r = (int) (pixels[x] >> 16 & 255), g = (int) (pixels[x] >> 8 & 255), b = (int) (pixels[x] & 255);
                    to[x] = stored ((red * r + green * g + blue * b + start) >> (fraction - 6));
                }
            }

            WIDEST_VECTORS static void weighPairs (const uint32_t* pixels, int number, const int* weights, Sample* __restrict to)
            {
                const int red = weights[0], green = weights[1], blue = weights[2];
                // Two pixels are added without halving, so the middle is 256 rather than 128, and
                // the shift is one bit longer than in weigh. Grey gives 8192, which is stored as
                // 16384 for mixing or as 512 in 10 bits.
                constexpr int grey = (256 << fraction) + (1 << (fraction - 6));

                for (int x = 0; x < number; ++x)
                {
                    const auto left = pixels[2 * x], right = pixels[2 * x + 1];
                    const int r = (int) ((left >> 16 & 255) + (right >> 16 & 255)), g = (int) ((left >> 8 & 255) + (right >> 8 & 255)),
                        b = (int) ((left & 255) + (right & 255));
                    to[x] = stored ((red * r + green * g + blue * b + grey) >> (fraction - 5));
                }
            }

            // Of 10 bits
            WIDEST_VECTORS static void takeAlpha (const uint32_t* pixels, int width, Sample* __restrict to)
            {
                for (int x = 0; x < width; ++x)
                {
                    // The upper bits are repeated below to fill 14 bits, then rounded to 10. For
                    // 255 that is 16383 + 8, shifted to 1024, one too many; hence the limit.
                    const auto alpha = pixels[x] >> 24, wide = ((alpha << 6 | alpha >> 2) + 8) >> 4;
                    to[x] = (Sample) (wide < 1023 ? wide : 1023);
                }
            }

            WIDEST_VECTORS static void mixRows (const int16_t* rows, int stride, const int* weights, int number, Sample* __restrict to)
            {
                const int16_t *second = rows + stride, *third = second + stride, *fourth = third + stride;
                const int w0 = weights[0], w1 = weights[1], w2 = weights[2], w3 = weights[3];

                for (int x = 0; x < number; ++x)
                {
                    // Each product loses its lower 16 bits before the sum, which is not the same
                    // as shifting once at the end. Four rows of 16448 give 128 + 385 + 385 + 128 +
                    // 5 = 1031 and so 128, where mixLastRows gives 129.
                    const int sum = 5 + (rows[x] * w0 >> 16) + (second[x] * w1 >> 16) + (third[x] * w2 >> 16) + (fourth[x] * w3 >> 16);
                    to[x] = (Sample) (sum < 0 ? 0 : sum > 2047 ? 255 : sum >> 3);
                }
            }

            WIDEST_VECTORS static void mixLastRows (const int16_t* rows, int stride, const int* weights, int number, Sample* __restrict to)
            {
                const int16_t *second = rows + stride, *third = second + stride, *fourth = third + stride;
                const int w0 = weights[0], w1 = weights[1], w2 = weights[2], w3 = weights[3];

                for (int x = 0; x < number; ++x)
                {
                    // Here the full products are added, and 64 << 12 is half of what the shift by
                    // 19 drops.
                    const int sum = ((64 << 12) + rows[x] * w0 + second[x] * w1 + third[x] * w2 + fourth[x] * w3) >> 19;
                    to[x] = (Sample) (sum < 0 ? 0 : sum > 255 ? 255 : sum);
                }
            }
        };

        const uint32_t* pixelsOf (const AVFrame& frame, int y)
        {
            return (const uint32_t*) (frame.data[0] + (ptrdiff_t) y * frame.linesize[0]);
        }

        template <typename Sample>
        Sample* row (AVFrame& frame, int plane, int y)    { return (Sample*) (frame.data[plane] + (ptrdiff_t) y * frame.linesize[plane]); }

        int64_t divided (int64_t a, int64_t b)    // and rounded
        {
            // Rounds by size and puts the sign back afterwards, so halves go away from zero: -7 by
            // 2 is -4. b must not be zero.
            const auto size = (std::abs (a) + std::abs (b) / 2) / std::abs (b);
            return (a < 0) == (b < 0) ? size : -size;
        }
    }

    bool PlanarWriter::canConvert (const AVFrame& from, const AVFrame& to, int swscaleFlags)
    {
        constexpr int smallest = 16;
        const bool isKnown = to.format == AV_PIX_FMT_YUV420P || to.format == AV_PIX_FMT_YUV422P10 || to.format == AV_PIX_FMT_YUV444P10
                          || to.format == AV_PIX_FMT_YUVA444P10;
        // The flags must be bilinear and nothing else, as any further one may ask for other
        // rounding. Full range is refused because the weights and black levels here are those of
        // limited range.
        return swscaleFlags == SWS_BILINEAR && from.format == AV_PIX_FMT_BGRA && isKnown
            && to.color_range != AVCOL_RANGE_JPEG && from.width == to.width && from.height == to.height && from.width % 2 == 0
            && from.height % 2 == 0 && std::min (from.width, from.height) >= smallest;
    }

    PlanarWriter::PlanarWriter (const int* table)
    {
        // The usual ones have been written down with three digits.
        if (std::equal (table, table + 4, sws_getCoefficients (SWS_CS_DEFAULT)))
        {
            // Light spans 219 steps and colours 224, out of 255. Negative weights are rounded by
            // their size and then negated.
            const auto weight = [] (double share, int range) { return (int) (share * range / 255 * one + 0.5); };
            light = { weight (0.299, 219), weight (0.587, 219), weight (0.114, 219) };
            u = { -weight (0.169, 224), -weight (0.331, 224), weight (0.500, 224) };
            v = { weight (0.500, 224), -weight (0.419, 224), -weight (0.081, 224) };
            return;
        }

        constexpr int64_t unit = 1 << 16, square = unit * unit;
        const int64_t redOfV = table[0], blueOfU = table[1];
        // Undoes the decoding table. The shares of red and blue come out relative to green and
        // negative, so rest is one divided by green's share. With shares of 0.2126, 0.7152 and
        // 0.0722, red is about -0.297, blue -0.101 and rest 1.398, all times 1 << 32.
        const auto blue = divided (square * -table[2], blueOfU), red = divided (square * -table[3], redOfV), rest = square - red - blue;
        const auto ofLight = divided (unit * 255 / 219 * rest, unit), ofU = divided (blueOfU * rest, unit);
        const auto ofV = divided (redOfV * rest, unit);
        light = { (int) -divided (one * red, ofLight), (int) divided (one * square, ofLight), (int) -divided (one * blue, ofLight) };
        // rest is square - red - blue, so the three numerators add up to zero and grey gets no
        // colour, apart from rounding. The same holds for v.
        u = { (int) divided (one * red, ofU), (int) -divided (one * square, ofU), (int) divided (one * (rest + blue), ofU) };
        v = { (int) divided (one * (red + rest), ofV), (int) -divided (one * square, ofV), (int) divided (one * blue, ofV) };
    }

    void PlanarWriter::convert (const AVFrame& from, AVFrame& to) const
    {
        if (to.format == AV_PIX_FMT_YUV420P)
            return mixRows (from, to);

        // 10 bits, and each row has colours of its own
        inBands (from.height, 30, [&] (long first, long end)
        {
            for (auto y = (int) first; y < (int) end; ++y)
            {
                using Rows = Loops<uint16_t>;
                const auto* pixels = pixelsOf (from, y);
                Rows::weigh (pixels, from.width, light.data(), 16, row<uint16_t> (to, 0, y));

                // Plane 1 takes u and plane 2 takes v. With 4:2:2 two neighbours share a colour;
                // otherwise each pixel has its own, with 128 as its middle in place of the 16 of
                // light.
                for (int plane = 1; plane <= 2; ++plane)
                    if (const auto* weights = (plane == 1 ? u : v).data(); to.format == AV_PIX_FMT_YUV422P10)
                        Rows::weighPairs (pixels, from.width / 2, weights, row<uint16_t> (to, plane, y));
                    else
                        Rows::weigh (pixels, from.width, weights, 128, row<uint16_t> (to, plane, y));

                if (to.format == AV_PIX_FMT_YUVA444P10)
                    Rows::takeAlpha (pixels, from.width, row<uint16_t> (to, 3, y));
            }
        });
    }

    // 8 bits, and two rows share their colours.
    void PlanarWriter::mixRows (const AVFrame& from, AVFrame& to) const
    {
        constexpr int rowsInBand = 18;    // of colours
        const int number = from.width / 2, last = from.height / 2 - 1;

        // Bands are counted in rows of colours, so the two rows of light that belong to one stay
        // in the same band.
        inBands (last + 1, rowsInBand, [&] (long first, long end)
        {
            for (auto y = 2 * (int) first; y < 2 * (int) end; ++y)
                Loops<uint8_t>::weigh (pixelsOf (from, y), from.width, light.data(), 16, row<uint8_t> (to, 0, y));

            static thread_local std::vector<int16_t> colours;
            // Each row of colours takes its own two rows of pixels, one above and one below. A
            // band of 18 thus needs 36 + 2.
            constexpr int rowsNeeded = 2 * rowsInBand + 2;
            colours.resize ((size_t) (rowsNeeded * number));
            const int start = 2 * (int) first - 1;

            for (int plane = 1; plane <= 2; ++plane)
            {
                // Beyond the picture the nearest row is repeated. Rows at the border of two bands
                // are weighed in both, so no band waits for another. The second plane overwrites
                // the first, which has been mixed by then.
                for (int i = 0; i < 2 * (int) (end - first) + 2; ++i)
                    Loops<int16_t>::weighPairs (pixelsOf (from, juce::jlimit (0, from.height - 1, start + i)), number,
                                                (plane == 1 ? u : v).data(), colours.data() + i * number);

                // At the upper edge the first row counts for the one that is missing, too.
                constexpr int usual[] { 512, 1536, 1536, 512 }, upper[] { 0, 2048, 1536, 512 };

                for (auto y = (int) first; y < (int) end; ++y)
                {
                    // The last row is rounded in another way than the others, so it must be picked
                    // by its place in the picture and not in the band. For the first row, one
                    // product with 2048 also loses its lower bits only once, where 512 and 1536
                    // would lose them twice.
                    const auto mix = y == last ? Loops<uint8_t>::mixLastRows : Loops<uint8_t>::mixRows;
                    mix (colours.data() + 2 * (y - (int) first) * number, number, y == 0 ? upper : usual, number,
                         row<uint8_t> (to, plane, y));
                }
            }
        });
    }
}
