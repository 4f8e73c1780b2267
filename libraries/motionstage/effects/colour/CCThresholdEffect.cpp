// Drives channels to their ends: the luminance, all colours, the alpha, or each colour at a level of its own.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// Files hold a fraction, the editors' slider goes up to 100.
static double percentOf (double value)      { return value <= 1 ? 100 * value : value; }

class CCThresholdEffect : public Effect
{
public:
    CCThresholdEffect() : Effect ({ "CC Threshold", "CC Threshold" }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        // The slider is a fraction of the full channel value: 0.2 gives a level of 51, and 204
        // when inverted.
        const auto value = (float) (255 * threshold.number (frame)), level = invert.isOn (frame) ? 255 - value : value;
        const auto chosen = channel.chosenText (frame);
        const bool rgb = chosen == "RGB", alpha = chosen == "Alpha", luminance = chosen == "Luminance";

        // Any other choice, such as "Saturation", leaves the picture untouched.
        if (! rgb && ! alpha && ! luminance)
            return;

        // The same level goes to every channel and to the luminance; the flags in front select
        // which of them are used. "RGB" switches the three colours on together.
        ThresholdArg arg { alpha, rgb, rgb, rgb, luminance, level, level, level, level, level };
        // percentOf lets both forms of the value through: 0.5 and 50 each give 50 percent. Exactly
        // 1 counts as a fraction and gives 100.
        compositeWithOriginal (canvas, percentOf (original.number (frame)), [&] { canvas.run (CanvasFunctions::Threshold_32_LE, arg); });
    }

private:
    Attribute& threshold = slider ("Threshold", 0, 0, 1).withStep (0.1);
    Attribute& channel = popup ("Channel", 0, { "Luminance", "RGB", "Saturation", "Alpha" });
    Attribute& invert = checkbox ("Invert", false);         // the level, not the result
    Attribute& original = percentage ("Blend w. Original", 0);
};

// Unlike the effect above, it has a level for each colour and inverts the finished channels
// instead of the levels.
class CCThresholdRGBEffect : public Effect
{
public:
    CCThresholdRGBEffect() : Effect ({ "CC Threshold RGB", "CC Threshold RGB" }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto level = [&] (const Attribute& threshold) { return (float) (255 * threshold.number (frame)); };
        // Only the colours are switched on, so the zeros for alpha and luminance have no part in
        // the result.
        ThresholdArg arg { false, true, true, true, false, 0, level (red), level (green), level (blue), 0 };

        compositeWithOriginal (canvas, percentOf (original.number (frame)), [&]
        {
            canvas.run (CanvasFunctions::Threshold_32_LE, arg);

            // Has to follow the threshold, whose result it turns round. It belongs to the work, so
            // the original that is laid over afterwards is not inverted.
            for (auto [invert, channel] : { std::pair { &invertRed, Red }, std::pair { &invertGreen, Green },
                                            std::pair { &invertBlue, Blue } })
                if (invert->isOn (frame))
                    canvas.invert (channel);
        });
    }

private:
    Attribute& red = slider ("Red Threshold", 0, 0, 1).withStep (0.1);
    Attribute& green = slider ("Green Threshold", 0, 0, 1);
    Attribute& blue = slider ("Blue Threshold", 0, 0, 1);
    Attribute& invertRed = checkbox ("Invert Red Channel", false);
    Attribute& invertGreen = checkbox ("Invert Green Channel", false);
    Attribute& invertBlue = checkbox ("Invert Blue Channel", false);
    Attribute& original = percentage ("Blend w. Original", 0);
};

static const Effect::Registration<CCThresholdEffect> threshold;
static const Effect::Registration<CCThresholdRGBEffect> thresholdRGB;
