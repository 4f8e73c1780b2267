// Fills the picture with a gradient between two colours; its alpha stays.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// Derives a centre, a length and, for the linear shape, an angle from the two points, and lets the
// canvas draw the gradient from them. Both shapes share the length and the colours, and are mixed
// with the original in the same way.
class RampEffect : public Effect
{
public:
    RampEffect() : Effect ({ "ADBE Ramp", "Ramp" }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto from = start.point (frame), way = end.point (frame) - from;
        const auto centre = frame.pixelsOnCanvas (from);
        const auto first = startColour.pixel (frame), last = endColour.pixel (frame);
        // The length is the longer side, not the diagonal: a way of 300, -400 counts as 400.
        const auto right = (int) way.x, fullLength = std::max (std::abs (right), std::abs ((int) way.y));
        // Scaling down leaves at least three pixels, or the full length if that is shorter: 200
        // scaled to 2 becomes 3, while a length of 0 stays 0.
        const auto length = std::max (std::min (3, fullLength), frame.pixelsOnCanvas (fullLength));

        // The slider runs from 0 to 1 but a percentage is needed, so 0.25 becomes 25.
        compositeWithOriginal (canvas, 100 * original.number (frame), [&]
        {
            if (shape.chosenText (frame) != "Linear Ramp")
                return canvas.run (CanvasFunctions::RadialColorRamp_32_LE, first, last, centre.x, centre.y, length);

            // Only the direction and the length count: the ramp lies in the middle, moved by its width.
            const auto degrees = right == 0 ? std::copysign (90.0, way.y) : juce::radiansToDegrees (std::atan (way.y / right));
            // A way of 100, 100 gives 45 degrees. An upright one gives 90 or -90 without dividing
            // by zero. Opposite ways share an angle, as 100, -100 and -100, 100 both give -45, and
            // differ only in the sign of the width passed here.
            canvas.run (CanvasFunctions::LinearColorRamp_32_LE, first, last, (float) degrees, frame.pixelsOnCanvas (right), length);
        });
    }

private:
    Attribute& start = point ("Start of Ramp", 0, 0).withUnits (AttributeUnits::pixels);
    Attribute& startColour = colour ("Start Color", {});
    Attribute& end = point ("End of Ramp", 0, 0).withUnits (AttributeUnits::pixels);
    Attribute& endColour = colour ("End Color", {});
    Attribute& shape = popup ("Ramp Shape", 0, { "Linear Ramp", "Radial Ramp" });
    Attribute& scatter = slider ("Ramp Scatter", 0, 0, 512).withStep (0.1);     // only kept
    Attribute& original = slider ("Blend With Original", 0, 0, 1).withUnits (AttributeUnits::percent);
};

static const Effect::Registration<RampEffect> ramp;
