// Turns the picture into a grey relief, lit from one side.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// Turns the direction and the relief into a horizontal and a vertical offset for the canvas
// function, and mixes the result with the original picture.
class EmbossEffect : public Effect
{
public:
    EmbossEffect() : Effect ({ "ADBE Emboss", "Emboss" }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        // The factor is pi / 180. With a direction of 90 degrees and a relief of 2, depth is 6,
        // and the offset is about 0 across and 6 down the vertical axis before it is scaled to the
        // canvas.
        const auto radians = direction.number (frame) * 0.01745329, depth = 3 * relief.number (frame), sharpness = contrast.number (frame);

        // A new one would turn everything grey.
        if (depth == 0 && sharpness == 0)
            return;

        compositeWithOriginal (canvas, original.number (frame), [&]
        {
            // The casts drop fractions of a pixel. Dividing by 327.67 brings the contrast from 0
            // to 32767 down to 0 to 100.
            canvas.run (CanvasFunctions::Emboss_32_LE, (long) frame.pixelsOnCanvas (depth * std::cos (radians)),
                        (long) frame.pixelsOnCanvas (depth * std::sin (radians)), (short) (sharpness / 327.67));
        });
    }

private:
    Attribute& direction = angle ("Direction", 0);
    Attribute& relief = slider ("Relief", 0, 0, 1000).withStep (0.1);
    Attribute& contrast = slider ("Contrast", 0, 0, 32767);
    Attribute& original = percentage ("Blend With Original", 0);
};

static const Effect::Registration<EmbossEffect> emboss;
