/*
 * Checks the blur and the filters on small pictures whose results can be worked out by hand, and
 * the blur also on random ones against the plain formula, bit for bit. The sharpening tests build
 * on the blur of one edge, 100 to 200, which the first test pins down: what they expect to be
 * added is the distance from those blurred values.
 */
#include <edgecrisp/tests/PlainGaussian.h>
#include <edgecrisp/UnsharpMask.h>
#include <testkit/TestKit.h>

using namespace edgecrisp;
using test::Pixels;

namespace
{
    Pixels greys (std::initializer_list<uint32_t> levels)
    {
        Pixels row;
        for (auto level : levels)
            row.push_back (0xff000000 | level * 0x010101);
        return row;
    }

    const auto edge = greys ({ 100, 100, 100, 100, 200, 200, 200, 200 });

    Pixels randomPicture (size_t count, bool opaque)
    {
        juce::Random random (5);
        Pixels pixels (count);
        for (size_t i = 0; i < count; ++i)
            pixels[i] = (uint32_t) random.nextInt() | (opaque || i % 700 < 90 ? 0xff000000 : 0);
        // Clears alpha in the first 120 of every 500 pixels but keeps their colours, so that long
        // runs without alpha occur besides runs of full alpha.
        for (size_t i = 0; i < count && ! opaque; ++i)
            if (i % 500 < 120)
                pixels[i] &= 0xffffff;
        return pixels;
    }
}

TEST (GaussianBlur, hasWeightsThatAddUp)
{
    EXPECT_EQ (GaussianKernel (1), (Pixels { 291, 3539, 15862, 26152, 15862, 3539, 291 }));
    EXPECT_EQ (GaussianKernel (0.1), (Pixels { 0, 65536, 0 }));

    Pixels row (8);
    GaussianBlur (edge.data(), row.data(), 8, 1, 1, 0);
    EXPECT_EQ (row, greys ({ 100, 100, 106, 130, 170, 194, 200, 200 }));
}

TEST (GaussianBlur, equalsThePlainFormula)
{
    // 219 is 13 * 16 + 11, so rows don't end with a whole group of 16 pixels.
    constexpr long width = 219, height = 130;
    for (bool opaque : { true, false })
        for (auto [radiusX, radiusY] : { std::pair (1.0, 1.0), { 4.3, 0.0 }, { 0.0, 2.5 }, { 60.0, 90.0 } })
        {
            auto pixels = randomPicture (width * height, opaque);
            // Taken first, as the blur then overwrites its own source.
            auto wanted = test::plainGaussian (pixels, width, height, radiusX, radiusY);
            GaussianBlur (pixels.data(), pixels.data(), width, height, radiusX, radiusY);

            const auto [found, expected] = std::mismatch (pixels.begin(), pixels.end(), wanted.begin());
            EXPECT_TRUE (found == pixels.end()) << opaque << radiusX << " at " << found - pixels.begin() << std::hex << ": " << *found
                                                << ", not " << *expected;
        }
}

TEST (UnsharpMask, sharpensEdgesAboveTheThreshold)
{
    const auto sharpened = [] (const Pixels& source, double radius, int threshold, int strength)
    {
        Pixels row (source.size());
        UnsharpMask (source.data(), row.data(), (long) source.size(), 1, radius, radius, threshold, strength);
        return row;
    };
    // The blur has 106 and 130 before the edge: 100 - 6 = 94 and 100 - 30 = 70.
    EXPECT_EQ (sharpened (edge, 1, 255, 256), greys ({ 100, 100, 94, 70, 230, 206, 200, 200 }));
    EXPECT_EQ (sharpened (edge, 1, 250, 90), greys ({ 100, 100, 98, 89, 211, 202, 200, 200 }));
    EXPECT_EQ (sharpened (edge, 1, 255, 0), edge);
    EXPECT_EQ (sharpened (edge, 0, 255, 256), edge);
    // Only a difference of 255 would do here, and the largest is 30.
    EXPECT_EQ (sharpened (edge, 1, 0, 256), edge);

    // A wipe or a matte after it may show them again.
    const Pixels hidden (8, 0x00808080);
    EXPECT_EQ (sharpened (hidden, 1, 255, 256), hidden);
}

TEST (FieldFilters, mixChannelsAndRows)
{
    uint32_t pixel = 0x80402010;
    // Red comes from blue, green is 0x40 + 0x20, and blue is twice the alpha, 0x100, cut to 0xff.
    MixChannels (&pixel, 1, 1, { { 256, 0, 0, 0 }, { 0, 0, 0, 256 }, { 0, 256, 256, 0 }, { 512, 0, 0, 0 } });
    EXPECT_EQ (pixel, 0x801060ff);

    Pixels column { 0xff000000, 0xff0000ff, 0xff000000 };
    Deflicker (column.data(), 1, 3);
    EXPECT_EQ (column, (Pixels { 0xff000040, 0xff000080, 0xff000040 }));
}
