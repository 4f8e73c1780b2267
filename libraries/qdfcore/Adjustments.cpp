/*
 * Turns the settings of an adjustment layer into a function that recolours a run of pixels in
 * place. The settings are worked out once, and the result then serves for each pixel: levels and
 * brightness become tables of 256 entries, while the mixer, the single hue and the threshold
 * calculate from the pixel's channels. The functions carry copies of what they need, so the layer
 * needn't outlive them.
 */
#include <qdfcore/Adjustments.h>
#include <rasterdeck/CanvasFunctions.h>
#include <rasterdeck/HueSaturation.h>

using namespace pixel;

namespace
{
    using Curve = std::array<unsigned char, 256>;

    // Files may hold any number.
    Curve curveOf (const Levels_Input& levels)
    {
        const auto byte = [] (int value) { return (unsigned short) limited (value); };
        // std::clamp hands NaN through, since comparisons with it are false. Whatever isn't finite
        // counts as 1, infinity too.
        const auto gamma = std::isfinite (levels.gamma) ? std::clamp (levels.gamma, 0.01f, 100.0f) : 1.0f;
        Curve in, out;
        CanvasFunctions::CreateInputGradient_32_LE (in.data(), byte (levels.inputBlack), byte (levels.inputWhite), gamma);
        CanvasFunctions::CreateOutputGradient_32_LE (out.data(), byte (levels.outputBlack), byte (levels.outputWhite));

        // Joins both curves, so that a pixel needs one lookup: the input curve's result is the
        // index into the output curve.
        for (auto& value : in)
            value = out[value];

        return in;
    }

    Adjustment throughCurves (const Curve& reds, const Curve& greens, const Curve& blues)
    {
        return [=] (uint32_t* pixels, long count)
        {
            // The pointers spare a copy of three tables. They lead into the outer function's own
            // copies, which outlast the call.
            eachPixel (pixels, count, 1, [r = reds.data(), g = greens.data(), b = blues.data()] (uint32_t p)
            {
                return word (alpha (p), r[red (p)], g[green (p)], b[blue (p)]);
            });
        };
    }

    // Each channel by itself, then all of them together.
    Adjustment levels (const LayerData& layer)
    {
        const auto together = curveOf (layer.rgbLevels);
        const auto with = [&] (const Levels_Input& own)
        {
            auto curve = curveOf (own);

            for (auto& value : curve)
                value = together[value];

            return curve;
        };
        return throughCurves (with (layer.redLevels), with (layer.greenLevels), with (layer.blueLevels));
    }

    Adjustment brightnessAndContrast (const LayerData& layer)
    {
        const auto factor = (float) (std::clamp (layer.contrast, -100, 100) + 100) * 0.01f;
        const auto steepness = layer.contrast >= 0 ? factor * factor * factor : factor;
        const auto brighter = std::clamp (layer.bright, -100, 100);
        Curve curve;

        // Contrast turns the line around 128, after brightness has moved it. At contrast 50 and
        // brightness 0 the steepness is 1.5 cubed, 3.375, so 138 becomes 34 + 128 = 162. At
        // contrast -100 it is 0, and every value becomes 128.
        for (int c = 0; c < 256; ++c)
            curve[(size_t) c] = (unsigned char) limited ((int) std::floor ((float) (c + brighter - 128) * steepness + 0.5f) + 128);

        return throughCurves (curve, curve, curve);
    }

    Adjustment channelMixer (const LayerData& layer)
    {
        struct Row
        {
            // Weights are percentages, and a constant of 100 adds a full 255. With 50, 50, 0 and a
            // constant of 10, red 200 and green 100 give 100 + 50 + 25.5, cut to 175.
            explicit Row (const ChannelMixer_Input& m) : r (m.red * 0.01), g (m.green * 0.01), b (m.blue * 0.01),
                white (m.constant * 2.55) {}

            int of (uint32_t p) const
            {
                const auto sum = r * red (p) + g * green (p) + b * blue (p) + white;
                // Limited while still a double, since a number outside the range of int has no
                // defined conversion.
                return (int) std::min (255.0, std::max (0.0, sum));
            }

            double r, g, b, white;
        };
        // One row for all three channels makes them equal, which is grey.
        const Row reds (layer.mixerRed), greens (layer.isMonochrome ? layer.mixerRed : layer.mixerGreen),
            blues (layer.isMonochrome ? layer.mixerRed : layer.mixerBlue);

        return [=] (uint32_t* pixels, long count)
        {
            eachPixel (pixels, count, 1, [=] (uint32_t p) { return word (alpha (p), reds.of (p), greens.of (p), blues.of (p)); });
        };
    }

    // Every colour gets the same hue and keeps its own saturation and value; strong ones are weakened.
    Adjustment oneHue (const LayerData& layer)
    {
        // The remainder keeps the sign, so a second turn is added: -30 becomes 330.
        const auto hue = (layer.h % 360 + 360) % 360, lightness = std::clamp (layer.v, -100, 100);
        // A saturation of 25 percent changes nothing.
        const auto more = layer.s <= 25 ? layer.s * 4.0 - 100 : std::floor ((layer.s - 25) * 1.3333 + 0.5);

        return [=, saturation = (int) std::clamp (more, -100.0, 100.0)] (uint32_t* pixels, long count)
        {
            eachPixel (pixels, count, 1, [=] (uint32_t p)
            {
                auto hsv = hues::Hsv ({ red (p), green (p), blue (p) });
                hsv.h = hue;
                auto c = hsv.rgb();
                const auto middle = (c.most() + c.least() + 1) / 2;
                const auto strong = hsv.s > 128 ? 3 : 0;
                // Strong colours go three quarters of the way to their middle: with channels from
                // 0 to 255 that is 128, and they end at 96 and 160.
                c = hues::adjusted (c.mapped ([=] (int channel) { return channel + (middle - channel) * strong / 4; }),
                                    saturation, lightness);
                return word (alpha (p), c.r, c.g, c.b);
            });
        };
    }

    Adjustment threshold (const LayerData& layer)
    {
        return [level = limited (layer.thresholdLevel)] (uint32_t* pixels, long count)
        {
            eachPixel (pixels, count, 1, [=] (uint32_t p)
            {
                const auto luminance = (299 * red (p) + 587 * green (p) + 114 * blue (p) + 500) / 1000;
                // A luminance equal to the level turns black, so at level 255 nothing is white.
                return (p & 0xff000000) | (luminance > level ? 0xffffffu : 0u);
            });
        };
    }
}

// A kind without a case gives an empty function, by which the compositor knows that it has to look
// for pixels instead.
Adjustment makeAdjustment (const LayerData& layer)
{
    switch (layer.kind)
    {
        case LayerData::LAYER_HSV:
            if (layer.isHSVColorized)
                return oneHue (layer);

            return [h = layer.h, s = layer.s, v = layer.v] (uint32_t* pixels, long count)
            {
                CanvasFunctions::HSVColorize_32_LE (pixels, count, 1, h, s, v, false, Masters);
            };

        case LayerData::LAYER_INVERT:
            return [] (uint32_t* pixels, long count) { CanvasFunctions::Invert_32_LE (pixels, count, 1, RGB); };

        case LayerData::LAYER_SOLIDCOLOR:
            return [colour = word (255, layer.solidColorR, layer.solidColorG, layer.solidColorB)] (uint32_t* pixels, long count)
            {
                std::fill (pixels, pixels + count, colour);
            };

        case LayerData::LAYER_BANDC:           return brightnessAndContrast (layer);
        case LayerData::LAYER_LEVELS:          return levels (layer);
        case LayerData::LAYER_CHANNELMIXER:    return channelMixer (layer);
        case LayerData::LAYER_THRESHOLD:       return threshold (layer);
        default:                               return {};
    }
}
