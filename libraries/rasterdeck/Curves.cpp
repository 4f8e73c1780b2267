// Adjustments in which each channel's result depends on that channel alone.
#include <rasterdeck/CanvasFunctions.h>
#include <rasterdeck/ColourTables.h>
#include <rasterdeck/LookupTables.h>
#include <rasterdeck/NarrowChannels.h>

using namespace pixel;

namespace
{
    using Curve = std::array<unsigned char, 256>;

    template <typename Formula>
    constexpr Curve curveOf (Formula formula)
    {
        Curve curve {};
        // The result is cast to a byte without a limit, so a formula must stay within 0 to 255 by
        // itself.
        for (int i = 0; i < 256; ++i)
            curve[(size_t) i] = (unsigned char) formula (i);
        return curve;
    }

    constexpr auto identity = curveOf ([] (int i) { return i; });

    void applyCurve (uint32_t* pixels, long width, long height, const Curve& curve, Channel channel)
    {
        const auto changes = [channel] (Channel own) { return channel == own || channel == AllChannels
                                                        || (channel == RGB && own != Alpha); };
        // Both sides of the choice are const Curve objects, so it yields one of them and not a
        // copy, and the pointer stays valid until ColourTables has read it.
        const auto tableOf = [&] (Channel own) { return (changes (own) ? curve : identity).data(); };
        const ColourTables tables (tableOf (Red), tableOf (Green), tableOf (Blue));

        if (! changes (Alpha))
            return tables.map (pixels, width, height);

        eachPixel (pixels, width, height, [&tables, &curve] (uint32_t p)
        {
            return (tables.mapped (p) & 0xffffff) | (uint32_t) curve[(size_t) alpha (p)] << 24;
        });
    }
}

void CanvasFunctions::AdjustBrightnessContrast_32_LE (uint32_t* pixels, long width, long height, short brightness, short contrast,
                                                      Channel channel)
{
    if (brightness == 0 && contrast == 0)
        return;

    const auto added = std::clamp ((int) brightness, -100, 100);
    auto factor = (float) (std::clamp ((int) contrast, -100, 100) + 100) * 0.01f;
    // Raised contrast is cubed: 50 gives 1.5 to the third, 3.375, and 100 gives 8, while -50
    // simply gives 0.5.
    if (contrast >= 0)
        factor = factor * factor * factor;

    applyCurve (pixels, width, height, curveOf ([=] (int c)
    {
        // Brightness is added and limited first, then the distance from 128 is scaled: 138 with
        // contrast 100 becomes 128 + 10 * 8 = 208. At contrast -100 all values end at 128.
        return limited ((int) std::floor ((limited (c + added) - 128) * (double) factor + 0.5) + 128);
    }), channel);
}

void CanvasFunctions::CreateInputGradient_32_LE (unsigned char* table, unsigned short black, unsigned short white, float gamma)
{
    black = std::min<unsigned short> (black, 255);
    white = std::min<unsigned short> (white, 255);
    // The order settles overlaps: when black is not below white, the second fill wins, all entries
    // up to black are 0 and the ramp is left out.
    std::fill (table + white, table + 256, (unsigned char) 255);
    std::fill (table, table + black + 1, (unsigned char) 0);

    // With black 50, white 200 and gamma 2, entry 125 has k = 75, half the way, and gets the root
    // of 0.5 times 255, rounded to 180.
    for (int k = 0; k < white - black; ++k)
        table[black + k] = (unsigned char) std::floor (std::min (1.0, std::pow ((double) k / (white - black), 1.0 / gamma)) * 255 + 0.5);
}

void CanvasFunctions::CreateOutputGradient_32_LE (unsigned char* table, unsigned short outBlack, unsigned short outWhite)
{
    // outBlack may lie above outWhite; the line then falls, and 255 to 0 makes a negative.
    for (int i = 0; i < 256; ++i)
        table[i] = (unsigned char) limited ((int) std::floor (i * (outWhite - outBlack) / 255.0 + outBlack + 0.5));
}

void CanvasFunctions::Levels_32_LE (uint32_t* pixels, long width, long height, const unsigned char* input, const unsigned char* output,
                                    Channel channel)
{
    if (input != nullptr && output != nullptr && channel != AllChannels)
        applyCurve (pixels, width, height, curveOf ([=] (int c) { return output[input[c]]; }), channel);
}

void CanvasFunctions::ApplyCurvedLevels (uint32_t* pixels, unsigned long width, unsigned long height, const LevelsData& levels,
                                         Channel channel)
{
    auto curve = identity;
    // Inputs are cut to whole numbers and wrapped to 0 to 255. Entries that no pair names keep the
    // identity, and of two pairs with the same input the later one counts.
    for (int i = 0; i < 256; ++i)
        curve[(size_t) ((int) levels.inputval[i] & 255)] = (unsigned char) limited ((int) levels.outputval[i]);
    applyCurve (pixels, (long) width, (long) height, curve, channel);
}

void CanvasFunctions::LevelChannelInImage (uint32_t* pixels, long width, long height, Channel channel, double input, double output)
{
    applyCurve (pixels, width, height, curveOf ([=] (int c)
    {
        // Input 50 and output 200 give a ramp from 0 to 150; swapped, it falls from 150 at 0 to 0
        // at 255.
        return limited ((int) (input <= output ? c * (output - input) / 255 : (255 - c) * (input - output) / 255));
    }), channel);
}

void CanvasFunctions::Invert_32_LE (uint32_t* pixels, long width, long height, Channel channel)
{
    const auto bits = channel == RGB ? 0xffffff : channel == AllChannels ? 0xffffffff : channel == Alpha ? 0xff000000
                    : channel == Red ? 0xff0000 : channel == Green ? 0xff00 : channel == Blue ? 0xff : 0u;
    eachPixel (pixels, width, height, [bits] (uint32_t p) { return p ^ bits; });
}

void CanvasFunctions::Threshold_32_LE (uint32_t* pixels, long width, long height, ThresholdArg& arg)
{
    eachPixel (pixels, width, height, [arg] (uint32_t p)
    {
        const auto decided = [] (bool wanted, int c, float threshold) { return ! wanted ? c : (float) c > threshold ? 255 : 0; };
        const auto q = word (decided (arg.modifyForAlpha, alpha (p), arg.alphaThreshold),
                             decided (arg.modifyForRed, red (p), arg.redThreshold),
                             decided (arg.modifyForGreen, green (p), arg.greenThreshold),
                             decided (arg.modifyForBlue, blue (p), arg.blueThreshold));
        // Luminance is judged after the channels have had their own thresholds, from q and not
        // from p, and replaces all three colours while alpha stays.
        const auto bright = (float) luminance::whole (q) > arg.luminanceThreshold ? 0xffffffu : 0u;
        return arg.modifyForLuminance ? (q & 0xff000000) | bright : q;
    });
}
