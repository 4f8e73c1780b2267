// Softens the picture, almost as a Gaussian blur does.
#include <motionstage/effects/blur/BlurDimensions.h>
#include <rasterdeck/Canvas.h>

class FastBlurEffect : public Effect
{
public:
    FastBlurEffect() : Effect ({ "ADBE Fast Blur", "Fast Blur", "Blur", 0 }) {}

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        // A quarter of the slider's value is the radius, and radii cuts it to whole pixels: at a
        // frame scale of 1, 40 gives 10, while 3 gives 0.75 and so 0.
        if (const auto radii = BlurDimensions::radii (dimensions.choice (frame), frame.onCanvas (0.25 * blurriness.number (frame))))
            compositeWithOriginal (canvas, original.number (frame),
                                   [&] { canvas.fastBlur (repeatEdges.isOn (frame), radii->x, radii->y); });
    }

private:
    Attribute& blurriness = slider ("Blurriness", 0, 0, 300);
    // Starts with the first choice, both directions, so the blur works without one having been
    // made.
    Attribute& dimensions = popup ("Blur Dimensions", 1, BlurDimensions::names());
    Attribute& repeatEdges = checkbox ("Repeat Edge Pixels", true);
    Attribute& original = percentage ("Composite with Original", 0);
};

static const Effect::Registration<FastBlurEffect> fastBlur;
