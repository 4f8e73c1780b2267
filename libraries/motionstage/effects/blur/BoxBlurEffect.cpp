// Replaces each pixel by the mean of a box around it.
#include <motionstage/effects/blur/BlurDimensions.h>
#include <rasterdeck/Canvas.h>

class BoxBlurEffect : public Effect
{
public:
    BoxBlurEffect() : Effect ({ "ADBE Box Blur", "Box Blur", "", 0 }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        if (const auto radii = BlurDimensions::radii (dimensions.choice (frame), frame.onCanvas (radius.number (frame))))
            canvas.run (CanvasFunctions::BoxBlur_32_LE, repeatEdges.isOn (frame), radii->x, radii->y);
    }

private:
    Attribute& radius = slider ("Blur Radius", 0, 0, 30000);
    Attribute& iterations = slider ("Iterations", 0, 1, 50);        // only kept: the blur always takes one
    Attribute& dimensions = popup ("Blur Dimensions", 0, BlurDimensions::names());
    Attribute& repeatEdges = checkbox ("Repeat Edge Pixels", false);
};

static const Effect::Registration<BoxBlurEffect> boxBlur;
