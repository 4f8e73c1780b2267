/*
 * Checks resampling, nearest-pixel scaling and the kernels that move pixels about. Rescale is held
 * against rescaledByFreeImage on pictures from softPicture, with one level per channel allowed for
 * rounding. The geometry tests are exact instead: numbers gives each pixel a value made from its
 * own index, so after a kernel has run, the value at a place tells which source pixel landed
 * there. Pictures are stored row by row without gaps, so a pixel is found at y * width + x.
 */
#include <rasterdeck/tests/TestPictures.h>

using namespace CanvasFunctions;
using test::Pixels, test::largestDifference, test::rescaledByFreeImage;

namespace
{
    // A smooth picture with soft alpha; noise would only show how each side rounds.
    Pixels softPicture (long width, long height, bool opaque)
    {
        Pixels pixels;
        for (long y = 0; y < height; ++y)
            for (long x = 0; x < width; ++x)
            {
                // The waves stay between 7 and 247, so a picture that isn't opaque has no alpha of
                // 0 or 255, and dividing by alpha is well defined at each pixel.
                const auto wave = [=] (double a, double b) { return (int) (127.5 + 120 * std::sin (a * (double) x + b * (double) y)); };
                pixels.push_back (pixel::word (opaque ? 255 : wave (0.03, 0.05), wave (0.2, 0), wave (0, 0.3), wave (0.1, 0.4)));
            }
        return pixels;
    }
}

TEST (Rescale, equalsFreeImageWithinOneLevel)
{
    const auto pixels = softPicture (97, 71, false);
    // The sizes cover reducing both ways, leaving the width as it is, enlarging, reducing one way
    // while enlarging the other, and a single pixel.
    for (auto filter : { FILTER_BOX, FILTER_BICUBIC, FILTER_BILINEAR, FILTER_BSPLINE, FILTER_CATMULLROM, FILTER_LANCZOS3 })
        for (auto [width, height] : { std::pair (40, 31), { 97, 20 }, { 200, 150 }, { 13, 160 }, { 1, 1 } })
        {
            const auto wanted = rescaledByFreeImage (pixels, 97, 71, width, height, filter);
            const auto found = Rescale (pixels.data(), 97, 71, width, height, filter, 4);
            EXPECT_LE (largestDifference (found.get(), wanted.data(), width * height), 1) << filter << ' ' << width << 'x' << height;
        }
    // A missing picture or an empty target must give a null result.
    EXPECT_EQ (Rescale (nullptr, 97, 71, 10, 10, FILTER_BOX, 4), nullptr);
    EXPECT_EQ (Rescale (pixels.data(), 97, 71, 0, 10, FILTER_BOX, 4), nullptr);
}

TEST (Rescale, keepsTheFormatOfImages)
{
    // Opaque, because an RGB image has no alpha to keep and both formats share one expected
    // picture.
    const auto pixels = softPicture (64, 48, true);
    for (auto format : { juce::Image::ARGB, juce::Image::RGB })
    {
        juce::Image image (format, 64, 48, true);
        for (int y = 0; y < 48; ++y)
            for (int x = 0; x < 64; ++x)
                image.setPixelAt (x, y, juce::Colour (pixels[(size_t) (y * 64 + x)]));

        const auto half = Rescale (image, 32, 24, FILTER_LANCZOS3);
        EXPECT_EQ (half.getFormat(), format);
        const auto wanted = rescaledByFreeImage (pixels, 64, 48, 32, 24, FILTER_LANCZOS3);
        const auto found = half.getPixelAt (7, 9).getARGB();
        EXPECT_LE (largestDifference (&found, &wanted[9 * 32 + 7], 1), 1);
    }
    EXPECT_TRUE (Rescale (juce::Image(), 10, 10, FILTER_BOX).isNull());
}

//==============================================================================
static Pixels numbers (long width, long height)
{
    Pixels pixels ((size_t) (width * height));
    // Pixel i becomes 0xff000000 + i, opaque as long as there are at most 2^24 pixels.
    std::iota (pixels.begin(), pixels.end(), 0xff000000);
    return pixels;
}

TEST (Geometry, scalesToTheNearestPixel)
{
    const Pixels row { 1, 2, 3 };
    Pixels two (2), ten (10);
    ScaleNN_32_LE (row.data(), 3, 1, 2, 1, two.data());
    // Places are rounded down: column 1 of 2 lies at 1 * 3 / 2 = 1.5 and takes column 1, not the 3
    // at the end.
    EXPECT_EQ (two, (Pixels { 1, 2 }));
    ScaleNN_32_LE (row.data(), 1, 1, 10, 1, ten.data());
    EXPECT_EQ (ten, Pixels (10, 1));

    Canvas canvas (numbers (10, 10).data(), 10, 10);
    canvas.scale (100, 50);
    // Each source pixel covers 10 x 5 target pixels: (99, 49) comes from (9, 9), (10, 4) from (1,
    // 0), and (9, 5) from (0, 1), which is number 10.
    EXPECT_EQ (canvas._frameData[49 * 100 + 99], 0xff000000 + 99);
    EXPECT_EQ (canvas._frameData[4 * 100 + 10], 0xff000000 + 1);
    EXPECT_EQ (canvas._frameData[5 * 100 + 9], 0xff000000 + 10);
}

TEST (Geometry, movesAndRepeatsPixels)
{
    constexpr long size = 100;
    const auto old = numbers (size, size);
    // Runs the kernel on a fresh copy and returns a lookup that owns the outcome. The
    // std::function is needed because each kernel gives a lambda of another type, while at is
    // assigned again and again.
    const auto moved = [&] (auto kernel) -> std::function<uint32_t (long, long)>
    {
        auto pixels = old;
        kernel (pixels.data(), size, size);
        return [pixels] (long x, long y) { return pixels[(size_t) (y * size + x)] - 0xff000000; };
    };

    auto at = moved ([] (auto... f) { Offset_32_LE (f..., 50, -30); });
    // Pixels pushed out on one side return on the other: (0, 0) comes from (-50, 30), which wraps
    // to (50, 30), number 3050.
    EXPECT_EQ (std::vector ({ at (0, 0), at (50, 0), at (49, 99) }), std::vector<uint32_t> ({ 3050, 3000, 2999 }));
    at = moved ([] (auto... f) { FlipHorizontal_32_LE (f...); });
    EXPECT_EQ (at (99, 7), 700u);
    at = moved ([] (auto... f) { FlipVertical_32_LE (f...); });
    EXPECT_EQ (at (7, 99), 7u);

    at = moved ([] (auto... f) { MotionTile_32_LE (f..., 10, 20, 50, 25); });       // tiles of 50 x 25, one from (10, 20) on
    // Each tile shows the whole picture at half the width and a quarter of the height. So (11,
    // 21), one step into a tile, shows (2, 4) or 402, and (9, 19), the end of the tile before,
    // shows (98, 96).
    EXPECT_EQ (std::vector ({ at (10, 20), at (11, 21), at (60, 45), at (9, 19) }), std::vector<uint32_t> ({ 0, 402, 0, 9698 }));

    // The left half over the right one, the upper one over the lower one; the line itself stays.
    at = moved ([] (auto... f) { Mirror_32_LE (f..., 40, 50, 0); });
    EXPECT_EQ (std::vector ({ at (40, 3), at (41, 3), at (80, 3) }), std::vector<uint32_t> ({ 340, 339, 300 }));
    // Column 81 would mirror column -1. Outside the picture the pixel is 0, from which the lookup
    // still subtracts 0xff000000.
    EXPECT_EQ (at (81, 3), 0u - 0xff000000);
    at = moved ([] (auto... f) { Mirror_32_LE (f..., 50, 50, 90); });
    EXPECT_EQ (std::vector ({ at (5, 49), at (5, 51), at (5, 99) }), std::vector<uint32_t> ({ 4905, 4905, 105 }));

    Pixels tiled (5 * 5, 9);
    const Pixels tile { 1, 2, 3, 4 };
    Tile (tiled.data(), 5, 5, tile.data(), 2, 2);
    EXPECT_EQ (tiled, (Pixels { 1, 2, 1, 2, 1,  3, 4, 3, 4, 3,  1, 2, 1, 2, 1,  3, 4, 3, 4, 3,  1, 2, 1, 2, 1 }));
    // A tile without width clears the target instead of leaving it alone.
    Tile (tiled.data(), 5, 5, tile.data(), 0, 2);
    EXPECT_EQ (tiled, Pixels (25, 0));
}

TEST (Geometry, displacesByAMap)
{
    // The map is a single pixel that applies to the whole row, so both pixels looked at are moved
    // by the same amount.
    const auto moved = [] (uint32_t map, int most, bool wrap)
    {
        auto pixels = numbers (200, 1);
        DisplacementMap_32_LE (pixels.data(), 200, 1, &map, 1, 1, RedChannel, most, NoChannel, 0, wrap);
        return std::vector { pixels[0], pixels[150] };
    };
    // Red 255 fetches from 99 (0x63) columns further on. For pixel 150 that is 249, outside the
    // row: 0 without wrapping, 249 - 200 = 49 (0x31) with it. Red 128 moves nothing, and neither
    // does a transparent map.
    EXPECT_EQ (moved (0xffffffff, 100, false), (std::vector<uint32_t> { 0xff000063, 0 }));
    EXPECT_EQ (moved (0xffffffff, 100, true), (std::vector<uint32_t> { 0xff000063, 0xff000031 }));
    EXPECT_EQ (moved (0xff808080, 100, true), (std::vector<uint32_t> { 0xff000000, 0xff000096 }));
    EXPECT_EQ (moved (0x00ffffff, 100, true), (std::vector<uint32_t> { 0xff000000, 0xff000096 }));
}
