// Sweeps the picture away around a point, as the hand of a clock would.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

class RadialWipeEffect : public Effect
{
public:
    RadialWipeEffect() : Effect ({ "ADBE Radial Wipe", "Radial Wipe", "", 0 }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto at = frame.pixelsOnCanvas (centre.point (frame));
        const auto chosen = direction.choice (frame);

        if (chosen >= Clockwise && chosen <= Both)
            canvas.run (CanvasFunctions::RadialWipe_32_LE, (long) at.x, (long) at.y, (float) completion.number (frame),
                        (int) frame.onCanvas (feather.number (frame)), (WipeDirection) chosen);
    }

private:
    Attribute& completion = percentage ("Transition Completion", 0);
    Attribute& start = angle ("Start Angle", 0);        // only kept: the sweep starts above the centre
    Attribute& centre = point ("Wipe Center", 0, 0).withUnits (AttributeUnits::pixels);
    Attribute& direction = popup ("Wipe", 0, { "Clockwise", "Counterclockwise", "Both" });
    Attribute& feather = slider ("Feather", 0, 0, 32000);
};

static const Effect::Registration<RadialWipeEffect> radialWipe;
