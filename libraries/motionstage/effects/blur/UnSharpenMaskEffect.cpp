// Sharpens the picture by what a blur would take from it.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

class UnSharpenMaskEffect : public Effect
{
public:
    UnSharpenMaskEffect() : Effect ({ "Unsharpen Mask", "Unsharpen Mask", "Unsharpen Mask", 0 }) {}

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        // The radius is limited in source pixels, before it is converted, so on the canvas it can
        // exceed 100: at a frame scale of 0.5, 100 becomes 200. Threshold and amount lose their
        // fractions, so 5.9 counts as 5.
        canvas.UnsharpenMask (canvas.getFrameBuffer(), (unsigned long) canvas.getWidth(), (unsigned long) canvas.getHeight(),
                              frame.onCanvas (juce::jlimit (0.0, 100.0, radius.number (frame))), (int) threshold.number (frame),
                              (int) amount.number (frame));
    }

private:
    Attribute& amount = slider ("Amount", 5, 0, 100);
    // Moves in tenths because the radius, unlike the other two, is passed on with its fraction.
    Attribute& radius = slider ("Radius", 1, 0, 100).withStep (0.1);
    Attribute& threshold = slider ("Threshold", 0, 0, 255).withUnits (AttributeUnits::percent);
};

static const Effect::Registration<UnSharpenMaskEffect> unsharpenMask;
