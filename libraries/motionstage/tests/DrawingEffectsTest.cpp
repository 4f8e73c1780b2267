// Effects that draw, move or take away pixels.
#include <motionstage/effects/stylize/BevelEffect.h>
#include "EffectTable.h"

namespace
{
    using namespace test;

    constexpr uint32_t blue = 0xff0000ff, red = 0xffff0000;

    // The pixel at (x, y) becomes f (x, y, picture).
    template <typename Function>
    Formula places (Function f)
    {
        // Results go into a new picture while f reads the old one, so f may look at any pixel,
        // including those already done. f is held by value because the formula lives on after this
        // call.
        return [f] (const Picture& p)
        {
            Picture result;

            // Rows have to be the outer loop: pixels are only appended, and at expects them at y *
            // width + x.
            for (int y = 0; y < height; ++y)
                for (int x = 0; x < width; ++x)
                    result.push_back (f (x, y, p));

            return result;
        };
    }

    // Reads a pixel as if the picture were repeated on all sides. In C++ the remainder of a
    // negative number is negative, so ten widths or heights are added first: with a width of 11, x
    // = -3 becomes 107 % 11 = 8. This works down to ten pictures to the left or above.
    uint32_t at (const Picture& p, int x, int y)
    {
        return p[(size_t) ((y + 10 * height) % height * width + (x + 10 * width) % width)];
    }

    // Makes a formula of a kernel function that takes its settings as one struct. Each run gets a
    // fresh copy, since the captured arg is const inside the lambda and changes made by the
    // function mustn't reach the next run.
    template <typename Kernel, typename Arg>
    Formula with (Kernel function, Arg arg)
    {
        return kernel ([=] (Canvas& c) { auto own = arg; c.run (function, own); });
    }

    // The picture goes 3 to the right and 2 up, so each pixel is fetched from 3 to the left and 2
    // below, and what leaves on one side comes in on the other. That is why the case with a shift
    // of width + 3.5 expects the same picture: the full width has no effect and the half pixel is
    // dropped.
    const Formula moved = places ([] (int x, int y, auto& p) { return at (p, x - 3, y + 2); });

    // A board of cells of 3 x 2 whose corner is (1, 1), in blue
    const Formula board = places ([] (int x, int y, auto&) { return ((x + 5) / 3 + (y + 3) / 2) % 2 == 1 ? blue : 0; });
    // In board, the 5 and 3 are two cells less the corner, 2 * 3 - 1 and 2 * 2 - 1, which keeps
    // the sums positive. At (1, 1) the cells are 6 / 3 + 4 / 2 = 4, even and therefore empty; its
    // left neighbour has 5 / 3 + 2 = 3 and is blue. Corner and cell size here have to match these
    // numbers.
    const Settings boardSettings { { "Anchor", { 1, 1 } }, { "Size From", 3 }, { "#3", 3 }, { "#4", 2 }, { "Color", juce::Colour (blue) } };

    // Takes the settings by value, so boardSettings stays as it is for the next case. The
    // additions come last.
    Settings plus (Settings settings, const Settings& more)
    {
        settings.insert (settings.end(), more.begin(), more.end());
        return settings;
    }

    // Formulas and settings used here have to be defined above, as they are copied while the table
    // is built. Many expected numbers are converted settings: an opacity of 40 percent is alpha
    // 102, or 0x66; a glow threshold of 127.5 is 50 percent of 255; an emboss contrast of 32767
    // stands for 100, so 3300 becomes 10 and 328 becomes 1. Offsets of CG_Tile are percentages, so
    // 300.0 / width beyond the middle moves the picture by 3 pixels.
    const EffectCase cases[] =
    {
        { "ADBE Ramp", {}, unchanged },
        { "ADBE Ramp", { { "Ramp Shape", 1 }, { "Start Color", juce::Colours::black }, { "End Color", juce::Colours::white },
          { "Start of Ramp", { 2, 3 } }, { "End of Ramp", { 2, 13 } } },
          kernel ([] (Canvas& c) { c.run (CanvasFunctions::LinearColorRamp_32_LE, 0xff000000, 0xffffffff, 90.0f, 0, 10L); }) },
        { "ADBE Ramp", { { "Start Color", juce::Colour (red) }, { "End Color", juce::Colour (blue) }, { "Start of Ramp", { 5, 3 } },
          { "End of Ramp", { 8, 7 } }, { "Blend With Original", 0.5 } },
          withOriginal (50, kernel ([] (Canvas& c) { c.run (CanvasFunctions::RadialColorRamp_32_LE, red, blue, 5, 3, 4); })) },

        { "ADBE Checkerboard", {}, unchanged },
        { "ADBE Checkerboard", plus (boardSettings, { { "Blending Mode", 1 } }), board },
        { "ADBE Checkerboard", plus (boardSettings, { { "Blending Mode", 6 }, { "Opacity", 50 } }), [] (const Picture& p)
          {
              // The expected picture is put together with the canvas's own blending: the board is
              // multiplied onto the picture at half strength. This tests that the effect picks the
              // right mode and opacity, not the blending itself.
              Canvas canvas (p.data(), width, height);
              const Canvas pattern (board (p).data(), width, height);
              // The mode has to be set before Blend, which takes only the pattern and the opacity.
              canvas.SetBlendMode (BlendMultiply);
              canvas.Blend (&pattern, 50);
              // The pixels are copied out, because the canvas ends with this function.
              return Picture (canvas.getFrameBuffer(), canvas.getFrameBuffer() + p.size());
          } },
        { "ADBE Grid", {}, unchanged },
        { "ADBE Grid", { { "Corner", { 4, 3 } }, { "Color", juce::Colour (red) }, { "Opacity", 40 }, { "#7", 0 }, { "#8", 0 },
          { "Blending Mode", 1 } },
          places ([] (int x, int y, auto&) { return x % 4 == 0 || y % 3 == 0 ? 0x66ff0000 : 0; }) },
        { "ADBE Grid", { { "Size From", 2 }, { "#3", 4 }, { "Color", juce::Colour (red) }, { "Opacity", 100 }, { "#7", 0 }, { "#8", 0 },
          { "Blending Mode", 1 }, { "Invert Grid", true } },
          places ([] (int x, int y, auto&) { return x % 4 == 0 || y % 4 == 0 ? 0 : red; }) },

        { "ADBE Fill", {}, eachPixel ([] (uint32_t p) { return 0xffffff | (p >> 24) * 255 / 256 << 24; }) },
        { "ADBE Fill", { { "Color", juce::Colour (0x80ff0000) }, { "Opacity", 0.5 } },
          eachPixel ([] (uint32_t p) { return 0xff0000 | (p >> 24) * 128 / 256 << 24; }) },

        { "ADBE Linear Wipe", {}, unchanged },
        { "ADBE Linear Wipe", { { "Transition Completion", 100 }, { "Wipe Angle", 90 } },
          eachPixel ([] (uint32_t p) { return p & 0xffffff; }) },
        { "ADBE Linear Wipe", { { "Transition Completion", 50.5 }, { "Wipe Angle", -90 }, { "Feather", 2 } },
          kernel ([] (Canvas& c) { c.run (CanvasFunctions::LinearWipe_32_LE, 270.0f, 50, 3, 3); }) },
        { "ADBE Radial Wipe", { { "Transition Completion", 50 } }, unchanged },
        { "ADBE Radial Wipe", { { "Transition Completion", 50 }, { "Wipe", 2 }, { "Wipe Center", { 5.5, 3.5 } }, { "Feather", 1 } },
          kernel ([] (Canvas& c) { c.run (CanvasFunctions::RadialWipe_32_LE, 5L, 3L, 50.0f, 1, Counterclockwise); }) },
        { "ADBE Radial Wipe", { { "Transition Completion", 100 }, { "Wipe", 1 } }, eachPixel ([] (uint32_t p) { return p & 0xffffff; }) },
        { "ADBE Block Dissolve", { { "Transition Completion", 50 } }, unchanged },
        { "ADBE Block Dissolve", { { "Transition Completion", 100 }, { "Block Width", 3 }, { "Block Height", 2 } },
          eachPixel ([] (uint32_t p) { return p & 0xffffff; }) },

        { "ADBE Glo2", {}, unchanged },
        { "ADBE Glo2", { { "Glow Based On", 1 }, { "Glow Threshold", 127.5 }, { "Glow Radius", 1 }, { "Glow Intensity", 0.5 },
          { "Composite Original", 1 },
                         { "#11", juce::Colour (1, 2, 3) }, { "#12", juce::Colour (4, 5, 6) }, { "Glow Dimensions", 1 } },
          with (CanvasFunctions::AlphaGlow_32_LE,
                GlowArg { 50, 0.5f, 1, 1, 2, 3, 4, 5, 6, false, CompositeOriginal::ONTOP, Dimension::BOTH }) },
        { "ADBE Glo2", { { "Glow Based On", 2 }, { "Glow Colors", 1 }, { "Glow Radius", 2 }, { "Glow Intensity", 2 },
                         { "Composite Original", 2 },
          { "Glow Dimensions", 2 } },
          with (CanvasFunctions::ColorGlow_32_LE,
                GlowArg { 0, 2, 2, 0, 0, 0, 0, 0, 0, true, CompositeOriginal::BEHIND, Dimension::HORIZONTAL }) },
        { "ADBE Glo2", { { "Glow Based On", 2 }, { "Glow Colors", 2 }, { "#11", juce::Colour (red) }, { "#12", juce::Colour (blue) },
          { "Glow Intensity", 1 }, { "Composite Original", 3 }, { "Glow Dimensions", 3 } },
          with (CanvasFunctions::ColorGlowAB_32_LE,
                GlowArg { 0, 1, 0, 255, 0, 0, 0, 0, 255, false, CompositeOriginal::NONE, Dimension::VERTICAL }) },

        { "ADBE Emboss", {}, unchanged },
        { "ADBE Emboss", { { "Contrast", 328 } }, kernel ([] (Canvas& c) { c.run (CanvasFunctions::Emboss_32_LE, 0L, 0L, (short) 1); }) },
        { "ADBE Emboss", { { "Relief", 1 }, { "Direction", 180 }, { "Contrast", 32767 } },
          kernel ([] (Canvas& c) { c.run (CanvasFunctions::Emboss_32_LE, -2L, 0L, (short) 100); }) },
        { "ADBE Emboss", { { "Relief", 1 }, { "Direction", 90 }, { "Contrast", 3300 }, { "Blend With Original", 30 } },
          withOriginal (30, kernel ([] (Canvas& c) { c.run (CanvasFunctions::Emboss_32_LE, 0L, 2L, (short) 10); })) },
        { "ADBE Mosaic", {}, unchanged },
        { "ADBE Mosaic", { { "Horizontal Blocks", 11 }, { "Vertical Blocks", 7 } }, unchanged },
        { "ADBE Mosaic", { { "Horizontal Blocks", 1 }, { "Vertical Blocks", 1 }, { "Sharp Colors", true } },
          kernel ([] (Canvas& c) { c.run (CanvasFunctions::Mosaic_32_LE, 1, 1, true); }) },

        { "ADBE Drop Shadow", {}, with (CanvasFunctions::DropShadow_32_LE, DropShadowArg { 135, 5, 0, 0xff000000, 50, false, false }) },
        { "ADBE Drop Shadow", { { "Shadow Color", juce::Colour (0x00ff0000) }, { "Direction", 90 }, { "Distance", 2 }, { "Opacity", 100 },
          { "Shadow Only", true } },
          places ([] (int x, int y, auto& p) { return 0xff0000 | (x < 2 ? 0 : at (p, x - 2, y) & 0xff000000); }) },
        { "Inner Shadow", {}, with (CanvasFunctions::InnerShadow_32_LE, DropShadowArg { 135, 100, 37, 0xffc58c09, 100, false, false }) },
        { "Inner Shadow", { { "Distance", 1 }, { "Softness", 2.5 }, { "Opacity", 70 } },
          with (CanvasFunctions::InnerShadow_32_LE, DropShadowArg { 135, 1, 1, 0xffc58c09, 70, false, false }) },

        { "Power Bevel", {}, unchanged },
        { "Extrude", {}, unchanged },
        { "Power Stroke", {}, unchanged },

        { "ADBE GROW BOUNDS", { { "Pixels", 2 } }, unchanged },
        { "ADBE Offset", {}, unchanged },
        { "ADBE Offset", { { "Shift Center To", { width + 3.5, -2 } } }, moved },
        { "ADBE Offset", { { "Shift Center To", { 3, -2 } }, { "Composite with Original", 60 } }, withOriginal (60, moved) },
        { "ADBE Tile", {}, kernel ([] (Canvas& c) { c.run (CanvasFunctions::MotionTile_32_LE, -2L, -1L, 50, 50); }) },
        { "Motion Tile", { { "Tile Center", { 5.5, 3.5 } }, { "Tile Width", 100 }, { "Tile Height", 100 } }, unchanged },
        { "ADBE Tile", { { "Tile Width", 0 } }, unchanged },
        { "ADBE Mirror", {}, kernel ([] (Canvas& c) { c.run (CanvasFunctions::Mirror_32_LE, 0L, 0L, 0.0f); }) },
        { "ADBE Mirror", { { "Reflection Center", { 5, 0 } } },
          places ([] (int x, int y, auto& p) { return at (p, x > 5 ? 10 - x : x, y); }) },

        { "CG_Tile", {}, unchanged },
        { "CG_Tile", { { "Flip", 2 } }, places ([] (int x, int y, auto& p) { return at (p, width - 1 - x, y); }) },
        { "CG_Tile", { { "Flip", 4 }, { "Offset", { 50 + 300.0 / width, 50 } } },
          places ([] (int x, int y, auto& p) { return at (p, width - 1 - (x - 3), height - 1 - y); }) },
        { "CG_Tile", { { "Scale", { true, 1, 1 } } }, unchanged },
        { "CG_CropAndStroke", {}, eachPixel ([] (uint32_t) { return 0; }) },
        { "CG_CropAndStroke", { { "Start Point", { 2, 1 } }, { "End Point", { 6, 5 } }, { "Pan", { 6, 3 } } },
          places ([] (int x, int y, auto& p) { return x > 2 && x < 7 && y > 0 && y < 5 ? at (p, x - 1, y) : 0; }) },
        { "CG_CropAndStroke", { { "Start Point", { 2, 1 } }, { "End Point", { 6, 5 } }, { "Enable Stroke", true }, { "Thickness", 2 },
          { "Opacity", 100 }, { "Composite", 3 }, { "Color", juce::Colour (red) } },
          places ([] (int x, int y, auto&) { return x < 1 || x > 6 || y > 5 || (x > 2 && x < 5 && y > 1 && y < 4) ? 0 : red; }) },
    };
}

// Two of the last cases are worth tracing before changing them. With the mirror at x = 5, a pixel
// to the right of it reads from 10 - x, so 7 shows what is at 3. The stroke of thickness 2 lies
// half inside and half outside the rectangle: it covers x from 1 to 6 and y from 0 to 5, leaving a
// hole at x 3 to 4 and y 2 to 3.
TEST (EffectFormulas, Drawing)      { expectFormulas (cases); }

// A preview draws a layer at half its size; then all lengths and places are halved too.
TEST (EffectFormulas, ArePreviewedAsTheyAreRendered)
{
    // One effect to be drawn twice. Settings in plain don't depend on the size of the picture and
    // are the same both times, while those in lengths are multiplied by the scale. Single numbers
    // use only x and leave y at 0.
    struct Case
    {
        const char* effect;
        Settings plain;
        std::vector<std::pair<const char*, juce::Point<double>>> lengths;       // as the picture at half its size needs them
    };

    // Every length or place an effect has in a row must be listed under lengths, not plain, or the
    // two pictures would differ. The settings also have to leave a visible mark on the small test
    // picture, since a row whose effect changes nothing fails the second check below.
    const Case all[]
    {
        { "ADBE Fast Blur", { { "Blur Dimensions", 1 } }, { { "Blurriness", { 4, 0 } } } },
        { "ADBE Box Blur", { { "Blur Dimensions", 1 } }, { { "Blur Radius", { 2, 0 } } } },
        { "ADBE Channel Blur", { { "Blur Dimensions", 1 } }, { { "Red Blurriness", { 2, 0 } }, { "Alpha Blurriness", { 1, 0 } } } },
        { "ADBE Glo2", { { "Glow Based On", 1 }, { "Glow Intensity", 0.5 }, { "Composite Original", 1 }, { "Glow Dimensions", 1 } },
          { { "Glow Radius", { 2, 0 } } } },
        { "ADBE Emboss", { { "Contrast", 8000 } }, { { "Relief", { 1, 0 } } } },
        { "ADBE Ramp", { { "Ramp Shape", 1 }, { "End Color", juce::Colours::white } },
          { { "Start of Ramp", { 1, 1 } }, { "End of Ramp", { 5, 9 } } } },
        { "ADBE Ramp", { { "Ramp Shape", 2 }, { "End Color", juce::Colours::white } },
          { { "Start of Ramp", { 5, 3 } }, { "End of Ramp", { 8, 7 } } } },
        { "ADBE Checkerboard", { { "Size From", 3 }, { "Color", juce::Colour (blue) }, { "Blending Mode", 1 } },
          { { "Anchor", { 1, 1 } }, { "#3", { 3, 0 } }, { "#4", { 2, 0 } }, { "#6", { 1, 0 } } } },
        { "ADBE Grid", { { "Size From", 1 }, { "Color", juce::Colour (red) }, { "Opacity", 100 }, { "Blending Mode", 1 } },
          { { "Anchor", { 1, 1 } }, { "Corner", { 6, 5 } }, { "Border", { 2, 0 } }, { "#7", { 1, 0 } }, { "#8", { 0, 0 } } } },
        { "ADBE Linear Wipe", { { "Transition Completion", 50 } }, { { "Feather", { 2, 0 } } } },
        { "ADBE Radial Wipe", { { "Transition Completion", 40 }, { "Wipe", 1 } },
          { { "Wipe Center", { 5, 3 } }, { "Feather", { 1, 0 } } } },
        { "ADBE Block Dissolve", { { "Transition Completion", 50 } },
          { { "Block Width", { 3, 0 } }, { "Block Height", { 2, 0 } }, { "Feather", { 1, 0 } } } },
        { "ADBE GROW BOUNDS", {}, { { "Pixels", { 2, 0 } } } },
        { "ADBE Mirror", {}, { { "Reflection Center", { 5, 3 } } } },
        { "ADBE Tile", {}, { { "Tile Center", { 5, 3 } } } },
        { "ADBE Displacement Map", {}, { { "Max Horizontal Displacement", { 3, 0 } }, { "Max Vertical Displacement", { -2, 0 } } } },
        { "CG_CropAndStroke", { { "Enable Stroke", true }, { "Opacity", 100 }, { "Composite", 3 }, { "Color", juce::Colour (red) } },
          { { "Start Point", { 2, 1 } }, { "End Point", { 6, 5 } }, { "Thickness", { 2, 0 } } } },
        { "CG_CropAndStroke", {}, { { "Start Point", { 2, 1 } }, { "End Point", { 6, 5 } }, { "Pan", { 6, 3 } } } }
    };

    for (auto& c : all)
    {
        // Draws the same small picture with lengths made larger by scale and then tells the effect
        // that the picture is that many times smaller. Both should cancel out: a glow radius of 2
        // is set to 4 at scale 2 and halved again while rendering.
        const auto rendered = [&] (double scale)
        {
            // A new effect for each drawing, so that nothing kept from the first one can make the
            // second look right.
            const auto effect = makeEffect (c.effect, c.plain);

            for (auto& [name, length] : c.lengths)
                attributeOf (*effect, name).SetValue ({ length.x * scale, length.y * scale });

            Canvas canvas (original().data(), width, height);
            effect->render (canvas, { .scale = (float) scale });
            // The size is asked of the canvas after rendering, because an effect may enlarge it:
            // ADBE GROW BOUNDS adds a margin, and width * height would cut off the end of its
            // picture.
            return Picture (canvas.getFrameBuffer(), canvas.getFrameBuffer() + canvas.getWidth() * canvas.getHeight());
        };

        EXPECT_EQ (rendered (2), rendered (1)) << c.effect;
        // Without this, an effect that ignored its settings and did nothing would pass the
        // comparison above.
        EXPECT_NE (rendered (1), original()) << c.effect;
    }
}

TEST (EffectFormulas, GrowBoundsGivesLayersAMargin)
{
    const auto effect = makeEffect ("ADBE GROW BOUNDS", { { "Pixels", 2 } });
    Canvas canvas (original().data(), width, height);
    effect->render (canvas, {});
    // A margin of 2 on both sides adds 4. The sizes are asserted because the index below is only
    // right for a row of width + 4 pixels.
    ASSERT_EQ (canvas.getWidth(), width + 4);
    ASSERT_EQ (canvas.getHeight(), height + 4);
    // Row 2, column 2 of the larger picture is where the first pixel of the original has to be;
    // the corner of the margin is fully transparent.
    EXPECT_EQ (canvas.getFrameBuffer()[2 * (width + 4) + 2], original()[0]);
    EXPECT_EQ (canvas.getFrameBuffer()[0], 0u);
}

TEST (EffectFormulas, DissolvedBlocksStayAway)
{
    // Feather isn't set here, and the blocks are 3 x 2 pixels.
    const auto effect = makeEffect ("ADBE Block Dissolve", { { "Block Width", 3 }, { "Block Height", 2 } });
    auto before = Picture ((size_t) (width * height), 0xffffffff);

    // Goes through 10, 40, 70 and 100 percent. A pixel may only lose alpha from one step to the
    // next, so a block that has gone can't return, and each step has to change something.
    for (int percent = 10; percent <= 100; percent += 30)
    {
        attributeOf (*effect, "Transition Completion").SetValue (percent);
        auto picture = Picture (before.size(), 0xffffffff);
        // A new copy draws each step, so the blocks vanish in a steady order only if copies take
        // that order over from the effect. If each copy drew lots anew, blocks would come back
        // between two steps.
        effect->CreateCopy()->render (picture.data(), width, height);       // a film's copy in the order of the preview

        for (size_t i = 0; i < picture.size(); ++i)
            EXPECT_LE (picture[i] >> 24, before[i] >> 24);

        EXPECT_NE (picture, before);
        before = picture;
    }

    // A larger picture has more blocks.
    std::vector<uint32_t> large (100 * 100, 0xffffffff);
    // The effect still stands at 100 percent from the last step. Blocks of 3 x 2 make 34 columns
    // and 50 rows here, and all 1700 have to be covered by the order, or some would remain
    // visible.
    effect->render (large.data(), 100, 100);
    // A pixel above 0xffffff has some alpha left, whatever its colour.
    EXPECT_EQ (std::count_if (large.begin(), large.end(), [] (uint32_t p) { return p > 0xffffff; }), 0);
}

// As with layers, a name counts with or without its space but not in other capitals. Unknown and
// empty names both give 40, so a misspelt name in a file can't be told from a missing one.
TEST (BevelEffect, NamesOfBlendModes)
{
    const std::pair<const char*, int> known[]
    {
        { "Hard Light", 30 }, { "HardLight", 30 }, { "LinearLight", 34 }, { "hard light", 40 }, { "", 40 }, { "Copy Blue", 12 },
        { "Take Cyan", 14 }
    };

    for (auto [name, mode] : known)
        EXPECT_EQ (BevelEffect::GetBlendModeFromStr (name), mode) << name;

    EXPECT_EQ (BevelEffect::GetBlendModeNames().size(), 31);
}
