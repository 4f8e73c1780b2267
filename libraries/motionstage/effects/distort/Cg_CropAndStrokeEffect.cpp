// Shows a part of the picture, with a frame around it if wanted.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// Collects the crop's corners, the pan and the stroke's settings for the frame and passes them to
// one canvas function, which does all the drawing. Positions and thickness are first converted to
// the canvas's pixels, so that the crop and its frame fit a canvas of another size.
class Cg_CropAndStrokeEffect : public Effect
{
public:
    Cg_CropAndStrokeEffect() : Effect ({ "CG_CropAndStroke", "CG_CropAndStroke" }) {}

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        // The three points go through the same conversion, so they keep their places relative to
        // each other.
        const auto place = [&] (const Attribute& point) { return frame.pixelsOnCanvas (point.point (frame)).toFloat(); };
        const auto from = place (start), to = place (end), moved = place (pan);
        const auto line = strokeColour.colour (frame);

        // The values are matched by position alone: start, end, pan, composite, colour, opacity,
        // thickness, switch, original. The switch is passed on and not tested here, since the crop
        // is wanted without a stroke too.
        CropAndStrokeArg arg { from.x, from.y, to.x, to.y, moved.x, moved.y, (int32_t) composite.number (frame), line.red,
                               line.green, line.blue,
                               (float) opacity.number (frame), frame.pixelsOnCanvas (thickness.number (frame)), hasStroke.isOn (frame),
                               (int32_t) original.number (frame) };
        canvas.run (CanvasFunctions::CropAndStroke, arg);
    }

private:
    Attribute& corner (const char* name)        { return point (name, 0, 0).withUnits (AttributeUnits::pixels); }

    // Members are set up in the order of their declaration, so each group has to stand before its
    // attributes and the nameless one after them.
    Attribute& crop = group ("Crop");
    Attribute& start = corner ("Start Point");
    Attribute& end = corner ("End Point");
    Attribute& cropEnd = group();
    Attribute& pan = corner ("Pan");
    Attribute& hasStroke = checkbox ("Enable Stroke", false);
    Attribute& stroke = group ("Stroke");
    Attribute& strokeColour = colour ("Color", {});
    Attribute& thickness = slider ("Thickness", 0, 0, 10000);
    Attribute& opacity = slider ("Opacity", 0, 0, 100);
    Attribute& composite = slider ("Composite", 0, 1, 3);       // as CompositeOriginal
    Attribute& strokeEnd = group();
    Attribute& original = percentage ("Blend With Original", 0);
};

static const Effect::Registration<Cg_CropAndStrokeEffect> cropAndStroke;
