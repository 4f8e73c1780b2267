/*
 * Checks shadows, glows, emboss and mosaic by two means. Where the outcome can be worked out by
 * hand, tiny pictures and literal colours are used. The large shadow test instead rebuilds the
 * shadow from shifting, BoxBlur_32_LE and the blend and matte kernels, and demands exact equality;
 * a change in the rounding of one of those kernels can therefore fail here too.
 */
#include <rasterdeck/tests/TestPictures.h>

using namespace CanvasFunctions;
using namespace pixel;
using test::Pixels;

TEST (Shadows, fallInTheirDirection)
{
    // Zero degrees points up and angles run clockwise. At 135 degrees a distance of 5 gives 5 *
    // 0.707 = 3.5 each way, expected as 4; straight up is expected as 4 and straight down as 5.
    for (auto [angle, dx, dy] : { std::tuple (135.0f, 4, 4), { 0.0f, 0, -4 }, { 90.0f, 5, 0 }, { 180.0f, 0, 5 } })
    {
        Pixels pixels (21 * 21);
        pixels[10 * 21 + 10] = 0xffffffff;
        DropShadowArg arg { angle, 5, 0, 0xff102030, 50, false, false };
        DropShadow_32_LE (pixels.data(), 21, 21, arg);
        EXPECT_EQ (pixels[10 * 21 + 10], 0xffffffff);
        // Half of 255, rounded up, is 128 or 0x80; the alpha given in the shadow's colour is the
        // full 255.
        EXPECT_EQ (pixels[(size_t) ((10 + dy) * 21 + 10 + dx)], 0x80102030) << angle;
    }
}

TEST (Shadows, equalTheKernelsTheyAreMadeOf)
{
    constexpr long width = 90, height = 70;
    const auto input = test::randomPixels (width * height, 41);
    const auto shadowOf = [&] (bool inverted)
    {
        Pixels shadow (input.size());
        for (long y = 0; y < height; ++y)
            for (long x = 0; x < width; ++x)
                if (y >= 4 && x >= 4)
                {
                    const auto a = alpha (input[(size_t) ((y - 4) * width + x - 4)]);
                    shadow[(size_t) (y * width + x)] = word (((inverted ? 255 - a : a) * 70 + 50) / 100, 16, 32, 48);
                }
        BoxBlur_32_LE (shadow.data(), width, height, false, 3, 3);
        // The blur divides colours by alpha again and drops them where alpha is 0, so the exact
        // shadow colour is put back, under transparent pixels as well.
        for (auto& p : shadow)
            p = (p & 0xff000000) | 0x102030;
        return shadow;
    };
    const auto cast = [&] (auto kernel, bool shadowOnly, bool knocksOut)
    {
        auto pixels = input;
        DropShadowArg arg { 135, 5, 3, 0x102030, 70, shadowOnly, knocksOut };
        kernel (pixels.data(), width, height, arg);
        return pixels;
    };

    auto wanted = shadowOf (false);
    test::expectEqual (cast (DropShadow_32_LE, true, false), wanted, "shadow");

    BlendFunctions::Blend_Normal_32_LE (wanted.data(), width, height, input.data(), 100, 0, 0, 0, 0, nullptr);
    // Knocking out is switched on here but must not show as long as the picture itself is drawn.
    test::expectEqual (cast (DropShadow_32_LE, false, true), wanted, "input over shadow");

    // Built anew, as the blend above has overwritten the first one.
    wanted = shadowOf (false);
    SetMatte_32_LE (wanted.data(), width, height, input.data(), width, height, AlphaChannel, true, false, true, Alpha, true, 0, 0, 0, 0);
    test::expectEqual (cast (DropShadow_32_LE, true, true), wanted, "knocked out");

    const auto inner = shadowOf (true);
    wanted = input;
    BlendFunctions::Blend_Stencil_Alpha_32_LE (wanted.data(), width, height, inner.data(), 100, 0, 0, 0, 0, nullptr);
    test::expectEqual (cast (InnerShadow_32_LE, true, false), wanted, "inner shadow");

    // An opaque picture has an inverted alpha of 0 throughout, so even a shadow at 100 percent
    // must leave it alone, right up to the borders.
    Pixels opaque (width * height, 0xff808080);
    DropShadowArg arg { 135, 5, 3, 0, 100, false, false };
    InnerShadow_32_LE (opaque.data(), width, height, arg);
    EXPECT_EQ (opaque, Pixels (width * height, 0xff808080));
}

// Without a blur the glow can be read off.
TEST (Glows, riseAroundTheThreshold)
{
    const auto glowing = [] (auto kernel, uint32_t p, GlowArg arg)
    {
        kernel (&p, 1, 1, arg);
        return p;
    };
    GlowArg arg { 50, 1, 0, 200, 0, 0, 0, 100, 0, false, CompositeOriginal::NONE, Dimension::BOTH };
    EXPECT_EQ (glowing (AlphaGlow_32_LE, 0x70ffffff, arg), 0x00c80000);            // 112 lies below the band, 143 above it
    EXPECT_EQ (glowing (AlphaGlow_32_LE, 0x8fffffff, arg), 0x8f006400);
    EXPECT_EQ (glowing (AlphaGlow_32_LE, 0x80ffffff, arg), word (66, 97, 52, 0));  // 52 percent of the way
    // Both pixels are opaque, so here the colour decides and not the alpha: red falls below the
    // threshold, white above it.
    EXPECT_EQ (glowing (ColorGlowAB_32_LE, 0xffff0000, arg), 0x00c80000);
    EXPECT_EQ (glowing (ColorGlowAB_32_LE, 0xffffffff, arg), 0xff006400);
    EXPECT_EQ (glowing (ColorGlow_32_LE, 0xff643200, arg), 0u);
    // The colour is stretched until its largest channel is 255, so green becomes 150 * 255 / 200 =
    // 191, and alpha shrinks to match: 128 * 200 / 255 = 100.
    EXPECT_EQ (glowing (ColorGlow_32_LE, 0x80c89600, arg), word (100, 255, 191, 0));

    arg.compositeOriginal = CompositeOriginal::ONTOP;
    EXPECT_EQ (glowing (AlphaGlow_32_LE, 0xff123456, arg), 0xff123456);
    arg.compositeOriginal = CompositeOriginal::BEHIND;
    EXPECT_EQ (glowing (AlphaGlow_32_LE, 0xff123456, arg), 0xff129856);            // added
}

TEST (Blocks, embossAndMosaic)
{
    Pixels flat (30 * 30, 0xff4080c0);
    Emboss_32_LE (flat.data(), 30, 30, 2, 1, 0);
    // The middle lies between two levels, so 127 and 128 both pass.
    for (auto channel : { red (flat[400]), green (flat[400]), blue (flat[400]) })
        EXPECT_NEAR (channel, 127.5, 0.6);

    const Pixels row { 0xff000000, 0xff0000ff, 0xff00ff00, 0x00ffffff, 0xff0000ff };
    const auto mosaic = [&] (int blocks, bool sharp)
    {
        auto pixels = row;
        Mosaic_32_LE (pixels.data(), 5, 1, blocks, 1, sharp);
        return pixels;
    };
    // Five pixels in two blocks make 2 + 3. The second has alpha (255 + 0 + 255) / 3 = 170 or
    // 0xaa, and its transparent white adds no colour. The sharp version takes one pixel per block,
    // here the second of each.
    EXPECT_EQ (mosaic (2, false), (Pixels { 0xff000080, 0xff000080, 0xaa008080, 0xaa008080, 0xaa008080 }));
    EXPECT_EQ (mosaic (2, true), (Pixels { 0xff0000ff, 0xff0000ff, 0x00ffffff, 0x00ffffff, 0x00ffffff }));
    // As many blocks as pixels change nothing, and neither do no blocks at all.
    EXPECT_EQ (mosaic (5, false), row);
    EXPECT_EQ (mosaic (0, false), row);
}
