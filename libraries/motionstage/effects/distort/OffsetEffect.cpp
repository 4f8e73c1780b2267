// Moves the picture; what leaves it on one side comes back on the other.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// Shifts the picture by a distance scaled to the canvas, and mixes the unshifted original back in
// by a percentage.
class OffsetEffect : public Effect
{
public:
    OffsetEffect() : Effect ({ "ADBE Offset", "Offset", "Offset", 0 }) {}

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto by = shift.point (frame);
        // The casts cut fractions toward zero, so both 2.7 and -2.7 move the picture by two
        // pixels.
        compositeWithOriginal (canvas, original.number (frame),
                               [&] { canvas.offset ((long) frame.onCanvas (by.x), (long) frame.onCanvas (by.y)); });
    }

private:
    Attribute& shift = point ("Shift Center To", 0, 0).withUnits (AttributeUnits::pixels);
    Attribute& original = percentage ("Composite with Original", 0);
};

static const Effect::Registration<OffsetEffect> offset;
