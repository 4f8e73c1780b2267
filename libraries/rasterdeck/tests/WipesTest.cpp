/*
 * Checks which pixels the linear, radial and block wipes take away. Each test starts from an
 * opaque picture of one colour made by wiped, whose kernel argument adds the settings to pixels,
 * width and height. The result is then read at chosen places or counted with visible.
 */
#include <rasterdeck/tests/TestPictures.h>

using namespace CanvasFunctions;
using namespace pixel;
using test::Pixels;

template <typename Kernel>
static Pixels wiped (long width, long height, Kernel kernel)
{
    Pixels pixels ((size_t) (width * height), 0xff123456);
    kernel (pixels.data(), width, height);
    return pixels;
}

static long visible (const Pixels& pixels)
{
    // A value above 0xffffff has some alpha, so pixels that are only partly wiped count as
    // visible.
    return std::count_if (pixels.begin(), pixels.end(), [] (uint32_t p) { return p > 0xffffff; });
}

TEST (Wipes, linear)
{
    const auto half = wiped (100, 4, [] (auto... f) { LinearWipe_32_LE (f..., 90, 50, 0, 0); });
    // Only alpha goes; the colour of wiped pixels has to stay. Looking at the first row is enough
    // for a vertical edge.
    for (size_t x = 0; x < 100; ++x)
        EXPECT_EQ (half[x], x < 50 ? 0x00123456 : 0xff123456) << x;

    // At the ends of the range the remaining settings mustn't matter: all 4000 pixels are gone, or
    // all are there.
    EXPECT_EQ (visible (wiped (100, 40, [] (auto... f) { LinearWipe_32_LE (f..., 33, 100, 7, 9); })), 0);
    EXPECT_EQ (visible (wiped (100, 40, [] (auto... f) { LinearWipe_32_LE (f..., 33, 0, 7, 9); })), 4000);
}

TEST (Wipes, radial)
{
    const auto at = [] (const Pixels& pixels, size_t x, size_t y) { return alpha (pixels[y * 40 + x]); };
    const auto wipe = [] (float completion, WipeDirection direction, int feather = 0)
    {
        return wiped (40, 40, [=] (auto... f) { RadialWipe_32_LE (f..., 20, 20, completion, feather, direction); });
    };

    // A quarter each: clockwise the upper right one, counterclockwise the upper left one; both take half of either.
    const auto clockwise = wipe (25, Clockwise), counterclockwise = wipe (25, Counterclockwise), both = wipe (50, Both);
    EXPECT_EQ (std::vector ({ at (clockwise, 25, 5), at (clockwise, 15, 5), at (clockwise, 25, 35) }), (std::vector { 0, 255, 255 }));
    EXPECT_EQ (std::vector ({ at (counterclockwise, 25, 5), at (counterclockwise, 15, 5), at (counterclockwise, 15, 35) }),
               (std::vector { 255, 0, 255 }));
    EXPECT_EQ (std::vector ({ at (both, 25, 5), at (both, 15, 5), at (both, 15, 35), at (both, 25, 35) }),
               (std::vector { 0, 0, 255, 255 }));

    // A feather must not leave a faint rest once the wipe is complete.
    for (auto direction : { Clockwise, Counterclockwise, Both })
        for (int feather : { 0, 5 })
            EXPECT_EQ (visible (wipe (100, direction, feather)), 0) << direction;
}

TEST (Wipes, blocksDissolveInTheirOrder)
{
    // Blocks of 30 x 20 make 4 columns and 3 rows here, the last ones cut off. Half of the 12
    // entries are used, 5, 0, 11, 3, 99 and 7; the 99 uses up a turn, so five blocks vanish.
    const int32_t order[] { 5, 0, 11, 3, 99, 7, 1, 2, 4, 6, 8, 9 };     // a number that is no block is passed over
    const auto pixels = wiped (100, 50, [&] (auto... f) { BlockDissolve_32_LE (f..., order, 50, 30, 20, 0, false); });
    std::string blocks;
    for (size_t y = 0; y < 50; y += 20)
        for (size_t x = 0; x < 100; x += 30)
            blocks += alpha (pixels[y * 100 + x]) == 254 ? 'o' : '.';
    EXPECT_EQ (blocks, ".oo.o.o.ooo.");
    // Without an order nothing is dissolved, whatever the completion.
    EXPECT_EQ (visible (wiped (100, 50, [&] (auto... f) { BlockDissolve_32_LE (f..., nullptr, 50, 30, 20, 0, false); })), 5000);
}
