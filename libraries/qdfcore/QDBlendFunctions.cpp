/*
 * Lays a row of ARGB pixels over another in place, with one row function per blend mode. Each mode
 * is a small type whose static `of`, by the arguments it accepts, decides whether it is given
 * single channels, whole colours, or hue, saturation and lightness. `mixed` makes that choice at
 * compile time, `over` weighs the result by the opacity and the alpha of both pixels, and
 * `Row::blend` picks the loop for full or partial opacity. Callers reach the rows through the
 * constants or through `forMode`. Nothing but constant tables outlives a call.
 */
#include <qdfcore/QDBlendFunctions.h>
#include <toolkit/Pixels.h>

using namespace pixel;

namespace
{
    constexpr int smaller (int a, int b)       { return a < b ? a : b; }
    constexpr int larger (int a, int b)        { return a > b ? a : b; }
    constexpr float smaller (float a, float b) { return a < b ? a : b; }
    constexpr float larger (float a, float b)  { return a > b ? a : b; }

    // Rounded down, exact as long as the result is below 256; for more the callers have a limit. Nothing is divided by 0.
    constexpr int ratio (int n, int d)         { return quotient (n, 1.0f / (float) larger (d, 1)); }

    //---- Modes that look at one channel at a time

    struct NormalMode      { static int of (int, int s)      { return s; } };
    struct DarkenMode      { static int of (int d, int s)    { return smaller (d, s); } };
    // The shift divides by 256, so white on white gives 65025 >> 8 = 254, not 255.
    struct MultiplyMode    { static int of (int d, int s)    { return d * s >> 8; } };
    // For d = 200 and s = 128 it is 255 - 55 * 256 / 128 = 145. The case for s = 0 is needed:
    // `ratio` would divide by 1 there, and d = 255 would stay 255 instead of turning black.
    struct ColorBurnMode   { static int of (int d, int s)    { return s == 0 ? 0 : larger (0, 255 - ratio ((255 - d) * 256, s)); } };
    struct LinearBurnMode  { static int of (int d, int s)    { return larger (0, d + s - 256); } };
    struct LightenMode     { static int of (int d, int s)    { return larger (d, s); } };
    // Rounding leaves a trace here too: black on black gives 255 - (65025 >> 8) = 1.
    struct ScreenMode      { static int of (int d, int s)    { return 255 - ((255 - d) * (255 - s) >> 8); } };
    // Without the case for s = 255, a d of 0 would stay 0, because `ratio` takes 1 for a divisor
    // of 0.
    struct ColorDodgeMode  { static int of (int d, int s)    { return s == 255 ? 255 : smaller (255, ratio (d * 256, 255 - s)); } };
    struct LinearDodgeMode { static int of (int d, int s)    { return smaller (255, d + s); } };
    // Neither half needs a limit, as each product is at most 255 * 127, which the shift turns into
    // 253.
    struct HardLightMode   { static int of (int d, int s)    { return s >= 128 ? 255 - ((255 - d) * (255 - s) >> 7) : d * s >> 7; } };
    struct DifferenceMode  { static int of (int d, int s)    { return d > s ? d - s : s - d; } };
    // White on white gives 510 - (65025 >> 7) = 2, not quite black.
    struct ExclusionMode   { static int of (int d, int s)    { return d + s - (d * s >> 7); } };

    // Like HardLightMode, but the lower pixel chooses the half. The rounding differs as well: d =
    // 128 and s = 0 give (32640 - 32385) >> 7 = 1, where HardLightMode with the two swapped gives
    // 255 - 253 = 2.
    struct OverlayMode
    {
        // Rounds the whole down, not what is taken from 255.
        static int of (int d, int s)    { return d >= 128 ? (255 * 128 - (255 - d) * (255 - s)) >> 7 : d * s >> 7; }
    };

    struct SoftLightMode
    {
        static int of (int d, int s)
        {
            // Goes from the multiplied value to the screened one in proportion to d. With both at
            // 128 these are 64 and 192, and the result is 64 + (128 * 128 >> 8) = 128.
            const auto multiplied = MultiplyMode::of (d, s);
            return multiplied + ((ScreenMode::of (d, s) - multiplied) * d >> 8);
        }
    };

    struct VividLightMode
    {
        static int of (int d, int s)
        {
            // Dodges from 128 up and burns below. The divisors 256 - s and s + 1 lie between 1 and
            // 128, so no case for 0 is needed: d = 100 and s = 128 give 200, d = 200 and s = 127
            // give 255 - 110 = 145.
            return s >= 128 ? smaller (255, ratio (d * 256, 256 - s)) : larger (0, 255 - ratio ((255 - d) * 256, s + 1));
        }
    };

    struct LinearLightMode
    {
        // The lower pixel chooses the half: d = 200 and s = 100 give 100 + 400 - 256 = 244, while
        // d = 64 and s = 128 give 16384 / 128 = 128.
        static int of (int d, int s)    { return d > 128 ? limited (s + 2 * d - 256) : limited (ratio (d * 256, 256 - s)); }
    };

    struct PinLightMode
    {
        static int of (int d, int s)
        {
            // The smaller of d and 2 * s, less 1 where 2 * s is taken and is at least 129: d = 200
            // gives 100 for s = 50, but 159 for s = 80.
            const auto twice = 2 * s, dark = d < twice ? d : twice - (twice >= 129 ? 1 : 0);
            // Not simply the larger of the two: where d lies between 128 and s, 2 * s - 255 wins
            // even if it is darker. So d = 180 and s = 200 give 145, not 180.
            const auto light = d < s && d > 128 ? twice - 255 : larger (twice - 255, d);
            return s == 255 ? 255 : s <= 128 ? dark : light;
        }
    };

    struct AverageMode           { static int of (int d, int s)    { return (d + s) >> 1; } };
    // A sum beyond 255 is reflected back instead of cut off: 300 becomes 210.
    struct NegationMode          { static int of (int d, int s)    { return d + s <= 255 ? d + s : 510 - d - s; } };
    struct InverseColorBurnMode  { static int of (int d, int s)    { return ColorBurnMode::of (s, d); } };
    struct InverseColorDodgeMode { static int of (int d, int s)    { return ColorDodgeMode::of (s, d); } };
    struct ReflectMode           { static int of (int d, int s)    { return s == 255 ? 255 : smaller (255, ratio (d * d, 255 - s)); } };
    struct GlowMode              { static int of (int d, int s)    { return ReflectMode::of (s, d); } };
    struct FreezeMode            { static int of (int d, int s)    { return s == 0
                                                                         ? 0 : larger (0, 255 - ratio ((255 - d) * (255 - d), s)); } };
    struct HeatMode              { static int of (int d, int s)    { return FreezeMode::of (s, d); } };
    // An s of 128 leaves d as it is; lighter values brighten and darker ones darken.
    struct StampMode             { static int of (int d, int s)    { return limited (d + 2 * s - 256); } };

    struct SoftDodgeMode
    {
        static int of (int d, int s)
        {
            // The halves meet at the middle: where d equals 255 - s, the quotient is 128. In the
            // first half d is at least 1, since s can't exceed 255. In the second, s = 255 means d
            // = 0, which would otherwise give 0 instead of 255.
            return d + s > 255 ? larger (0, 255 - ratio ((255 - s) * 128, d)) : s == 255 ? 255 : smaller (255, ratio (d * 128, 255 - s));
        }
    };

    struct SoftBurnMode { static int of (int d, int s)    { return SoftDodgeMode::of (s, d); } };

    // Half a cosine wave that climbs from 0 at index 0 to 128 at index 255. Two entries can add up
    // to 256, which is why InterpolationMode needs its limit.
    const auto waves = []
    {
        std::array<int, 256> table;
        for (int i = 0; i < 256; ++i)
            table[(size_t) i] = (int) std::floor (64 - 64 * std::cos (i * juce::MathConstants<double>::pi / 255) + 0.5);
        return table;
    }();

    struct InterpolationMode { static int of (int d, int s)    { return smaller (255, waves[(size_t) d] + waves[(size_t) s]); } };

    //---- Modes that look at the whole colour

    struct Colour
    {
        int r, g, b;
        // It must stay explicit: `mixed` finds the modes for channels by asking whether `Mode::of
        // (1, 1)` compiles, and an implicit conversion from a number would let the colour modes
        // pass as well.
        explicit Colour (uint32_t p) : Colour (red (p), green (p), blue (p)) {}
        constexpr Colour (int r_, int g_, int b_) : r (r_), g (g_), b (b_) {}
    };

    struct RedMode   { static Colour of (Colour d, Colour s)    { return { s.r, d.g, d.b }; } };
    struct GreenMode { static Colour of (Colour d, Colour s)    { return { d.r, s.g, d.b }; } };
    struct BlueMode  { static Colour of (Colour d, Colour s)    { return { d.r, d.g, s.b }; } };

    float unit (int channel)    { return (float) channel / 255.0f; }

    // All three run from 0 to 1, with the hue as a part of a full turn that starts at red.
    struct Hsl
    {
        float h, s, l;

        Hsl (float hue, float saturation, float lightness) : h (hue), s (saturation), l (lightness) {}

        explicit Hsl (Colour c)
        {
            const auto r = unit (c.r), g = unit (c.g), b = unit (c.b);
            const auto most = larger (r, larger (g, b)), least = smaller (r, smaller (g, b)), range = most - least;
            // Grey has no range, and a divisor of 1 avoids 0 / 0. Hue and saturation are then set
            // to 0 below.
            const auto divisor = range == 0 ? 1.0f : range;
            // The strongest channel picks the third of the circle, and the other two the place in
            // it. Pure blue gives 4 / 6 = 0.667 of a turn; a red with more blue than green comes
            // out negative and is moved up by one turn.
            const auto sextant = r == most ? (g - b) / divisor : g == most ? 2 + (b - r) / divisor : 4 + (r - g) / divisor;
            const auto turn = sextant / 6;
            l = (most + least) * 0.5f;
            h = range == 0 ? 0 : turn < 0 ? turn + 1 : turn;
            s = range == 0 ? 0 : range / (l < 0.5f ? most + least : 2 - most - least);
        }

        Colour rgb() const
        {
            constexpr auto third = 0.33333334f, twoThirds = 0.6666667f;
            // The bounds between which the channels move: p is the weakest and q the strongest.
            // Full saturation at lightness 0.5 gives 0 and 1.
            const auto q = l < 0.5f ? l * (1 + s) : l + s - l * s, p = 2 * l - q;

            const auto channel = [=, this] (float t)
            {
                // The channels are a third of a turn apart, so one may fall outside the circle and
                // has to be wrapped once.
                t = t < 0 ? t + 1 : t > 1 ? t - 1 : t;
                const auto value = 6 * t < 1 ? p + (q - p) * 6 * t : 2 * t < 1 ? q : 3 * t < 2 ? p + (q - p) * (twoThirds - t) * 6 : p;
                // Rounds down, so 0.5 becomes 127.
                return (int) ((double) (s == 0 ? l : value) * 255.0);
            };
            return { channel (h + third), channel (h), channel (h - third) };
        }
    };

    // A grey pixel has hue 0, so a grey source turns colours below it red.
    struct HueMode        { static Hsl of (const Hsl& d, const Hsl& s)    { return { s.h, d.s, d.l }; } };
    struct SaturationMode { static Hsl of (const Hsl& d, const Hsl& s)    { return { d.h, s.s, d.l }; } };
    struct ColorMode      { static Hsl of (const Hsl& d, const Hsl& s)    { return { s.h, s.s, d.l }; } };
    struct LuminasityMode { static Hsl of (const Hsl& d, const Hsl& s)    { return { d.h, d.s, s.l }; } };

    //---- Modes that depend on more than the colours

    struct DissolveMode {};
    // Like DissolveMode it has no `of`: `mixed` answers for that one from the coverage, and `over`
    // has a branch for this one.
    struct AddMode {};

    template <typename Mode>
    constexpr bool usesHsl = requires { Mode::of (Hsl (0, 0, 0), Hsl (0, 0, 0)); };

    template <typename Mode>
    Colour mixed (uint32_t below, uint32_t above, int coverage)
    {
        // Takes the whole colour of one side, with half coverage as the border. `over` still
        // weighs it afterwards.
        if constexpr (std::is_same_v<Mode, DissolveMode>)
            return Colour (coverage >= 128 ? above : below);
        else if constexpr (requires { Mode::of (1, 1); })
            return { Mode::of (red (below), red (above)), Mode::of (green (below), green (above)), Mode::of (blue (below), blue (above)) };
        else if constexpr (usesHsl<Mode>)
            return Mode::of (Hsl (Colour (below)), Hsl (Colour (above))).rgb();
        else
            return Mode::of (Colour (below), Colour (above));
    }

    //==============================================================================
    constexpr auto almost255th = 0.003921568f;

    // At full opacity some modes round in their own way.
    template <typename Mode, bool full>
    uint32_t over (uint32_t below, uint32_t above, float opacity)
    {
        constexpr bool isNormal = std::is_same_v<Mode, NormalMode>;
        // The alpha that the upper pixel really has, rounded down: 200 at an opacity of 0.5 gives
        // 100.
        const auto ground = alpha (below), coverage = full ? alpha (above) : (int) ((float) alpha (above) * opacity);
        const auto common = ground * coverage;
        // The shift takes off too little, so this side needs a limit: ground 255 and coverage 1
        // would give 255 + 1 - 0 = 256.
        const auto result = usesHsl<Mode> && ! full ? smaller (255, ground + coverage - (common >> 8))
                                                    : ground + coverage - over255 (common);
        // With both pixels transparent the result is 0. The weight is worked out even then, and
        // must not divide by 0.
        const auto shown = larger (result, 1);
        // The share of the upper pixel in the visible colour. Where the result is 255, a coverage
        // of 102 has a weight of 0.4.
        const auto weight = isNormal && full ? ((float) coverage * almost255th) / ((float) shown * almost255th)
                                             : unit (coverage) / unit (shown);

        // This mode darkens the source by its coverage before blending, so even at coverage 255 a
        // channel of 200 goes in as 199.
        const auto source = std::is_same_v<Mode,
            VividLightMode> && full ? mapColours (above, [=] (int c) { return c * coverage >> 8; }) : above;
        uint32_t pixel;

        if constexpr (std::is_same_v<Mode, AddMode>)
        {
            // Unlike in the other modes, the lower colour isn't reduced by the weight: 100 and 200
            // at a weight of 0.5 give 200.
            const auto channel = [=] (int d, int s) { return smaller (255, d + (int) ((double) ((float) s * weight) + 0.5)); };
            pixel = word (result, channel (red (below), red (above)), channel (green (below), green (above)),
                          channel (blue (below), blue (above)));
        }
        else
        {
            const auto solid = unit (ground);
            const auto channel = [=] (int d, int s, int blended)
            {
                // The mode acts only as far as there is something below; for the rest the source
                // shows its own colour. NormalMode blends to s anyway, and at full opacity skips
                // the sum and its rounding.
                const auto own = isNormal && full ? (float) s : (float) s * (1 - solid) + (float) blended * solid;
                return (int) larger (0.0f, (float) d * (1 - weight) + own * weight);
            };
            const auto colour = mixed<Mode> (below, source, coverage);
            pixel = word (result, channel (red (below), red (source), colour.r), channel (green (below), green (source), colour.g),
                          channel (blue (below), blue (source), colour.b));
        }

        const auto alone = (uint32_t) coverage << 24 | (above & 0xffffff);
        // Coverage is tested first, so that two transparent pixels leave the lower one untouched,
        // colour included.
        return coverage == 0 ? below : ground == 0 ? alone : pixel;
    }

    template <typename Mode>
    struct Row
    {
        WIDEST_VECTORS static void full (uint32_t* below, const uint32_t* above, long count)
        {
            for (long i = 0; i < count; ++i)
                below[i] = over<Mode, true> (below[i], above[i], 1);
        }

        WIDEST_VECTORS static void partly (uint32_t* below, const uint32_t* above, long count, float opacity)
        {
            for (long i = 0; i < count; ++i)
                below[i] = over<Mode, false> (below[i], above[i], opacity);
        }

        static void blend (uint32_t* below, const uint32_t* above, long count, int opacity)
        {
            // Full opacity can't go through `partly`: for NormalMode, 255 * almost255th falls just
            // short of 1, and an alpha of 255 would be cut to 254. The HSL modes also round the
            // alpha differently there.
            if (opacity == 255)
                full (below, above, count);
            else
                partly (below, above, count, std::is_same_v<Mode, NormalMode> ? (float) opacity * almost255th : unit (opacity));
        }
    };
}

namespace QDBlendFunctions
{
    // The extern declarations in the header make these constants visible to other files; a const
    // at this level would otherwise be local. Subtract shares its row with LinearBurn.
    const BlendRow
        Normal = Row<NormalMode>::blend, Dissolve = Row<DissolveMode>::blend, Darken = Row<DarkenMode>::blend,
        Multiply = Row<MultiplyMode>::blend,
        ColorBurn = Row<ColorBurnMode>::blend, LinearBurn = Row<LinearBurnMode>::blend, Lighten = Row<LightenMode>::blend,
        Screen = Row<ScreenMode>::blend,
        ColorDodge = Row<ColorDodgeMode>::blend, LinearDodge = Row<LinearDodgeMode>::blend, Overlay = Row<OverlayMode>::blend,
        SoftLight = Row<SoftLightMode>::blend, HardLight = Row<HardLightMode>::blend, VividLight = Row<VividLightMode>::blend,
        LinearLight = Row<LinearLightMode>::blend, PinLight = Row<PinLightMode>::blend, Difference = Row<DifferenceMode>::blend,
        Exclusion = Row<ExclusionMode>::blend, Hue = Row<HueMode>::blend, Saturation = Row<SaturationMode>::blend,
        Color = Row<ColorMode>::blend,
        Luminasity = Row<LuminasityMode>::blend,
        Average = Row<AverageMode>::blend, Negation = Row<NegationMode>::blend, InverseColorBurn = Row<InverseColorBurnMode>::blend,
        InverseColorDodge = Row<InverseColorDodgeMode>::blend, SoftDodge = Row<SoftDodgeMode>::blend, SoftBurn = Row<SoftBurnMode>::blend,
        Reflect = Row<ReflectMode>::blend, Glow = Row<GlowMode>::blend, Freeze = Row<FreezeMode>::blend, Heat = Row<HeatMode>::blend,
        Add = Row<AddMode>::blend, Subtract = Row<LinearBurnMode>::blend, Interpolation = Row<InterpolationMode>::blend,
        Stamp = Row<StampMode>::blend,
        Red = Row<RedMode>::blend, Green = Row<GreenMode>::blend, Blue = Row<BlueMode>::blend;
}

QDBlendFunctions::BlendRow QDBlendFunctions::forMode (LayerData::BlendMode mode)
{
    // In the order of the modes
    static const BlendRow functions[] = { Normal, Dissolve, Darken, Multiply, ColorBurn, LinearBurn, Lighten, Screen, ColorDodge,
                                          LinearDodge, Overlay,
                                          SoftLight, HardLight, VividLight, LinearLight, PinLight, Difference, Exclusion, Hue, Saturation,
                                          Color, Luminasity };
    // Counts on modes numbered from 1 without gaps, as the last one then equals the number of
    // entries. A mode added at the end without its row stops the build.
    static_assert (std::size (functions) == LayerData::MODE_LUMINOSITY);
    // Any value outside the range is blended as Normal.
    return functions[mode >= LayerData::MODE_NORMAL && mode <= LayerData::MODE_LUMINOSITY ? mode - LayerData::MODE_NORMAL : 0];
}
