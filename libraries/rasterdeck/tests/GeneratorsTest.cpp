/*
 * Draws ramps, boards, grids, pattern fills and strokes into small buffers and reads back the
 * pixels where something should begin or end. Ramps change the colour of existing pixels and keep
 * their alpha, while boards and grids overwrite whole pixels. Pattern layouts with random parts
 * must be repeatable from their seeds.
 */
#include <rasterdeck/tests/TestPictures.h>
#include <toolkit/MemoryBudget.h>

using namespace CanvasFunctions;
using namespace pixel;
using test::Pixels;

TEST (Generators, rampsRunBetweenTheirColours)
{
    Pixels linear (720 * 2, 0x12345678), radial (100 * 100, 0x12345678);
    LinearColorRamp_32_LE (linear.data(), 720, 2, 0xff000000, 0xffffffff, 0, 100, 100);
    // The ramp is 100 pixels long and its middle lies 100 right of the centre at 360, so it runs
    // from 410 to 510. At 509 it has reached 255 * 99 / 100 = 252 = 0xfc.
    EXPECT_EQ (std::vector ({ linear[0], linear[410], linear[509], linear[510], linear[719] }),
               std::vector<uint32_t> ({ 0x12000000, 0x12000000, 0x12fcfcfc, 0x12ffffff, 0x12ffffff }));

    RadialColorRamp_32_LE (radial.data(), 100, 100, 0xff102030, 0xff405060, 50, 50, 40);
    // Index 5070 is 20 pixels from the centre, half the radius, and gets the mean of both colours;
    // the corner is beyond the radius and gets the outer one.
    EXPECT_EQ (std::vector ({ radial[5050], radial[5090], radial[5070], radial[0] }),
               std::vector<uint32_t> ({ 0x12102030, 0x12405060, 0x12283848, 0x12405060 }));

    const auto untouched = radial;
    // A centre outside the picture draws nothing, nor does the linear ramp with 2 as its last
    // number. The black passed here would show if they did.
    RadialColorRamp_32_LE (radial.data(), 100, 100, 0, 0, -50, 50, 40);
    LinearColorRamp_32_LE (radial.data(), 100, 100, 0, 0, 0, 0, 2);
    EXPECT_EQ (radial, untouched);
}

TEST (Generators, uprightRampsHaveRowsOfOneColour)
{
    // The sine and cosine of these angles aren't exact in floating point, and the error mustn't
    // shift the colour along a row.
    for (float angle : { 90.0f, 270.0f, -90.0f })
    {
        Pixels pixels (100 * 60, 0xff000000);
        LinearColorRamp_32_LE (pixels.data(), 100, 60, 0xff000000, 0xffffffff, angle, 0, 51);

        for (size_t y = 0; y < 60; ++y)
            EXPECT_EQ (std::count (pixels.begin() + (long) y * 100, pixels.begin() + (long) y * 100 + 100, pixels[y * 100]), 100) << angle;
    }
}

TEST (Generators, checkerBoardsAndGridsBeginAtTheirAnchor)
{
    Pixels pixels (60 * 60);
    const auto at = [&] (size_t x, size_t y) { return pixels[y * 60 + x]; };

    CheckerBoardArg board { 10, 10, 20, 15, 0, 0, 0xffaaaaaa, 0x80bbbbbb, 100 };
    CheckerBoard_32_LE (pixels.data(), 60, 60, board);
    // The first cell covers columns 10 to 29 and rows 10 to 24; the colours also alternate to the
    // left of the anchor.
    EXPECT_EQ (std::vector ({ at (10, 10), at (30, 10), at (30, 25), at (9, 10), at (29, 24) }),
               std::vector<uint32_t> ({ 0xffaaaaaa, 0x80bbbbbb, 0xffaaaaaa, 0x80bbbbbb, 0xffaaaaaa }));

    // Opacity is a percentage of 255 with the fraction cut off: 50 gives 127.
    for (auto [opacity, alpha] : { std::pair (100, 255), { 40, 102 }, { 50, 127 } })
    {
        GridArg grid { 10, 10, 20, 20, 0, 0, 4, 0xff112233, (int8_t) opacity, false };
        Grid_32_LE (pixels.data(), 60, 60, grid);
        const auto line = word (alpha, 0x11, 0x22, 0x33);
        // A line of 4 pixels is centred on its position: 10 covers 8 to 11, and the next one at 30
        // covers 28 to 31.
        EXPECT_EQ (std::vector ({ at (7, 0), at (8, 0), at (11, 0), at (12, 0), at (0, 28), at (0, 32) }),
                   std::vector<uint32_t> ({ 0, line, line, 0, line, 0 }));

        grid.invertGrid = true;
        Grid_32_LE (pixels.data(), 60, 60, grid);
        EXPECT_EQ (std::vector ({ at (7, 0), at (8, 0) }), std::vector<uint32_t> ({ line, 0 }));
    }
}

TEST (Generators, patternsFillTheirCells)
{
    const Pixels pattern { 0xffff0000, 0xff00ff00,      // red, green
                           0xff0000ff, 0xffffffff };    // blue, white
    const auto fill = [&] (PatternFillArg arg, float scale = 1, bool resampleFirst = false)
    {
        Pixels pixels (8 * 4);
        PatternFillEffect (pixels.data(), 8, 4, pattern.data(), 2, 2, arg, scale, resampleFirst, FILTER_BOX);
        return pixels;
    };

    PatternFillArg arg {};
    // Tile sizes are fractions of the picture, so cells are 4 by 4 here, and the 2 by 2 pattern is
    // centred in each with a pixel of space around it.
    arg._tileSizeX = 0.5f;
    arg._tileSizeY = 1;
    arg._scaleX = arg._scaleY = 1;
    const auto plain = fill (arg);
    const Pixels firstRows { 0, 0, 0, 0, 0, 0, 0, 0,  0, 0xffff0000, 0xff00ff00, 0, 0, 0xffff0000, 0xff00ff00, 0 };
    EXPECT_EQ (Pixels (plain.begin(), plain.begin() + 16), firstRows);

    arg._scaleX = -1;       // mirrored
    EXPECT_EQ (fill (arg)[9], 0xff00ff00);
    // Twice the size, the pattern fills its cell up to the corner.
    arg._scaleX = arg._scaleY = 2;
    EXPECT_EQ (fill (arg, 1, true), fill (arg, 1, true));
    EXPECT_EQ (fill (arg, 1, true)[0], 0xffff0000);
    EXPECT_EQ (fill (arg, 0), Pixels (32));

    // Layouts come back with their seed, whatever the number of threads.
    arg._scaleRandom = arg._rotationRandom = arg._offsetRandom = true;
    arg._rndSeedScale = 0.29f;
    arg._minScale = 0.5f;
    arg._maxScale = 2;
    arg._maxRotate = 180;
    arg._maxOffset = 2;
    const auto random = fill (arg);
    EXPECT_EQ (fill (arg), random);
    // Changing one seed is enough for another layout.
    arg._rndSeedRotate = 5;
    EXPECT_NE (fill (arg), random);
}

// A text of a stranger can have a tile for each pixel.
TEST (Generators, smallTilesTakeLittleMemory)
{
    const uint32_t dot = 0xffff0000;
    PatternFillArg arg {};
    arg._spaceX = arg._spaceY = 1;
    arg._scaleX = arg._scaleY = 1;
    Pixels pixels (1000 * 1000);
    // A million tiles share 16 MiB, so a list with more than about 16 bytes for each tile would
    // fail.
    const MemoryBudget budget (16 << 20);
    PatternFillEffect (pixels.data(), 1000, 1000, &dot, 1, 1, arg, 1, false, FILTER_BOX);
    EXPECT_GT (std::count (pixels.begin(), pixels.end(), dot), 990'000);
}

TEST (Generators, cropsAndStrokes)
{
    const Pixels white (20 * 20, 0xffffffff);
    // Turns row 10 into text: w is the picture, # pure red stroke, a dot is empty, and a question
    // mark is a blend that shouldn't occur.
    const auto picture = [&] (CropAndStrokeArg arg)
    {
        auto pixels = white;
        CropAndStroke (pixels.data(), 20, 20, arg);
        std::string row;
        for (size_t x = 0; x < 20; ++x)
            row += pixels[10 * 20 + x] == 0 ? '.' : pixels[10 * 20 + x] == 0xffffffff ? 'w' : pixels[10 * 20 + x] == 0xffff0000 ? '#' : '?';
        return row;
    };
    // The corners may come in reverse order; the 10 columns are moved so that their middle lies at
    // 13.
    EXPECT_EQ (picture ({ 15, 15, 5, 5, 13, 10, 1, 255, 0, 0, 100, 4, false, 0 }), "........wwwwwwwwww..");
    // The stroke of 4 straddles the edge. In mode 1 the picture hides its inner half, in mode 2
    // the stroke lies on top, and in mode 3 the inside is emptied.
    EXPECT_EQ (picture ({ 5, 5, 15, 15, 0, 0, 1, 255, 0, 0, 100, 4, true, 0 }), "...##wwwwwwwwww##...");
    EXPECT_EQ (picture ({ 5, 5, 15, 15, 0, 0, 2, 255, 0, 0, 100, 4, true, 0 }), "...####wwwwww####...");
    EXPECT_EQ (picture ({ 5, 5, 15, 15, 0, 0, 3, 255, 0, 0, 100, 4, true, 0 }), "...####......####...");
    // 100 as the last number brings the original picture back completely.
    EXPECT_EQ (picture ({ 5, 5, 15, 15, 0, 0, 3, 255, 0, 0, 100, 4, true, 100 }), "wwwwwwwwwwwwwwwwwwww");
}
