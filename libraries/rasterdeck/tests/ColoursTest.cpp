/*
 * Runs the colour adjustments on single pixels with known results, and through expectFormula
 * against plain formulas written out here. Adjustments that work by table have their table built
 * first, spot-checked, and then applied. The expected values also pin rounding, clamping and what
 * happens to alpha.
 */
#include <rasterdeck/ColourTables.h>
#include <rasterdeck/LookupTables.h>
#include <rasterdeck/tests/TestPictures.h>

using namespace CanvasFunctions;
using namespace pixel;
using test::clamped, test::expectFormula;

namespace
{
    // Runs a kernel on a picture of 1 by 1. The generic lambdas of the tests receive pointer,
    // width and height as f... and append their own settings.
    template <typename Kernel>
    uint32_t changed (uint32_t p, Kernel kernel)
    {
        kernel (&p, 1L, 1L);
        return p;
    }

    // Left unrounded, because the callers differ: the colorize formula cuts the fraction off,
    // while tint and toner round to the nearest level.
    float luminanceOf (uint32_t p)    { return REDTABLE[(size_t) red (p)] + GREENTABLE[(size_t) green (p)] + BLUETABLE[(size_t) blue (p)]; }
}

TEST (Curves, giveTheKnownValues)
{
    const auto adjusted = [] (short brightness, short contrast, uint32_t p, Channel channel = RGB)
    {
        return changed (p, [=] (auto... f) { AdjustBrightnessContrast_32_LE (f..., brightness, contrast, channel); });
    };
    // 100 + 10 = 110 = 0x6e; with RGB, the default, alpha stays at 0x40.
    EXPECT_EQ (adjusted (10, 0, 0x40646464), 0x406e6e6e);
    // Contrast pushes values away from the middle: 100 drops to 34 and 200 is clipped at 255. At
    // -100 they all meet at 128.
    EXPECT_EQ (adjusted (0, 50, 0x400064c8), 0x400022ff);
    EXPECT_EQ (adjusted (0, -100, 0x400064c8), 0x40808080);
    EXPECT_EQ (adjusted (10, 0, 0x40646464, Alpha), 0x4a646464);
    EXPECT_EQ (adjusted (10, 0, 0x40646464, Green), 0x40646e64);

    EXPECT_EQ (changed (0x10203040, [] (auto... f) { Invert_32_LE (f..., AllChannels); }), 0xefdfcfbf);
    EXPECT_EQ (changed (0x10203040, [] (auto... f) { Invert_32_LE (f..., RGB); }), 0x10dfcfbf);
    // Running from 255 down to 0 inverts the channel: 200 becomes 55 = 0x37.
    EXPECT_EQ (changed (0x1000c8ff, [] (auto... f) { LevelChannelInImage (f..., RGB, 255, 0); }), 0x10ff3700);

    ThresholdArg threshold { false, true, false, true, false, 0, 100, 0, 100, 127 };
    // Red 101 is above the limit of 100 and turns full; blue 100 is only equal to it and turns 0.
    // Green isn't selected and keeps 0x30.
    EXPECT_EQ (changed (0x10653064, [&] (auto... f) { Threshold_32_LE (f..., threshold); }), 0x10ff3000);
    threshold.modifyForLuminance = true;
    // One luminance, here about 70, now decides for the three channels together, so green goes
    // black too.
    EXPECT_EQ (changed (0x10653064, [&] (auto... f) { Threshold_32_LE (f..., threshold); }), 0x10000000);
}

TEST (Curves, levelsRunThroughBothTables)
{
    unsigned char input[256], output[256];
    CreateInputGradient_32_LE (input, 16, 235, 1.2f);
    CreateOutputGradient_32_LE (output, 20, 200);
    // 125 lies 109 / 219 of the way from 16 to 235; raised to 1 / 1.2 and times 255 that gives
    // 143.
    EXPECT_EQ (std::vector<int> ({ input[16], input[17], input[125], input[234], input[235] }), std::vector<int> ({ 0, 3, 143, 254, 255 }));
    EXPECT_EQ (std::vector<int> ({ output[0], output[128], output[255] }), std::vector<int> ({ 20, 110, 200 }));
    // The order matters: the input table is looked up first and its result indexes the output
    // table.
    expectFormula ("levels", [&] (auto... f) { Levels_32_LE (f..., input, output, RGB); },
                   [&] (uint32_t p) { return test::colours (p, [&] (int c) { return (int) output[input[c]]; }); });

    LevelsData curve {};
    for (int i = 0; i < 256; ++i)
        curve.inputval[i] = i, curve.outputval[i] = 300 - i;
    // The curve gives 300 for 0, which must be clamped to 255 and not wrap round; 100 becomes 200
    // = 0xc8.
    EXPECT_EQ (changed (0x10006496, [&] (auto... f) { ApplyCurvedLevels (f..., curve, RGB); }), 0x10ffc896);
}

TEST (ColourMaps, equalThePlainFormulas)
{
    ChannelMixerArg mixer { 120, -50, 30, 5, -200, 100, 0, 0, 33, 33, 33, -3, false };
    // The constant is a percentage of 256. It is added before the one division, so the fraction is
    // cut off only once: a grey of 100 gives (100 * 100 + 1280) / 100 = 112 in the first row.
    const auto mixed = [] (uint32_t p, int r, int g, int b, int constant)
    {
        return clamped ((red (p) * r + green (p) * g + blue (p) * b + 256 * constant) / 100);
    };

    expectFormula ("mixer", [&] (auto... f) { ChannelMixer_32_LE (f..., mixer); },
                   [=] (uint32_t p) { return word (alpha (p), mixed (p, 120, -50, 30, 5), mixed (p, -200, 100, 0, 0),
                                                   mixed (p, 33, 33, 33, -3)); });

    // Dark pixels run from black to the colour and light ones from the colour to white, meeting
    // near 128.
    const auto colorized = [] (uint32_t p, int c)
    {
        const auto l = (int) luminanceOf (p);
        return l <= 127 ? c * l / 128 : 255 - (255 - c) * (255 - l) / 128;
    };
    expectFormula ("colorize", [] (auto... f) { Colorize_32_LE (f..., 200, 17, 90); },
                   [=] (uint32_t p) { return word (alpha (p), colorized (p, 200), colorized (p, 17), colorized (p, 90)); });
    // The luminance 118.5 is cut to 118, and 255 * 118 / 128 = 235 = 0xeb.
    EXPECT_EQ (changed (0xffc86400, [] (auto... f) { Colorize_32_LE (f..., 255, 255, 255); }), 0xffebebeb);

    uint32_t tint[256], toner[256];
    CreateColorBufferForTint (tint, 0xff102030, 0xfffedcba);
    CreateColorBufferForCCToner (toner, 0xfffedcba, 0xff808182, 0xff102030);
    // The toner takes its colours from light to dark, the tint from dark to light. The middle
    // colour fills both 127 and 128, and the entries carry no alpha.
    EXPECT_EQ (std::vector ({ tint[0], tint[255], toner[0], toner[127], toner[128], toner[255] }),
               std::vector<uint32_t> ({ 0x102030, 0xfedcba, 0x102030, 0x808182, 0x808182, 0xfedcba }));

    const auto level = [] (uint32_t p) { return (size_t) (luminanceOf (p) + 0.5f); };
    // Percentages of table colour and pixel; the 50 rounds to the nearest.
    const auto tinted = [] (int m, int c) { return (m * 30 + c * 70 + 50) / 100; };
    expectFormula ("tint", [&] (auto... f) { Tint_32_LE (f..., tint, 30); }, [&] (uint32_t p)
    {
        const auto m = tint[level (p)];
        return word (alpha (p), tinted (red (m), red (p)), tinted (green (m), green (p)), tinted (blue (m), blue (p)));
    });
    expectFormula ("toner", [&] (auto... f) { CCToner_32_LE (f..., toner); },
                   [&] (uint32_t p) { return (p & 0xff000000) | toner[level (p)]; });
    // Takes a pixel count instead of width and height, so f... doesn't fit. The alpha of the
    // colour, 128, scales that of the pixel: 255 becomes 127.
    expectFormula ("replace", [] (uint32_t* p, long w, long h) { ColourReplace_32_LE (p, (unsigned long) (w * h), 0x80123456); },
                   [] (uint32_t p) { return 0x123456 | 128 * (p >> 24) / 256 << 24; });
}

TEST (ColourTables, leadEachColourToItsEntry)
{
    std::array<unsigned char, 256> r, g, b;
    juce::Random random (5);
    // Three different tables, so that swapped channels would show.
    for (auto* table : { &r, &g, &b })
        for (auto& entry : *table)
            entry = (unsigned char) random.nextInt (256);

    const ColourTables tables (r.data(), g.data(), b.data());
    expectFormula ("tables", [&] (auto... f) { tables.map (f...); },
                   [&] (uint32_t p) { return word (alpha (p), r[(size_t) red (p)], g[(size_t) green (p)], b[(size_t) blue (p)]); });
}

TEST (ColourBalance, shiftsShadowsMidtonesAndHighlights)
{
    unsigned char r[256], g[256], b[256];
    // One amount is set for each channel, each in another range: red in the shadows, green in the
    // midtones, blue in the highlights.
    ColorBalanceTableArg arg { r, g, b, 100, 0, 0, 0, 100, 0, 0, 0, -100 };
    CreateColorBalanceLookUpTable_32_LE (arg);
    EXPECT_EQ (std::vector<int> ({ r[64], g[128], b[200] }), std::vector<int> ({ 114, 194, 155 }));

    // Twice the HSL lightness; left undivided to lose no half steps.
    const auto lightness = [] (uint32_t p) { return std::max ({ red (p), green (p), blue (p) })
                                             + std::min ({ red (p), green (p), blue (p) }); };
    const auto balanced = changed (0xff204060, [&] (auto... f) { ColorBalance_32_LE (f..., r, g, b, true); });
    EXPECT_NE (balanced, 0xff204060);
    EXPECT_NEAR (lightness (balanced), lightness (0xff204060), 1);

    ColorBalanceTableArg neutral { r, g, b, 0, 0, 0, 0, 0, 0, 0, 0, 0 };
    // Rebuilds the same three arrays, which must now change nothing, with or without kept
    // lightness.
    CreateColorBalanceLookUpTable_32_LE (neutral);
    for (bool preserve : { true, false })
        expectFormula ("neutral balance", [&] (auto... f) { ColorBalance_32_LE (f..., r, g, b, preserve); }, [] (uint32_t p) { return p; });
}

TEST (HueSaturation, givesTheKnownValues)
{
    const auto turned = [] (uint32_t p, long hue, long saturation, long lightness, bool colorize, ChannelControl range = Masters)
    {
        return changed (p, [=] (auto... f) { HSVColorize_32_LE (f..., hue, saturation, lightness, colorize, range); });
    };
    // The channels spread round the grey of 128 by a quarter of 127, so 31 up and 31 down.
    EXPECT_EQ (turned (0xff808080, 0, 25, 0, true), word (255, 159, 97, 97));
    EXPECT_EQ (turned (0xff808080, 0, 100, 0, true), word (255, 255, 1, 1));
    EXPECT_EQ (turned (0xff808080, 0, 0, 0, true), word (255, 128, 128, 128));
    // Hue 30 is halfway from red to yellow, which leaves green in the middle.
    EXPECT_EQ (turned (0xff808080, 30, 50, 0, true), word (255, 191, 128, 65));

    EXPECT_EQ (turned (0xffff0000, 120, 0, 0, false), 0xff00ff00);
    // -960 degrees is 120 after three full turns.
    EXPECT_EQ (turned (0xffff0000, -240 - 720, 0, 0, false), 0xff00ff00);
    EXPECT_EQ (turned (0xff0080ff, 30, 0, 100, false, Yellows), 0xff0080ff);      // another hue
    EXPECT_EQ (turned (0xff808080, 30, 0, 100, false, Reds), 0xffffffff);         // a grey counts as red
    // The change fades over 30 degrees, of which this hue has passed 16: 14 degrees of the turn are left.
    EXPECT_EQ (turned (0xffff8000, -30, 0, 0, false, Reds), 0xffff4800);
    // The grey is the mean of the largest and smallest channel, (32 + 96) / 2 = 64, not the
    // luminance.
    EXPECT_EQ (turned (0xff204060, 0, -100, 0, false), 0xff404040);
    // A grey has no hue to strengthen.
    EXPECT_EQ (turned (0xff808080, 0, 100, 0, false), 0xff808080);
    expectFormula ("neutral", [] (auto... f) { HSVColorize_32_LE (f..., 0, 0, 0, false, Masters); }, [] (uint32_t p) { return p; });
}
