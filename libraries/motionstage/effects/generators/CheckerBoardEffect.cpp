// Draws a checkerboard of one colour and nothing.
#include <motionstage/effects/generators/CellControls.h>

// Works out one cell in canvas pixels and has the canvas function repeat it as a board.
// CellControls supplies the cell and decides whether the board is drawn on the canvas itself or on
// a copy that is then blended over it.
class CheckerBoardEffect : public Effect
{
public:
    CheckerBoardEffect() : Effect ({ "ADBE Checkerboard", "Checkerboard" }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto cell = cells.cellAt (frame);

        // Without a blend mode percent is the opacity itself. With one it is 100, since the
        // opacity then counts in the blending and would otherwise be applied twice.
        CellControls::draw (canvas, mode.chosenText (frame), (int) opacity.number (frame), [&] (Canvas& target, int percent)
        {
            // The two feathers have always worked the other way round.
            CheckerBoardArg arg { cell.getX(), cell.getY(), cell.getWidth(), cell.getHeight(),
                                  (int) frame.onCanvas (featherHeight.number (frame)), (int) frame.onCanvas (featherWidth.number (frame)),
                                  0, boardColour.pixel (frame), (int8_t) percent };
            // Draw on target, not on canvas: when blending, target is the copy.
            target.run (CanvasFunctions::CheckerBoard_32_LE, arg);
        });
    }

private:
    // The order has to be that of the references in CellControls. With the first size choice, an
    // anchor at 10, 10 and a corner at 60, 40 give cells of 50 by 30; a corner on the other side
    // gives the same size, still starting at the anchor.
    const CellControls cells { point ("Anchor", 0, 0).withUnits (AttributeUnits::pixels),
                               popup ("Size From", 0, { "Corner Point", "Width Slider", "Width & Height Slider" }),
                               point ("Corner", 0, 0).withUnits (AttributeUnits::pixels),
                               slider ("Width", 0, 1, 4000).withUnits (AttributeUnits::percent),
                               slider ("Height", 0, 1, 4000).withUnits (AttributeUnits::percent) };
    Attribute& feather = group ("Feather");
    Attribute& featherWidth = slider ("Width", 0, 0, 400);
    Attribute& featherHeight = slider ("Height", 0, 0, 400);
    Attribute& featherEnd = group ("Height");
    Attribute& boardColour = colour ("Color", {});
    Attribute& opacity = percentage ("Opacity", 0);
    Attribute& mode = popup ("Blending Mode", 0, CellControls::modes());
};

static const Effect::Registration<CheckerBoardEffect> checkerBoard;
