/*
 * Lays one picture over another in place, with one pixel formula for each blend mode. Every
 * function in the BlendFunctions list is an instance of `blend`, which clips the source to the
 * destination and hands each overlapping row to Row<Mode>::run. Row applies Mode::of pixel by
 * pixel, with two exceptions: formulas that accept NarrowChannels work in 16-bit lanes over opaque
 * ground, and Dissolve compares coverage with a fixed noise table. The functions at the end find a
 * mode's function or its entry point name in one shared map, and Blend_32_LE passes its arguments
 * on to the function it is given.
 */
#include <rasterdeck/BlendFunctions.h>
#include <rasterdeck/BlendFormulas.h>
#include <rasterdeck/CanvasFunctions.h>
#include <rasterdeck/CgRandom.h>

using namespace blending;
using namespace pixel;

namespace
{
    // Adds the colours, each weighted by its alpha, and divides by the combined alpha. Over opaque
    // ground, 100 with 100 at coverage 128 gives (25500 + 12800) / 255, about 150; the sum can
    // pass 255 and is capped.
    struct Add
    {
        static uint32_t of (uint32_t below, uint32_t above, int opacity)
        {
            const auto ground = alpha (below), coverage = alphaAt (alpha (above), opacity), result = alphaUnion (ground, coverage);
            const auto reciprocal = 1.0f / (float) larger (result, 1);
            const auto channel = [=] (int cb, int ca) { return smaller (255, quotient (cb * ground + ca * coverage, reciprocal)); };
            const auto pixel = word (result, channel (red (below), red (above)), channel (green (below), green (above)),
                                     channel (blue (below), blue (above)));
            return coverage == 0 ? below : pixel;
        }
    };

    // Adds the alphas instead of uniting them. When the sum passes 255, the lower picture gives up
    // the excess: alpha 200 under coverage 100 gives 255, with 155 parts of the lower colour and
    // 100 of the upper.
    struct AlphaAdd
    {
        static uint32_t of (uint32_t below, uint32_t above, int opacity)
        {
            const auto coverage = alphaAt (alpha (above), opacity), result = smaller (255, alpha (below) + coverage);
            const auto reciprocal = 1.0f / (float) larger (result, 1);
            const auto channel = [=] (int cb, int ca) { return quotient (ca * coverage + cb * (result - coverage), reciprocal); };
            const auto pixel = word (result, channel (red (below), red (above)), channel (green (below), green (above)),
                                     channel (blue (below), blue (above)));
            return coverage == 0 ? below : pixel;
        }
    };

    // The new alpha must lie within 0 to 255, as nothing masks it before the shift.
    constexpr uint32_t withAlpha (uint32_t p, int alpha)    { return (p & 0xffffff) | (uint32_t) alpha << 24; }

    // Shows the upper picture's colour with the smaller of the two alphas.
    struct StencilAlpha
    {
        static uint32_t of (uint32_t below, uint32_t above, int opacity)
        {
            // The opacity scales the lower alpha, not the upper one: alpha 200 above an opaque
            // pixel at 50 percent leaves about 128. Where nothing is left, the colour is cleared
            // as well.
            const auto left = smaller (alpha (above), alphaAt (alpha (below), opacity));
            return left == 0 ? 0 : withAlpha (above, left);
        }
    };

    // Cuts the upper picture's shape out of the lower one. Only alpha changes, so a pixel that is
    // cut away entirely still holds its colour.
    struct SilhouetteAlpha
    {
        static uint32_t of (uint32_t below, uint32_t above, int opacity)
        {
            return withAlpha (below, over255 (alpha (below) * (255 - alphaAt (alpha (above), opacity)) + 127));
        }
    };

    // Brightness counts only as far as the upper pixel covers, so a transparent one acts like
    // black. StencilLuma hides the lower picture there, while SilhouetteLuma takes nothing away.
    // Opacity 0 has the same effect on the whole overlap.
    int lumaMatte (uint32_t above, int opacity)    { return over255 (luminance::whole (above) * alphaAt (alpha (above), opacity)); }

    struct StencilLuma
    {
        static uint32_t of (uint32_t below, uint32_t above, int opacity)
        {
            return withAlpha (below, over255 (alpha (below) * lumaMatte (above, opacity)));
        }
    };

    struct SilhouetteLuma
    {
        static uint32_t of (uint32_t below, uint32_t above, int opacity)
        {
            return withAlpha (below, over255 (alpha (below) * (255 - lumaMatte (above, opacity))));
        }
    };

    //==============================================================================
    template <typename Mode>
    struct Row
    {
        // Row and column stay unnamed here because only the noise of Dissolve depends on position;
        // the signature is the same for all rows so that `blend` can call any of them.
        WIDEST_VECTORS static void run (uint32_t* below, const uint32_t* above, long count, int opacity, long, long)
        {
            for (long i = 0; i < count; ++i)
                below[i] = Mode::of (below[i], above[i], opacity);
        }
    };

    // This looks at the signature only. A new formula template passes as soon as it accepts the
    // lanes, and any operation that the lanes lack shows up as a compile error in overOpaque.
    template <typename Mode>
    concept Narrow = requires (NarrowChannels c) { Mode::of (c, c); };

    // Most rows lie over an opaque picture. There the alphas need no arithmetic, and 16 bits hold all that's left.
    template <Narrow Mode>
    struct Row<Over<Mode>>
    {
        WIDEST_VECTORS static void run (uint32_t* below, const uint32_t* above, long count, int opacity, long, long)
        {
            // Four vectors share one test of the ground, which spreads its cost.
            constexpr long piece = 4 * NarrowChannels::pixels;

            for (; count >= piece; count -= piece, below += piece, above += piece)
            {
                // A test for what is transparent above costs more than it saves: it hangs on memory that has yet to arrive.
                uint32_t ground = ~0u;
                // The AND of all pixels has a top byte of 255 only if each alpha is 255; a single
                // 254 clears a bit and sends the whole piece down the general path.
                for (long i = 0; i < piece; ++i)
                    ground &= below[i];

                if (ground >> 24 == 255)
                    for (long i = 0; i < piece; i += NarrowChannels::pixels)
                        overOpaque (below + i, above + i, opacity);
                else
                    for (long i = 0; i < piece; ++i)
                        below[i] = Over<Mode>::of (below[i], above[i], opacity);
            }

            // What is too short for a piece goes through the general formula, so the lanes never
            // read or write past the row.
            for (long i = 0; i < count; ++i)
                below[i] = Over<Mode>::of (below[i], above[i], opacity);
        }

        // The pixels in `below` must all be opaque: their alpha isn't read, and 255 is written
        // back. The ground term of Over::of drops out for the same reason.
        [[gnu::always_inline]] static inline void overOpaque (uint32_t* below, const uint32_t* above, int opacity)
        {
            using Words = NarrowChannels::Words;
            using Lanes = NarrowChannels::Lanes;
            Words b, a;
            // A row can start at any pixel, so the vectors are copied in and out rather than
            // accessed through a cast pointer that would need alignment.
            std::memcpy (&b, below, sizeof (b));
            std::memcpy (&a, above, sizeof (a));

            auto coverage = a >> 24;
            // Multiplying by 5243 and shifting by 19 divides by 100, with the 50 for rounding:
            // alpha 255 at 50 percent gives 12800 * 5243 >> 19 = 128. At full opacity the step is
            // skipped.
            if (opacity < 100)
                coverage = (coverage * (uint32_t) opacity + 50) * 5243 >> 19;

            // Each pixel's coverage is put in both 16-bit halves of its word, because red and blue
            // are weighted side by side.
            const NarrowChannels k { (Lanes) (coverage | coverage << 16) };
            const auto blended = [&k] (const Words& cb, const Words& ca, Words& result)
            {
                // The two weights add up to 255, so the sum is at most 65025 and fits an unsigned
                // 16-bit lane.
                const NarrowChannels from { (Lanes) cb }, mixed = Mode::of (from, NarrowChannels { (Lanes) ca });
                result = (Words) over255 (mixed * k + from * (255 - k)).lanes;
            };

            Words redBlue, green;
            // The mask leaves red and blue 16 bits apart, each with a free byte above it for the
            // products. Green is moved down to get the same room.
            blended (b & 0xff00ff, a & 0xff00ff, redBlue);
            blended (b >> 8 & 0xff, a >> 8 & 0xff, green);
            // The upper halves of the green words move into the alpha byte, which is set to 255
            // here anyway.
            b = redBlue | green << 8 | 0xff000000;
            std::memcpy (below, &b, sizeof (b));
        }
    };

    // Noise that stays where it is from frame to frame.
    struct Dissolve
    {
        static const uint8_t* noise()
        {
            // Built on the first call and shared from then on; the language makes other threads
            // wait until the table is complete.
            static const auto table = []
            {
                CgRandom random;
                // The fixed seed gives the same pattern on every run. The order in which the
                // values are drawn is part of the pattern too.
                random.seedgen (1);
                std::array<uint8_t, 256 * 256> values;
                for (auto& value : values)
                    value = (uint8_t) random.uniform (0, 255);
                return values;
            }();
            return table.data();
        }
    };

    template <>
    struct Row<Dissolve>
    {
        WIDEST_VECTORS static void run (uint32_t* below, const uint32_t* above, long count, int opacity, long row, long column)
        {
            // The table repeats every 256 rows and columns of the destination. Row and column are
            // destination coordinates, so the grain stays put when the source moves.
            const auto* noise = Dissolve::noise() + (row & 255) * 256;

            for (long i = 0, end; i < count; i = end)
            {
                // Ends each stretch where the table's row ends, so that n never has to wrap inside
                // the inner loop. With column 250 and count 20, the first stretch has 6 pixels and
                // the second the other 14.
                end = std::min (count, ((column + i) | 255) + 1 - column);
                // Each pixel is either replaced and made opaque or left alone; coverage sets how
                // likely that is. The comparison is strict, so coverage 0 never shows, even where
                // the noise is 0.
                for (long j = i, n = (column + i) & 255; j < end; ++j, ++n)
                    below[j] = alphaAt (alpha (above[j]), opacity) > noise[n] ? above[j] | 0xff000000 : below[j];
            }
        }
    };

    //==============================================================================
    template <typename Mode>
    void blend (uint32_t* destination, long width, long height, const uint32_t* source, int opacity,
                long sourceWidth, long sourceHeight, long x, long y, juce::Thread* thread)
    {
        if (sourceWidth == 0 || sourceHeight == 0)
        {
            sourceWidth = width;
            sourceHeight = height;
        }

        // The overlap in destination coordinates. A source 50 wide at x = -20 on a destination 100
        // wide gives left 0 and right 30, and reading starts at source column left - x = 20.
        const auto left = std::max (0L, x), right = std::min (width, x + sourceWidth);
        const auto top = std::max (0L, y), bottom = std::min (height, y + sourceHeight);
        // Also covers a source that lies wholly outside, so inRows is only given a positive width
        // and height.
        if (destination == nullptr || source == nullptr || left >= right || top >= bottom)
            return;

        // The ranges count from the top of the overlap, so `top` is added back before a row is
        // used in either picture.
        inRows (right - left, bottom - top, [&] (long first, long end)
        {
            // The stop request is checked before each row. Rows already done stay blended, so a
            // stopped call leaves the destination partly finished.
            for (auto row = top + first; row < top + end && ! (thread != nullptr && thread->threadShouldExit()); ++row)
                Row<Mode>::run (destination + row * width + left, source + (row - y) * sourceWidth + left - x, right - left,
                                percentage (opacity), row, left);
        });
    }
}

namespace BlendFunctions
{
    // Modes wrapped in Over share its treatment of transparency; Dissolve, Add, AlphaAdd and the
    // stencil and silhouette modes work out alpha themselves. The header's extern declaration
    // gives these constants external linkage, which const would otherwise take away, so a new one
    // must be declared there too.
    const blendFunction
        Blend_Normal_32_LE = blend<Over<Normal>>, Blend_Dissolve_32_LE = blend<Dissolve>, Blend_Darken_32_LE = blend<Over<Darken>>,
        Blend_Multiply_32_LE = blend<Over<Multiply>>, Blend_Linear_Burn_32_LE = blend<Over<LinearBurn>>,
        Blend_Color_Burn_32_LE = blend<Over<ColorBurn>>, Blend_Add_32_LE = blend<Add>, Blend_Lighten_32_LE = blend<Over<Lighten>>,
        Blend_Screen_32_LE = blend<Over<Screen>>, Blend_Linear_Dodge_32_LE = blend<Over<LinearDodge>>,
        Blend_Color_Dodge_32_LE = blend<Over<ColorDodge>>, Blend_Overlay_32_LE = blend<Over<Overlay>>,
        Blend_Soft_Light_32_LE = blend<Over<SoftLight>>, Blend_Hard_Light_32_LE = blend<Over<HardLight>>,
        Blend_Linear_Light_32_LE = blend<Over<LinearLight>>, Blend_Vivid_Light_32_LE = blend<Over<VividLight>>,
        Blend_Pin_Light_32_LE = blend<Over<PinLight>>, Blend_Difference_32_LE = blend<Over<Difference>>,
        Blend_Exclusion_32_LE = blend<Over<Exclusion>>, Blend_Hue_32_LE = blend<Over<Hue>>,
        Blend_Saturation_32_LE = blend<Over<Saturation>>,
        Blend_Color_32_LE = blend<Over<Tone>>, Blend_Luminosity_32_LE = blend<Over<Luminosity>>, Blend_Alpha_Add_32_LE = blend<AlphaAdd>,
        Blend_Stencil_Alpha_32_LE = blend<StencilAlpha>, Blend_Stencil_Luma_32_LE = blend<StencilLuma>,
        Blend_Silhouette_Alpha_32_LE = blend<SilhouetteAlpha>, Blend_Silhouette_Luma_32_LE = blend<SilhouetteLuma>;
}

//==============================================================================
namespace
{
    struct ModeEntry
    {
        const char* entryPoint;             // in the graphics card's program
        const blendFunction* function;      // none: normal
    };

    // One table serves both lookups below. It holds addresses of the constants above, so an entry
    // with just a name has a null function. Normal isn't listed, as both lookups fall back to it.
    const std::map<BlendMode, ModeEntry>& modes()
    {
        using namespace BlendFunctions;
        static const std::map<BlendMode, ModeEntry> table
        {
            { ::BlendDissolve,            { "BlendDissolve",           &Blend_Dissolve_32_LE } },
            { ::BlendDarken,              { "BlendDarken",             &Blend_Darken_32_LE } },
            { ::BlendMultiply,            { "BlendMultiply",           &Blend_Multiply_32_LE } },
            { ::BlendLinearBurn,          { "BlendLinearBurn",         &Blend_Linear_Burn_32_LE } },
            { ::BlendColorBurn,           { "BlendColorBurn",          &Blend_Color_Burn_32_LE } },
            { ::BlendAdd,                 { "BlendAdd",                &Blend_Add_32_LE } },
            { ::BlendLighten,             { "BlendLighten",            &Blend_Lighten_32_LE } },
            { ::BlendScreen,              { "BlendScreen",             &Blend_Screen_32_LE } },
            { ::BlendLinearDodge,         { "BlendLinearDodge",        &Blend_Linear_Dodge_32_LE } },
            { ::BlendColorDodge,          { "BlendColorDodge",         &Blend_Color_Dodge_32_LE } },
            { ::BlendOverlay,             { "BlendOverlay",            &Blend_Overlay_32_LE } },
            { ::BlendSoftLight,           { "BlendSoftLight",          &Blend_Soft_Light_32_LE } },
            { ::BlendHardLight,           { "BlendHardLight",          &Blend_Hard_Light_32_LE } },
            { ::BlendLinearLight,         { "BlendLinearLight",        &Blend_Linear_Light_32_LE } },
            { ::BlendVividLight,          { "BlendVividLight",         &Blend_Vivid_Light_32_LE } },
            { ::BlendPinLight,            { "BlendPinLight",           &Blend_Pin_Light_32_LE } },
            { ::BlendDifference,          { "BlendDifference",         &Blend_Difference_32_LE } },
            { ::BlendExclusion,           { "BlendExclusion",          &Blend_Exclusion_32_LE } },
            { ::BlendHue,                 { "BlendHue",                &Blend_Hue_32_LE } },
            { ::BlendSaturation,          { "BlendSaturation",         &Blend_Saturation_32_LE } },
            { ::BlendColor,               { "BlendColor",              &Blend_Color_32_LE } },
            { ::BlendLuminosity,          { "BlendLuminosity",         &Blend_Luminosity_32_LE } },
            { ::TrackMatteAlpha,          { "TrackMatteAlpha" } },
            { ::TrackMatteAlphaInverted,  { "TrackMatteAlphaInverted" } },
            { ::TrackMatteLuma,           { "TrackMatteLuma" } },
            { ::TrackMatteLumaInverted,   { "TrackMatteLumaInverted" } },
            { ::BlendAlphaAdd,            { "BlendAlphaAdd" } },
            { ::BlendStencilAlpha,        { "BlendStencilAlpha",       &Blend_Stencil_Alpha_32_LE } },
            { ::BlendStencilLuma,         { "BlendStencilLuma" } },
            { ::BlendSilhouetteAlpha,     { "BlendSilhouetteAlpha",    &Blend_Silhouette_Alpha_32_LE } },
            { ::BlendSilhouetteLuma,      { "BlendSilhouetteLuma" } }
        };
        return table;
    }
}

// Stores the function in `out` and returns the same value. The result is never null: a mode that
// isn't in the table, or has no function there, gets the normal one.
blendFunction CanvasFunctions::SetBlendMode_32_LE (BlendMode mode, blendFunction& out)
{
    const auto found = modes().find (mode);
    return out = found != modes().end() && found->second.function != nullptr ? *found->second.function : BlendFunctions::Blend_Normal_32_LE;
}

void CanvasFunctions::GetBlendString (BlendMode mode, juce::String& out)
{
    // An entry without a function still gives its own name here; only a mode missing from the
    // table becomes "BlendNormal".
    const auto found = modes().find (mode);
    out = found != modes().end() ? found->second.entryPoint : "BlendNormal";
}

// The function must not be null, as it is called without a test; SetBlendMode_32_LE always
// supplies a usable one.
void CanvasFunctions::Blend_32_LE (uint32_t* destination, long width, long height, const uint32_t* source, int opacity,
                                   blendFunction function,
                                   long sourceWidth, long sourceHeight, long x, long y, juce::Thread* thread)
{
    function (destination, width, height, source, opacity, sourceWidth, sourceHeight, x, y, thread);
}
