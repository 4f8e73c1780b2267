// Draws the lines between cells, or the cells between the lines.
#include <motionstage/effects/generators/CellControls.h>

// Takes its cell and its way of blending from CellControls, as the checkerboard does, and adds the
// thickness of the lines and a switch that exchanges lines and cells. The values are read at the
// frame's time and lengths are scaled to the canvas before one function draws the pattern.
class GridEffect : public Effect
{
public:
    GridEffect() : Effect ({ "ADBE Grid", "Grid" }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto cell = cells.cellAt (frame);

        // In Multiply at 40 percent, the grid is drawn in full on a copy, which is then blended at
        // 40. With None it is drawn at 40 straight away.
        CellControls::draw (canvas, mode.chosenText (frame), (int) opacity.number (frame), [&] (Canvas& target, int percent)
        {
            // The two feathers have always worked the other way round.
            GridArg arg { cell.getX(), cell.getY(), cell.getWidth(), cell.getHeight(),
                          (int) frame.onCanvas (featherHeight.number (frame)), (int) frame.onCanvas (featherWidth.number (frame)),
                          frame.pixelsOnCanvas (border.number (frame)), lineColour.pixel (frame), (int8_t) percent, invert.isOn (frame) };
            // This runs once for each render, on whichever canvas draw has picked.
            target.run (CanvasFunctions::Grid_32_LE, arg);
        });
    }

private:
    // By default the size comes from the corner at 1, 1 and the anchor at 0, 0, so a cell is one
    // unit wide and high until either is moved. Width and Height count only with the other two
    // choices, and the second uses Width for both sides.
    const CellControls cells { point ("Anchor", 0, 0).withUnits (AttributeUnits::pixels),
                               popup ("Size From", 1, { "Corner Point", "Width Slider", "Width & Height Sliders" }),
                               point ("Corner", 1, 1).withUnits (AttributeUnits::pixels),
                               slider ("Width", 1, 1, 4000).withUnits (AttributeUnits::percent),
                               slider ("Height", 1, 1, 4000).withUnits (AttributeUnits::percent) };
    Attribute& border = slider ("Border", 1, 0, 2000);
    Attribute& feather = group ("Feather");
    Attribute& featherWidth = slider ("Width", 1, 0, 400);
    Attribute& featherHeight = slider ("Height", 1, 0, 400);
    Attribute& featherEnd = add ("Height", ATTR_CUSTOM).withStep (0).withoutKeyframes();
    Attribute& invert = checkbox ("Invert Grid", false);
    Attribute& lineColour = colour ("Color", {});
    Attribute& opacity = percentage ("Opacity", 0);
    Attribute& mode = popup ("Blending Mode", 0, CellControls::modes());
};

static const Effect::Registration<GridEffect> grid;
