/*
 * Turns YUV420P pictures into BGRA, with bicubic interpolation of the colours. The constructor
 * works out once, for each column and row, which four stored colours count and how much. For each
 * band of rows, convert then widens the colour rows it needs to full width, and mix blends four of
 * these for each row of pixels and adds the light. The tables don't change after construction, and
 * each thread has its own buffer, so bands can run side by side. Ask canConvert first: the loops
 * rely on even sides and a least size.
 */
#include <platform/media/PlanarColours.h>
#include <toolkit/Pixels.h>
#include <toolkit/WorkPool.h>

namespace media::ffmpeg
{
    namespace
    {
        template <typename Sample>
        struct Loops
        {
            // Each colour stands between two pixels.
            WIDEST_VECTORS static void widen (const Sample* from, int count, const int* onLeft, const int* onRight, int16_t* __restrict to)
            {
                const int l0 = onLeft[0], l1 = onLeft[1], l2 = onLeft[2], l3 = onLeft[3];
                const int r0 = onRight[0], r1 = onRight[1], r2 = onRight[2], r3 = onRight[3];

                for (int i = 0; i < count; ++i)
                {
                    // An even pixel starts at colour i and the odd one beside it at i + 1. The
                    // weights add up to 1 << 14, so a colour comes out 128 times as large: 128
                    // becomes 16384.
                    const int left = (from[i] * l0 + from[i + 1] * l1 + from[i + 2] * l2 + from[i + 3] * l3) >> 7;
                    const int right = (from[i + 1] * r0 + from[i + 2] * r1 + from[i + 3] * r2 + from[i + 4] * r3) >> 7;
                    constexpr int most = 32767;
                    // Bicubic weights overshoot at sharp edges, hence the limit. The remainder
                    // cuts a negative left value to its lower 16 bits, whose sign bits would
                    // otherwise cover the right one.
                    const auto pair = (uint32_t) (left < most ? left : most) % 65536 | (uint32_t) (right < most ? right : most) << 16;
                    std::memcpy (to + 2 * i, &pair, sizeof (pair));    // one store of 32 bits is quicker than two of 16
                }
            }

            // Too strong colours run over in the media library, too.
            WIDEST_VECTORS static void mix (const Sample* light, const int16_t* u, const int16_t* v, int stride, const int* weights,
                                            const int* matrix, int width, uint32_t* __restrict to)
            {
                const int16_t *u1 = u + stride, *u2 = u1 + stride, *u3 = u2 + stride;
                const int16_t *v1 = v + stride, *v2 = v1 + stride, *v3 = v2 + stride;
                const int w0 = weights[0], w1 = weights[1], w2 = weights[2], w3 = weights[3], black = matrix[1];
                const auto scale = (uint32_t) matrix[0], redOfV = (uint32_t) matrix[2], greenOfV = (uint32_t) matrix[3],
                    greenOfU = (uint32_t) matrix[4], blueOfU = (uint32_t) matrix[5];
                // Takes the middle of the colours away and adds half of 1 << 10 for rounding. A
                // neutral 16384 times weights of 4096 in all is 128 << 19, which leaves 0 after
                // the shift.
                constexpr int grey = (1 << 9) - (128 << 19), most = (1 << 30) - 1;

                for (int x = 0; x < width; ++x)
                {
                    const auto ownU = (uint32_t) ((grey + u[x] * w0 + u1[x] * w1 + u2[x] * w2 + u3[x] * w3) >> 10);
                    const auto ownV = (uint32_t) ((grey + v[x] * w0 + v1[x] * w1 + v2[x] * w2 + v3[x] * w3) >> 10);
                    // Unsigned numbers wrap around with a defined result, where signed ones would
                    // not. With limited range, light 235 gives (235 * 512 - 8192) * 9539 + (1 <<
                    // 21), and that shifted by 22 is 255; light 16 gives 0.
                    const auto own = (uint32_t) (light[x] * 512 - black) * scale + (1 << 21);
                    const auto r = (int) (own + ownV * redOfV), g = (int) (own + ownV * greenOfV + ownU * greenOfU),
                        b = (int) (own + ownU * blueOfU);
                    // Limiting comes before the shift: most >> 22 is 255, so a colour can't spill
                    // into its neighbour.
                    const auto red = (uint32_t) (r < 0 ? 0 : r > most ? most : r) >> 22;
                    const auto green = (uint32_t) (g < 0 ? 0 : g > most ? most : g) >> 22;
                    const auto blue = (uint32_t) (b < 0 ? 0 : b > most ? most : b) >> 22;
                    to[x] = 0xff000000 | red << 16 | green << 8 | blue;
                }
            }
        };

        // Bicubic, by the distance in quarters of a colour
        int64_t weightOf (int quarters)
        {
            // All is in fixed point, with 1 << 30 for a distance of one. At 7 quarters the cube's
            // product is about 5.4 * 2^60 and still fits; 8 quarters would reach 2^63 and
            // overflow. The common factor in the results falls away in placeOf, which divides by
            // their sum.
            constexpr int64_t unit = 1 << 24, strength = (int64_t) (0.6 * unit), near = 1 << 30;
            const int64_t d = quarters * near / 4, square = d * d / near, cube = square * d / near;
            return d < near ? (12 * unit - 6 * strength) * cube + (6 * strength - 18 * unit) * square + 6 * unit * near
                            : strength * (-6 * cube + 30 * square - 48 * d + 24 * near);
        }
    }

    bool PlanarColours::canConvert (const AVFrame& from, const AVFrame& to, int swscaleFlags)
    {
        // Half of 16 leaves 8 colours, enough for the four that placeOf needs and for the edges
        // that widen treats on their own.
        constexpr int accurate = SWS_ACCURATE_RND | SWS_FULL_CHR_H_INT, smallest = 16;
        return (swscaleFlags & accurate) == accurate && from.format == AV_PIX_FMT_YUV420P && to.format == AV_PIX_FMT_BGRA
            && from.width == to.width && from.height == to.height && from.width % 2 == 0 && from.height % 2 == 0
            && std::min (from.width, from.height) >= smallest;
    }

    PlanarColours::Place PlanarColours::placeOf (int pixel, int numColours, int one)
    {
        const bool isRight = pixel % 2 != 0;
        // Pixels 2k and 2k + 1 lie a quarter of a colour before and behind colour k. So the even
        // one is 7, 3, 1 and 5 quarters from colours k - 2 to k + 1, and the odd one 5, 1, 3 and 7
        // from k - 1 to k + 2.
        const int first = pixel / 2 - (isRight ? 1 : 2);
        std::array<int64_t, 4> weights { weightOf (isRight ? 5 : 7), weightOf (isRight ? 1 : 3), weightOf (isRight ? 3 : 1),
                                         weightOf (isRight ? 7 : 5) };

        if (! isRight && first < 0)    // the media library forgets this one
            weights[0] = 0;

        // Colours beyond the edge are those at the edge.
        Place place { juce::jlimit (0, numColours - 4, first), {} };
        std::array<int64_t, 4> inside {};

        // Weights that fall on the same edge colour are added up. With 8 colours, pixel 15 wants 6
        // to 9: place.first is 4, colour 6 goes to slot 2, and the other three weights meet in
        // slot 3.
        for (int i = 0; i < 4; ++i)
            inside[(size_t) (juce::jlimit (0, numColours - 1, first + i) - place.first)] += weights[(size_t) i];

        // The sum is taken after a weight may have been dropped, so the remaining ones are scaled
        // up to one again.
        const auto unit = (std::accumulate (weights.begin(), weights.end(), int64_t()) + one / 2) / one;
        int64_t rest = 0;

        for (size_t i = 0; i < 4; ++i)
        {
            // What rounding leaves over goes to the next weight, so that the four add up to
            // exactly one. For an odd pixel and 1 << 14 they are -1382, 14284, 3943 and -461,
            // together 16384. Rounding each alone could tint even areas.
            const auto wanted = inside[i] + rest;
            place.weights[i] = (int) ((wanted + (wanted >= 0 ? unit / 2 : -(unit / 2))) / unit);
            rest = wanted - place.weights[i] * unit;
        }

        return place;
    }

    PlanarColours::PlanarColours (int w, int h, const int* table, bool isFullRange) : width (w), height (h)
    {
        const auto rounded = [] (int64_t value) { return juce::jlimit (-0x7fff, 0x7fff, (int) ((value + (1 << 15)) >> 16)); };
        const auto colour = [&] (int64_t strength) { return rounded ((isFullRange ? strength * 224 / 255 : strength) * (1 << 13)); };
        const int64_t light = isFullRange ? 1 << 16 : (1 << 16) * 255 / 219, black = isFullRange ? 0 : 16 << 16;
        // The order is the one mix reads: scale, black, red of V, green of V, green of U, blue of
        // U. The two for green change their sign, since the table has them positive.
        matrix = { rounded (light * (1 << 13)), rounded (black * (1 << 9)), colour (table[0]), colour (-table[3]), colour (-table[2]),
                   colour (table[1]) };

        // Columns have two bits more than rows: mix sums products of values that are already 15
        // bits wide, and must stay within 32.
        for (int x = 0; x < width; ++x)
            columns.push_back (placeOf (x, width / 2, 1 << 14));

        for (int y = 0; y < height; ++y)
            rows.push_back (placeOf (y, height / 2, 1 << 12));
    }

    void PlanarColours::widen (const uint8_t* colours, int16_t* to) const
    {
        constexpr int edge = 4;
        const auto one = [&] (int x)
        {
            const auto& [first, weights] = columns[(size_t) x];
            to[x] = (int16_t) std::min (32767, std::inner_product (weights.begin(), weights.end(), colours + first, 0) >> 7);
        };

        // The outer four pixels on each side have weights of their own, because their colours may
        // lie beyond the edge.
        for (int x = 0; x < edge; ++x)
        {
            one (x);
            one (width - 1 - x);
        }

        // From here on, columns differ only by being even or odd, so those of 4 and 5 serve for
        // all. At width 16 this fills pixels 4 to 11 and reads colours 0 to 7, just up to the
        // last.
        Loops<uint8_t>::widen (colours, width / 2 - edge, columns[edge].weights.data(), columns[edge + 1].weights.data(), to + edge);
    }

    void PlanarColours::convert (const AVFrame& from, AVFrame& to) const
    {
        // 36 rows have 18 colours of their own and reach two further on either side. A change to
        // the band must keep its height even, or this sum no longer holds.
        constexpr int rowsInBand = 36, colourRows = rowsInBand / 2 + 4;

        inBands (height, rowsInBand, [&] (long start, long end)
        {
            static thread_local std::vector<int16_t> wide;
            const auto stride = (size_t) width;
            wide.resize (2 * colourRows * stride);
            auto *u = wide.data(), *v = u + colourRows * stride;
            // The first colour doesn't decrease from row to row, so the first and last row of the
            // band bound all that is needed. Neighbouring bands each widen the colour rows they
            // share.
            const int firstColour = rows[(size_t) start].first, endColour = rows[(size_t) end - 1].first + 4;

            for (int y = firstColour; y < endColour; ++y)
            {
                widen (from.data[1] + (ptrdiff_t) y * from.linesize[1], u + (size_t) (y - firstColour) * stride);
                widen (from.data[2] + (ptrdiff_t) y * from.linesize[2], v + (size_t) (y - firstColour) * stride);
            }

            for (auto y = (int) start; y < (int) end; ++y)
            {
                const auto& [first, weights] = rows[(size_t) y];
                // mix finds its four colour rows one stride apart from here.
                const auto place = (size_t) (first - firstColour) * stride;
                Loops<uint8_t>::mix (from.data[0] + (ptrdiff_t) y * from.linesize[0], u + place, v + place, width, weights.data(),
                                     matrix.data(), width, (uint32_t*) (to.data[0] + (ptrdiff_t) y * to.linesize[0]));
            }
        });
    }
}
