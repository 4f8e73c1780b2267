/*
 * Holds the blend functions to formulas written for one pixel, where d is the pixel below and s
 * the one above. A table pairs the functions with their formulas; most of these supply just the
 * blended colour, and a shared step mixes it in by alpha and opacity. One test runs the table over
 * random pictures at several opacities. The others fix known values, clipping at the borders, the
 * noise of dissolve and the choice of a function by mode. Integer divisions drop fractions unless
 * a half is added first, and the results must match exactly.
 */
#include <rasterdeck/tests/TestPictures.h>
#include <rasterdeck/CgRandom.h>
#include <rasterdeck/LookupTables.h>

using namespace BlendFunctions;

namespace
{
    // The formulas as they are written down, one channel and one pixel at a time.
    int clamp (int v)    { return std::clamp (v, 0, 255); }

    // Black above gives 0 whatever lies below, which also avoids dividing by 0. For d 100 and s
    // 200: 155 * 255 / 200 = 197, so 58.
    int burn (int d, int s)        { return s == 0 ? 0 : std::max (0, 255 - (255 - d) * 255 / s); }
    // White above gives 255 even over black, again ahead of a division by 0.
    int dodge (int d, int s)       { return s == 255 ? 255 : std::min (255, d * 255 / (255 - s)); }
    int multiply (int d, int s)    { return d * s / 255; }
    int screen (int d, int s)      { return 255 - (255 - d) * (255 - s) / 255; }
    // Multiplies below 128 and screens from there on: 100 under 200 gives 255 - 66 = 189. Overlay
    // is the same formula with the two pixels swapped.
    int hard (int d, int s)        { return s < 128 ? 2 * d * s / 255 : 255 - 2 * (255 - d) * (255 - s) / 255; }

    using Rgb = std::array<int, 3>;
    using ChannelFormula = int (*) (int, int);
    using ColourFormula = Rgb (*) (Rgb, Rgb);

    Rgb split (uint32_t p)    { return { (int) (p >> 16 & 255), (int) (p >> 8 & 255), (int) (p & 255) }; }
    // Weights in hundredths with rounding. luma below uses thousandths and drops the fraction, so
    // the two are not interchangeable.
    int lum (Rgb c)           { return (30 * c[0] + 59 * c[1] + 11 * c[2] + 50) / 100; }
    int sat (Rgb c)           { return std::max ({ c[0], c[1], c[2] }) - std::min ({ c[0], c[1], c[2] }); }

    // Moves the lowest channel to 0 and the highest to s, with the middle one in proportion. { 20,
    // 60, 220 } with s 150 becomes { 0, 30, 150 }. A grey has no spread to divide by and becomes
    // black; setLum then gives it its brightness.
    Rgb setSat (Rgb c, int s)
    {
        const auto n = std::min ({ c[0], c[1], c[2] }), old = sat (c);
        for (auto& v : c)
            v = old == 0 ? 0 : (v - n) * s / old;
        return c;
    }

    Rgb setLum (Rgb c, int l)
    {
        // Shifting all channels alike keeps their spread. { 0, 30, 150 } has luminosity 34, so for
        // l 125 it moves by 91 to { 91, 121, 241 }.
        const auto d = l - lum (c);
        for (auto& v : c)
            v += d;

        // Taken after the shift and held fixed, because the loop overwrites the channels they come
        // from.
        const auto n = std::min ({ c[0], c[1], c[2] }), x = std::max ({ c[0], c[1], c[2] });
        // A colour out of range is drawn towards its grey l until the outermost channel touches 0
        // or 255. { 79, 119, 279 } with l 125 becomes { 87, 120, 255 }. The spread is at most 255,
        // so both ends cannot be exceeded at once, and neither divisor can be 0 because l lies
        // within the range.
        for (auto& v : c)
            v = n < 0 ? l + (v - l) * l / (l - n) : x > 255 ? l + (v - l) * (255 - l) / (x - l) : v;
        return c;
    }

    // Mixes in two steps: the formula's colour counts as far as the pixel below is opaque, the
    // plain colour above for the rest; that mixture then goes over the pixel below. Multiplying
    // 200 onto 100 at alpha 128 gives f 78 and m (127 * 200 + 128 * 78 + 127) / 255 = 139.
    uint32_t over (uint32_t d, uint32_t s, int opacity, const std::function<Rgb (Rgb, Rgb)>& formula)
    {
        const int ad = (int) (d >> 24), k = ((int) (s >> 24) * opacity + 50) / 100;
        // With nothing to add, the pixel below must come back bit for bit, even its colour at
        // alpha 0.
        if (k == 0)
            return d;
        // There is no colour below to blend with, so the formula is not asked.
        if (ad == 0)
            return (s & 0xffffff) | (uint32_t) k << 24;

        // From here k is above 0 and ao is at least k, so the division by ao is defined and the
        // weight ao - k is not negative.
        const auto ao = ad + k - (ad * k + 127) / 255;
        const auto cd = split (d), cs = split (s), f = formula (cd, cs);
        auto result = (uint32_t) ao;
        for (size_t i = 0; i < 3; ++i)
        {
            const auto m = ((255 - ad) * cs[i] + ad * f[i] + 127) / 255;
            // Alpha was put in first; the shifts move it to the top as red, green and blue follow.
            result = result << 8 | (uint32_t) ((m * k + cd[i] * (ao - k)) / ao);
        }
        return result;
    }

    struct Mode
    {
        const char* name;
        blendFunction function;
        std::function<uint32_t (uint32_t, uint32_t, int)> plain;
    };

    Mode channelwise (const char* name, blendFunction function, ChannelFormula f)
    {
        // The formula is captured by value because the returned function is used long after this
        // call has ended.
        return { name, function, [f] (uint32_t d, uint32_t s, int opacity)
                 { return over (d, s, opacity, [f] (Rgb a, Rgb b) { return Rgb { f (a[0], b[0]), f (a[1], b[1]), f (a[2], b[2]) }; }); } };
    }

    Mode whole (const char* name, blendFunction function, ColourFormula f)
    {
        return { name, function, [f] (uint32_t d, uint32_t s, int opacity) { return over (d, s, opacity, f); } };
    }

    uint32_t withAlpha (uint32_t p, int a)    { return (p & 0xffffff) | (uint32_t) a << 24; }
    int luma (uint32_t p)                     { const auto c = split (p); return (299 * c[0] + 587 * c[1] + 114 * c[2]) / 1000; }

    const std::vector<Mode>& modes()
    {
        // Built on the first call and kept until the program ends, so the returned reference stays
        // valid.
        static const std::vector<Mode> all
        {
            channelwise ("Normal", Blend_Normal_32_LE, [] (int, int s) { return s; }),
            channelwise ("Darken", Blend_Darken_32_LE, [] (int d, int s) { return std::min (d, s); }),
            channelwise ("Lighten", Blend_Lighten_32_LE, [] (int d, int s) { return std::max (d, s); }),
            channelwise ("Multiply", Blend_Multiply_32_LE, multiply),
            channelwise ("Screen", Blend_Screen_32_LE, screen),
            channelwise ("LinearBurn", Blend_Linear_Burn_32_LE, [] (int d, int s) { return std::max (0, d + s - 255); }),
            channelwise ("LinearDodge", Blend_Linear_Dodge_32_LE, [] (int d, int s) { return std::min (255, d + s); }),
            channelwise ("ColorBurn", Blend_Color_Burn_32_LE, burn),
            channelwise ("ColorDodge", Blend_Color_Dodge_32_LE, dodge),
            channelwise ("Overlay", Blend_Overlay_32_LE, [] (int d, int s) { return hard (s, d); }),
            channelwise ("HardLight", Blend_Hard_Light_32_LE, hard),
            channelwise ("SoftLight", Blend_Soft_Light_32_LE,
                         [] (int d, int s) { return multiply (d, s) + (screen (d, s) - multiply (d, s)) * d / 255; }),
            channelwise ("LinearLight", Blend_Linear_Light_32_LE, [] (int d, int s) { return clamp (d + 2 * s - 255); }),
            channelwise ("VividLight", Blend_Vivid_Light_32_LE, [] (int d, int s)
                         { return s < 128 ? burn (d, 2 * s) : s == 255 ? 255 : std::min (255, d * 255 / (2 * (255 - s))); }),
            channelwise ("PinLight", Blend_Pin_Light_32_LE,
                         [] (int d, int s) { return s < 128 ? std::min (d, 2 * s) : std::max (d, 2 * s - 255); }),
            channelwise ("Difference", Blend_Difference_32_LE, [] (int d, int s) { return std::abs (d - s); }),
            channelwise ("Exclusion", Blend_Exclusion_32_LE, [] (int d, int s) { return d + s - 2 * d * s / 255; }),
            whole ("Hue", Blend_Hue_32_LE, [] (Rgb d, Rgb s) { return setLum (setSat (s, sat (d)), lum (d)); }),
            whole ("Saturation", Blend_Saturation_32_LE, [] (Rgb d, Rgb s) { return setLum (setSat (d, sat (s)), lum (d)); }),
            whole ("Color", Blend_Color_32_LE, [] (Rgb d, Rgb s) { return setLum (s, lum (d)); }),
            whole ("Luminosity", Blend_Luminosity_32_LE, [] (Rgb d, Rgb s) { return setLum (d, lum (s)); }),

            { "Add", Blend_Add_32_LE, [] (uint32_t d, uint32_t s, int opacity)
              {
                  // Alpha grows as in a normal blend, but the colours are added by weight and
                  // limited. 100 and 200 at k 128 on an opaque pixel give (25500 + 25600) / 255 =
                  // 200.
                  const int ad = (int) (d >> 24), k = ((int) (s >> 24) * opacity + 50) / 100, ao = ad + k - (ad * k + 127) / 255;
                  auto result = (uint32_t) ao;
                  // The condition on k also keeps out the case where both alphas are 0 and ao
                  // could not divide.
                  for (size_t i = 0; i < 3 && k > 0; ++i)
                      result = result << 8 | (uint32_t) std::min (255, (split (d)[i] * ad + split (s)[i] * k) / ao);
                  return k == 0 ? d : result;
              } },
            { "AlphaAdd", Blend_Alpha_Add_32_LE, [] (uint32_t d, uint32_t s, int opacity)
              {
                  // Alphas are added up to 255, and the pixel below gets what k leaves: with
                  // alphas 200 and 100 it weighs 155.
                  const int k = ((int) (s >> 24) * opacity + 50) / 100, ao = std::min (255, (int) (d >> 24) + k);
                  auto result = (uint32_t) ao;
                  for (size_t i = 0; i < 3 && k > 0; ++i)
                      result = result << 8 | (uint32_t) ((split (s)[i] * k + split (d)[i] * (ao - k)) / ao);
                  return k == 0 ? d : result;
              } },
            { "StencilAlpha", Blend_Stencil_Alpha_32_LE, [] (uint32_t d, uint32_t s, int opacity)
              {
                  // The opacity acts on the alpha below, not on the one above. The colours come
                  // from above, and an alpha of 0 clears the whole pixel.
                  const auto a = std::min ((int) (s >> 24), ((int) (d >> 24) * opacity + 50) / 100);
                  return a == 0 ? 0 : withAlpha (s, a);
              } },
            { "SilhouetteAlpha", Blend_Silhouette_Alpha_32_LE, [] (uint32_t d, uint32_t s, int opacity)
              { return withAlpha (d, ((int) (d >> 24) * (255 - ((int) (s >> 24) * opacity + 50) / 100) + 127) / 255); } },
            { "StencilLuma", Blend_Stencil_Luma_32_LE, [] (uint32_t d, uint32_t s, int opacity)
              { return withAlpha (d, (int) (d >> 24) * (luma (s) * (((int) (s >> 24) * opacity + 50) / 100) / 255) / 255); } },
            { "SilhouetteLuma", Blend_Silhouette_Luma_32_LE, [] (uint32_t d, uint32_t s, int opacity)
              { return withAlpha (d, (int) (d >> 24) * (255 - luma (s) * (((int) (s >> 24) * opacity + 50) / 100) / 255) / 255); } }
        };
        return all;
    }

    // Runs a function on a single pixel. Zeros for the size of the upper picture mean that it is
    // as large as the lower one.
    uint32_t blended (blendFunction function, uint32_t below, uint32_t above, int opacity = 100)
    {
        function (&below, 1, 1, &above, opacity, 0, 0, 0, 0, nullptr);
        return below;
    }
}

TEST (BlendFunctions, equalThePlainFormulas)
{
    constexpr long width = 701, height = 500;       // large enough for bands; no multiple of a vector
    const auto below = test::randomPixels (width * height, 1), above = test::randomPixels (width * height, 2);

    for (auto& mode : modes())
        for (int opacity : { 100, 37, 0 })
        {
            // Opacity 0 is no mere copy for every mode: most return the pixel below, but
            // StencilAlpha yields 0 and StencilLuma takes its alpha to 0.
            auto found = below, wanted = below;
            mode.function (found.data(), width, height, above.data(), opacity, 0, 0, 0, 0, nullptr);
            std::transform (below.begin(), below.end(), above.begin(), wanted.begin(),
                            [&] (auto d, auto s) { return mode.plain (d, s, opacity); });
            test::expectEqual (found, wanted, mode.name + std::to_string (opacity));
        }
}

// Below 0xff646464, above 0xffc8c8c8 and so on.
TEST (BlendFunctions, giveTheKnownValues)
{
    // The channels are 100 under 200, 200 under 50 and 128 under 128, so the formulas that split
    // at 128 are tried on both sides and right at the split.
    const std::vector<std::pair<blendFunction, std::array<int, 3>>> rows
    {
        { Blend_Multiply_32_LE, { 78, 39, 64 } }, { Blend_Screen_32_LE, { 222, 211, 192 } }, { Blend_Overlay_32_LE, { 156, 167, 129 } },
        { Blend_Soft_Light_32_LE, { 134, 173, 128 } }, { Blend_Hard_Light_32_LE, { 189, 78, 129 } },
        { Blend_Color_Burn_32_LE, { 58, 0, 2 } },
        { Blend_Color_Dodge_32_LE, { 255, 248, 255 } }, { Blend_Linear_Light_32_LE, { 245, 45, 129 } },
        { Blend_Vivid_Light_32_LE, { 231, 115, 128 } },
        { Blend_Pin_Light_32_LE, { 145, 100, 128 } }, { Blend_Exclusion_32_LE, { 144, 172, 128 } }
    };
    for (auto& [function, wanted] : rows)
        EXPECT_EQ (blended (function, 0xff64c880, 0xffc83280), pixel::word (255, wanted[0], wanted[1], wanted[2]))
            << &wanted - &rows[0].second;

    EXPECT_EQ (blended (Blend_Normal_32_LE, 0xff0000ff, 0xffff0000, 50), 0xff80007f);
    // k is (200 * 40 + 50) / 100 = 80 and the alpha 128 + 80 - 40 = 168. White keeps 88 parts of
    // 168, which gives 133.
    EXPECT_EQ (blended (Blend_Normal_32_LE, 0x80ffffff, 0xc8000000, 40), 0xa8858585);
    EXPECT_EQ (blended (Blend_Multiply_32_LE, 0xff646464, 0xffc8c8c8, 50), 0xff585858);
    EXPECT_EQ (blended (Blend_Multiply_32_LE, 0x80646464, 0xffc8c8c8), 0xff8b8b8b);
    EXPECT_EQ (blended (Blend_Add_32_LE, 0xff646464, 0xffc8c8c8, 50), 0xffc8c8c8);

    const auto below = pixel::word (255, 200, 100, 50), above = pixel::word (255, 20, 60, 220);
    EXPECT_EQ (blended (Blend_Hue_32_LE, below, above), pixel::word (255, 91, 121, 241));
    // { 200, 100, 50 } spread to 200 is { 200, 66, 0 } with luminosity 99; moving it to 125 adds
    // 26.
    EXPECT_EQ (blended (Blend_Saturation_32_LE, below, above), pixel::word (255, 226, 92, 26));
    EXPECT_EQ (blended (Blend_Color_32_LE, below, above), pixel::word (255, 87, 120, 255));
    // Shifted by -59 the colour is { 141, 41, -9 }, so this one is drawn in from below 0, towards
    // 66.
    EXPECT_EQ (blended (Blend_Luminosity_32_LE, below, above), pixel::word (255, 132, 44, 0));
}

TEST (BlendFunctions, touchOnlyTheOverlap)
{
    test::Pixels below (64, 0xff000000);
    const test::Pixels above (100, 0xffffffff);
    // The upper picture of 10 by 10 starts at column -4 and row 7, so it meets the lower one in
    // row 7, columns 0 to 5: places 56 to 61.
    Blend_Normal_32_LE (below.data(), 8, 8, above.data(), 100, 10, 10, -4, 7, nullptr);
    for (size_t i = 0; i < 64; ++i)
        EXPECT_EQ (below[i], i >= 56 && i < 62 ? 0xffffffff : 0xff000000) << i;

    const auto untouched = below;
    // Each of these places lies just past one border, where a bound wrong by one would already
    // write.
    for (auto [x, y] : { std::pair (8L, 0L), { -10L, 0L }, { 0L, 8L }, { 0L, -10L } })
        Blend_Normal_32_LE (below.data(), 8, 8, above.data(), 100, 10, 10, x, y, nullptr);
    EXPECT_EQ (below, untouched);
}

TEST (BlendFunctions, dissolveIntoTheSameNoiseInEveryFrame)
{
    CgRandom random;
    random.seedgen (1);
    test::Pixels noise (256 * 256);
    // The order of drawing matters: the values fill the square row by row from seed 1.
    for (auto& value : noise)
        value = random.uniform (0, 255);

    constexpr long width = 700, height = 500;
    test::Pixels below (width * height, 0xff000000);
    const auto above = test::randomPixels (width * height, 3);
    Blend_Dissolve_32_LE (below.data(), width, height, above.data(), 60, width, height, 5, 3, nullptr);

    auto wanted = test::Pixels (width * height, 0xff000000);
    for (long y = 3; y < height; ++y)
        for (long x = 5; x < width; ++x)
        {
            const auto p = above[(size_t) ((y - 3) * width + x - 5)];

            // The noise repeats every 256 pixels and is fixed to the lower picture, not to the
            // offset of the upper one. The comparison is strict, so a weight of 0 never shows.
            // What does show is written opaque, because the alpha has already decided how many
            // pixels appear.
            if (((p >> 24) * 60 + 50) / 100 > noise[(size_t) ((y % 256) * 256 + x % 256)])
                wanted[(size_t) (y * width + x)] = p | 0xff000000;
        }

    test::expectEqual (below, wanted, "dissolve");
}

TEST (BlendFunctions, areChosenByMode)
{
    blendFunction function = nullptr;
    // AlphaAdd and SilhouetteLuma have functions of their own, yet the choice by mode gives Normal
    // for them, as it does for CutThroughBelow.
    for (auto [mode, wanted] : { std::pair (BlendMultiply, Blend_Multiply_32_LE), { BlendLuminosity, Blend_Luminosity_32_LE },
                                 { BlendStencilAlpha, Blend_Stencil_Alpha_32_LE }, { BlendAlphaAdd, Blend_Normal_32_LE },
                                 { BlendSilhouetteLuma, Blend_Normal_32_LE }, { CutThroughBelow, Blend_Normal_32_LE } })
    {
        EXPECT_EQ (CanvasFunctions::SetBlendMode_32_LE (mode, function), wanted);
        EXPECT_EQ (function, wanted);
    }

    juce::String name;
    CanvasFunctions::GetBlendString (BlendSilhouetteLuma, name);
    EXPECT_EQ (name, "BlendSilhouetteLuma");
    CanvasFunctions::GetBlendString (CutThroughBelow, name);
    // Names and functions fall back separately: SilhouetteLuma keeps its own name, while
    // CutThroughBelow is called BlendNormal.
    EXPECT_EQ (name, "BlendNormal");
}
