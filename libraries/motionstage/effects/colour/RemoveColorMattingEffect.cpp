// Takes a background out of soft pixels that were premultiplied with it.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

class RemoveColorMattingEffect : public Effect
{
public:
    RemoveColorMattingEffect() : Effect ({ "ADBE Remove Color Matting", "Remove Color Matting" }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto colour = background.colour (frame);
        canvas.removeColorMatting (colour.red, colour.green, colour.blue);
    }

private:
    Attribute& background = colour ("Background Color", {});
};

static const Effect::Registration<RemoveColorMattingEffect> removeColorMatting;
