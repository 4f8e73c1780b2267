// Fills the frame with small copies of the picture.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// Finds the top-left corner of one tile from its centre and leaves the repeating to the canvas
// function, which gets the tile's size in percent.
class MotionTileEffect : public Effect
{
public:
    MotionTileEffect() : Effect ({ "ADBE Tile", "Motion Tile", "", 0 }) {}

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto at = centre.point (frame);
        // Values above 100 are cut before the corner is worked out, so that place and size agree.
        const auto width = std::min (100.0, tileWidth.number (frame)), height = std::min (100.0, tileHeight.number (frame));
        // Dividing by 200 takes the percentage and half of it in one step: on a canvas 1000 wide,
        // a tile of 50 percent centred at 500 starts at 500 - 250 = 250.
        canvas.run (CanvasFunctions::MotionTile_32_LE, (long) (frame.onCanvas (at.x) - (double) canvas.getWidth() * width / 200),
                    (long) (frame.onCanvas (at.y) - (double) canvas.getHeight() * height / 200), (int) width, (int) height);
    }

private:
    Attribute& centre = point ("Tile Center", 0, 0);
    Attribute& tileWidth = slider ("Tile Width", 50, 0, 100);
    Attribute& tileHeight = slider ("Tile Height", 50, 0, 100);

    // Only kept
    Attribute& outputWidth = slider ("Output Width", 0, 0, 30000);
    Attribute& outputHeight = slider ("Output Height", 0, 0, 30000);
    Attribute& mirrorEdges = checkbox ("Mirror Edges", true);
    Attribute& phase = angle ("Phase", 0);
    Attribute& horizontalPhase = checkbox ("Horizontal Phase Shift", true);
};

static const Effect::Registration<MotionTileEffect> motionTile { "Motion Tile" };
