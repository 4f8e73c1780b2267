// Makes the picture disappear behind a straight edge.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// Keeps nothing between frames: direction, completion and softness are read anew for each one.
class LinearWipeEffect : public Effect
{
public:
    LinearWipeEffect() : Effect ({ "ADBE Linear Wipe", "Linear Wipe", "", 0 }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto degrees = (float) direction.number (frame);
        // One is added so that the softness is 1, not 0, without a feather.
        const auto softness = (int) frame.onCanvas (feather.number (frame)) + 1;
        // One turn is added to a negative angle, so -90 becomes 270; others pass as they are. The
        // same softness is given twice.
        canvas.run (CanvasFunctions::LinearWipe_32_LE, degrees < 0 ? degrees + 360 : degrees, (int) completion.number (frame),
                    softness, softness);
    }

private:
    Attribute& completion = percentage ("Transition Completion", 0);
    Attribute& direction = angle ("Wipe Angle", 0);
    Attribute& feather = slider ("Feather", 0, 0, 32000);
};

static const Effect::Registration<LinearWipeEffect> linearWipe;
