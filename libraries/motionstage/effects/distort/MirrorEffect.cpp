// Replaces one side of a line by the reflection of the other.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

class MirrorEffect : public Effect
{
public:
    MirrorEffect() : Effect ({ "ADBE Mirror", "Mirror", "", 0 }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto at = frame.pixelsOnCanvas (centre.point (frame));
        canvas.run (CanvasFunctions::Mirror_32_LE, (long) at.x, (long) at.y, (float) direction.number (frame));
    }

private:
    Attribute& centre = point ("Reflection Center", 0, 0).withUnits (AttributeUnits::pixels);
    Attribute& direction = angle ("Reflection Angle", 0);
};

static const Effect::Registration<MirrorEffect> mirror;
