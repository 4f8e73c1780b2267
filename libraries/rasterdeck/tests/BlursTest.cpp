/*
 * Blurs pictures in place and compares them with a plain reference formula or with values worked
 * out by hand. Random pictures try sizes, radii and edges; tiny rows pin rounding and the
 * weighting of colour by alpha.
 */
#include <rasterdeck/tests/TestPictures.h>

using namespace CanvasFunctions;
using test::Pixels, test::plainBlur;

static Pixels alphas (const Pixels& pixels)
{
    Pixels result;
    for (auto p : pixels)
        result.push_back (p >> 24);
    return result;
}

TEST (Blurs, equalThePlainFormula)
{
    constexpr long width = 131, height = 67;
    // The pass count also picks the routine below, one for BoxBlur_32_LE and three for
    // FastBlur_32_LE. A radius of 10000 reaches far past both edges.
    for (bool opaque : { false, true })
        for (bool repeat : { true, false })
            for (auto [passes, rx, ry] : { std::tuple (1, 1, 1), { 3, 7, 0 }, { 3, 0, 4 }, { 3, 31, 32 }, { 1, 10000, 10000 } })
            {
                auto pixels = test::randomPixels (width * height, 31);
                for (auto& p : pixels)
                    p |= opaque ? 0xff000000 : 0;
                // Must come before the blur, which overwrites pixels.
                const auto wanted = plainBlur (pixels, width, height, passes, repeat, rx, ry);
                (passes == 1 ? BoxBlur_32_LE : FastBlur_32_LE) (pixels.data(), width, height, repeat, rx, ry);
                test::expectEqual (pixels, wanted,
                                   "radius " + std::to_string (rx) + ", " + std::to_string (ry) + (repeat ? " repeated" : "")
                                   + (opaque ? " opaque" : ""));
            }
}

TEST (Blurs, keepTheColourOfAShape)
{
    Pixels dot (7), fast;
    dot[3] = 0xffffffff;
    fast = dot;
    BoxBlur_32_LE (dot.data(), 7, 1, false, 1, 1);
    FastBlur_32_LE (fast.data(), 7, 1, false, 1, 1);
    EXPECT_EQ (alphas (dot), (Pixels { 0, 0, 85, 85, 85, 0, 0 }));
    // Three passes weigh the dot 1, 3, 6, 7, 6, 3, 1 of 27, so the middle is 255 * 7 / 27 = 66.
    EXPECT_EQ (alphas (fast), (Pixels { 9, 28, 57, 66, 57, 28, 9 }));
    for (auto p : fast)
        EXPECT_EQ (p & 0xffffff, 0xffffffu);

    Pixels edge { 0xff000000, 0xff000000, 0xffffffff, 0xffffffff };
    BoxBlur_32_LE (edge.data(), 4, 1, false, 1, 0);
    // Beyond the edge counts as transparent: the last alpha is 255 * 2 / 3 = 0xaa, while the
    // colour is averaged by alpha and stays white.
    EXPECT_EQ (edge, (Pixels { 0xaa000000, 0xff555555, 0xffaaaaaa, 0xaaffffff }));
}

TEST (Blurs, ofSingleChannels)
{
    Pixels row { 0xff808080, 0xff808080, 0x00808080, 0x00808080, 0x00808080 };
    auto channels = row;
    AlphaBlur_32_LE (row.data(), 5, 1, 1, 0);
    // As alpha falls from 255 to 170, the colour rises to 128 * 255 / 170 = 0xc0. Where alpha was
    // and stays 0, the colour is kept.
    EXPECT_EQ (row, (Pixels { 0xff808080, 0xaac0c0c0, 0x55000000, 0x00808080, 0x00808080 }));

    ChannelBlurArg arg { 1, 0, 0, 0, 0, 0, 0, 0, false };
    ChannelBlur_32_LE (channels.data(), 5, 1, arg);
    EXPECT_EQ (alphas (channels), (Pixels { 85, 113, 85, 38, 9 }));      // three passes, nothing beyond the edge
    EXPECT_EQ (channels[2] & 0xffffff, 0x808080u);
}

TEST (Blurs, sharpenWithTheThresholdTurnedRound)
{
    const Pixels edge { 0xff646464, 0xff646464, 0xff646464, 0xff646464, 0xffc8c8c8, 0xffc8c8c8, 0xffc8c8c8, 0xffc8c8c8 };
    Pixels sharp (8, 7), untouched (8, 7);
    UnsharpenMask (edge.data(), 8, 1, sharp.data(), 8, 1, 1, 0, 100);
    EXPECT_EQ (sharp, (Pixels { 0xff646464, 0xff646464, 0xff5e5e5e, 0xff464646, 0xffe6e6e6, 0xffcecece, 0xffc8c8c8, 0xffc8c8c8 }));
    // 4 by 2 has as many pixels as 8 by 1, but a target of another shape is left alone.
    UnsharpenMask (edge.data(), 8, 1, untouched.data(), 4, 2, 1, 0, 100);
    EXPECT_EQ (untouched, Pixels (8, 7));
}
