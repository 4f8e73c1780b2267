// Gives the picture a transparent margin, into which the effects after this one can draw.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

class GrowBoundsEffect : public Effect
{
public:
    GrowBoundsEffect() : Effect ({ "ADBE GROW BOUNDS", "Grow Bounds", "", 0 }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto pixels = (long) frame.pixelsOnCanvas (margin.number (frame));

        if (! frame.sizeIsFixed && pixels != 0)
            canvas.growBounds (pixels, pixels, pixels, pixels);
    }

private:
    Attribute& margin = slider ("Pixels", 0, 0, 10000);
};

static const Effect::Registration<GrowBoundsEffect> growBounds;
