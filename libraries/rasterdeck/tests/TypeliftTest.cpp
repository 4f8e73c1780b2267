/*
 * Checks the body that PerformTypelift gives to a picture: its sides, fills and bevels. The tests
 * set up one config, change it step by step and pass it to lifted, so settings made earlier in a
 * test still apply further down. Bevels are judged by green alone, which serves for the grey
 * pictures used.
 */
#include <rasterdeck/Typelift.h>
#include <rasterdeck/tests/TestPictures.h>

using namespace pixel;
using test::Pixels;

// Picture and config are both copies: the kernel works in place on the local pixels, and the
// caller's config never points to them. The height follows from the size, so width mustn't be 0
// here.
static Pixels lifted (Pixels pixels, long width, StructTypeliftConfigParams_tag config)
{
    config.pixels = pixels.data();
    config.width = width;
    config.height = (long) pixels.size() / width;
    EXPECT_TRUE (Typelift::PerformTypelift (config));
    return pixels;
}

TEST (Typelift, givesAPixelDepth)
{
    Pixels pixels (11 * 11);
    pixels[5 * 11 + 5] = 0xff123456;
    StructTypeliftConfigParams_tag config { .depth = 3, .angle = 90, .fillColour = 0xffaabbcc };

    auto body = lifted (pixels, 11, config);
    // Row 5 from column 4 to 9: an empty pixel, the face, three pixels of depth, and an empty one
    // again.
    EXPECT_EQ (std::vector (body.begin() + 59, body.begin() + 65), (Pixels { 0, 0xff123456 , 0xffaabbcc, 0xffaabbcc, 0xffaabbcc, 0 }));

    config.opacity = 50;
    config.fillType = config.repeatedEdge;
    // The side takes over the colour of the edge pixel, at half opacity.
    EXPECT_EQ (lifted (pixels, 11, config)[5 * 11 + 6], 0x80123456);
    config.fill = config.fillsFaceAndDepth;
    config.fillType = config.solid;
    // The opacity is still 50, yet the filled face is expected opaque.
    EXPECT_EQ (lifted (pixels, 11, config)[5 * 11 + 5], 0xffaabbcc);
    config.depthOnly = true;
    EXPECT_EQ (lifted (pixels, 11, config)[5 * 11 + 5], 0u);

    config.width = 0;
    EXPECT_FALSE (Typelift::PerformTypelift (config));
}

TEST (Typelift, lightsItsBevels)
{
    StructTypeliftConfigParams_tag config { .shade = true, .highlightOn = true, .shadowOn = true, .highlightOperator = ScreenCompositeOp,
                                            .shadowOperator = MultiplyCompositeOp, .lightZ = 90, .bevelHeight = 6 };

    // Large enough for bands.
    const Pixels flat (600 * 500, 0xff808080);
    // A picture that fills its area has no edge to bevel, not even along the border.
    EXPECT_EQ (lifted (flat, 600, config), flat);

    Pixels square (60 * 60);
    for (size_t y = 15; y < 45; ++y)
        std::fill_n (square.begin() + (long) y * 60 + 15, 30, 0xff808080);
    config.depth = 4;
    config.angle = 90;
    config.fillColour = 0xff808080;
    const auto body = lifted (square, 60, config);
    const auto at = [&] (size_t x, size_t y) { return (int) green (body[y * 60 + x]); };
    // Rows 16 and 43 lie just inside the upper and lower edge of the square, which spans 15 to 44.
    // The upper bevel must be lit and the lower one shaded by more than 20 levels, while left and
    // right keep their grey.
    EXPECT_GT (at (30, 16), 128 + 20);
    EXPECT_LT (at (30, 43), 128 - 20);
    EXPECT_EQ (at (16, 30), 128);
    EXPECT_EQ (at (43, 30), 128);
    EXPECT_EQ (at (47, 30), 128);       // a side to the right

    config.effectOnly = true;
    // The centre is about 15 pixels from each edge, well beyond a bevel of 6, so no effect reaches
    // it.
    EXPECT_EQ (alpha (lifted (square, 60, config)[30 * 60 + 30]), 0);
}
