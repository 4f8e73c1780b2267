// Makes each pixel white or black by its luminance.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

class ThresholdEffect : public Effect
{
public:
    ThresholdEffect() : Effect ({ "ADBE Threshold", "Threshold" }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        ThresholdArg arg { .modifyForLuminance = true, .luminanceThreshold = (float) level.number (frame) };
        canvas.run (CanvasFunctions::Threshold_32_LE, arg);
    }

private:
    Attribute& level = slider ("Level", 0, 0, 255);
};

static const Effect::Registration<ThresholdEffect> threshold;
