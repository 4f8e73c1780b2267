/*
 * Draws glows around the parts of a picture that pass a threshold. The three effects differ in the
 * level they look at: alpha, luminance or each colour channel. They first fill a table for the 256
 * levels, so that a pixel needs just lookups, and hand a function using it to applyGlow. That one
 * paints the glow into memory of its own, blurs it and joins it with the picture, which must stay
 * unchanged until then because the glow is read from it.
 */
#include <rasterdeck/BlendFormulas.h>
#include <rasterdeck/CanvasFunctions.h>
#include <rasterdeck/LookupTables.h>
#include <toolkit/WorkMemory.h>

using namespace pixel;

namespace
{
    int rounded (double value)    { return (int) std::min (255.0, std::floor (value + 0.5)); }

    // How far a level has come through the band around the threshold.
    double strength (const GlowArg& arg, int level)
    {
        // The band reaches 6 percent to each side: a threshold of 50 gives 112.2 to 142.8, and
        // level 127 then has a strength of about 0.48. Level 0 has none even with a threshold of
        // 0, because the lower bound is tested first. The two tests also keep the division from
        // meeting an empty band.
        const auto low = std::max (0.0, (arg.glowThreshold - 6.0) * 2.55), high = std::min (255.0, (arg.glowThreshold + 6.0) * 2.55);
        return level <= low ? 0 : level >= high ? 1 : (level - low) / (high - low);
    }

    // From colour A to colour B by level.
    std::array<uint32_t, 256> glowBetweenColours (const GlowArg& arg)
    {
        std::array<uint32_t, 256> glow;
        for (int level = 0; level < 256; ++level)
        {
            const auto t = strength (arg, level);
            const auto between = [t] (int a, int b) { return rounded (a + (b - a) * t); };
            // The strength goes into the alpha as well as into the colour. Level 200 above the
            // band with an intensity of 1.5 would be 300 and is limited to 255.
            glow[(size_t) level] = word (rounded (rounded (level * t) * (double) arg.glowIntensity), between (arg.redColorA, arg.redColorB),
                                         between (arg.greenColorA, arg.greenColorB), between (arg.blueColorA, arg.blueColorB));
        }
        return glow;
    }

    template <typename MakeGlow>
    void applyGlow (uint32_t* pixels, long width, long height, const GlowArg& arg, MakeGlow makeGlow)
    {
        if (pixels == nullptr || width < 1 || height < 1)
            return;

        const auto memory = WorkMemory ((size_t) (width * height));
        auto* glow = memory.data();
        eachPixel (glow, pixels, width, height, [=] (uint32_t, uint32_t p) { return makeGlow (p); });
        // An effect in one dimension gets a radius of 0 in the other; any other value of dimension
        // blurs both ways.
        CanvasFunctions::FastBlur_32_LE (glow, width, height, false, arg.dimension == Dimension::VERTICAL ? 0 : arg.glowRadius,
                                         arg.dimension == Dimension::HORIZONTAL ? 0 : arg.glowRadius);

        if (arg.compositeOriginal == CompositeOriginal::BEHIND)
            BlendFunctions::Blend_Add_32_LE (pixels, width, height, glow, 100, width, height, 0, 0, nullptr);
        else if (arg.compositeOriginal == CompositeOriginal::NONE)
            eachPixel (pixels, glow, width, height, [] (uint32_t, uint32_t g) { return g; });
        else
            eachPixel (pixels, glow, width, height,
                       [] (uint32_t p, uint32_t g) { return blending::Over<blending::Normal>::of (g, p, 100); });
    }
}

void CanvasFunctions::AlphaGlow_32_LE (uint32_t* pixels, long width, long height, GlowArg& arg)
{
    const auto glow = glowBetweenColours (arg);
    applyGlow (pixels, width, height, arg, [&glow] (uint32_t p) { return glow[(size_t) alpha (p)]; });
}

void CanvasFunctions::ColorGlowAB_32_LE (uint32_t* pixels, long width, long height, GlowArg& arg)
{
    const auto glow = glowBetweenColours (arg);
    // Weighted by alpha, so that a bright but nearly transparent pixel hardly glows.
    applyGlow (pixels, width, height, arg, [&glow] (uint32_t p) { return glow[(size_t) over255 (luminance::whole (p) * alpha (p))]; });
}

// Each channel glows by its own level.
void CanvasFunctions::ColorGlow_32_LE (uint32_t* pixels, long width, long height, GlowArg& arg)
{
    std::array<int, 256> levels;
    for (int level = 0; level < 256; ++level)
        levels[(size_t) level] = rounded (level * strength (arg, level) * arg.glowIntensity);

    applyGlow (pixels, width, height, arg, [&levels] (uint32_t p)
    {
        const auto r = levels[(size_t) red (p)], g = levels[(size_t) green (p)], b = levels[(size_t) blue (p)],
            most = larger (r, larger (g, b));
        // At least 1, as the division would otherwise be by 0 for a pixel without glow.
        const auto reciprocal = 1.0f / (float) larger (2 * most, 1);
        // Stretches the colour so that its strongest channel is 255, while the alpha carries the
        // strength. Levels of 100 and 50 become 255 and (25500 + 100) / 200 = 128, with alpha 100
        // on an opaque pixel. The added most rounds to the nearest.
        const auto full = [=] (int c) { return quotient (2 * 255 * c + most, reciprocal); };
        const auto a = over255 (alpha (p) * most + 127);
        return most == 0 || alpha (p) == 0 ? 0 : word (a, full (r), full (g), full (b));
    });
}
