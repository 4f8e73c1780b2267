// Fills the frame with scaled copies of the picture, which can be moved and flipped.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// Makes one tile from a scaled copy of the picture, flips it and shifts its content, and then
// repeats it over the whole canvas. The order matters: the flips come before the shift, so they do
// not reverse its direction.
class Cg_Tile : public Effect
{
public:
    Cg_Tile() : Effect ({ "CG_Tile", "Tile", "Tile" }) {}

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto percent = scale.point (frame), at = shift.point (frame);
        const auto width = canvas.getWidth(), height = canvas.getHeight();
        // More than 100 percent counts as 100, so a tile is never larger than the canvas.
        // Fractions are dropped: 33 percent of 1920 gives 633.
        const auto tileWidth = (long) ((double) width * std::min (100.0, percent.x) / 100);
        const auto tileHeight = (long) ((double) height * std::min (100.0, percent.y) / 100);

        // A canvas 50 pixels wide at 1 percent would give a tile of no width; the picture then
        // stays as it is.
        if (tileWidth < 1 || tileHeight < 1)
            return;

        Canvas tile (canvas);
        tile.resample (tileWidth, tileHeight, FILTER_BILINEAR);

        // Both, the fourth entry, meets this condition and the next, so the tile is flipped twice.
        if (const auto chosen = flip.choice (frame); chosen == 2 || chosen == 4)
            tile.run (CanvasFunctions::FlipHorizontal_32_LE);

        if (const auto chosen = flip.choice (frame); chosen == 3 || chosen == 4)
            tile.run (CanvasFunctions::FlipVertical_32_LE);

        // At 50 percent the tiles are centred.
        const auto moved = [] (long size, long tileSize, double place)
        {
            // With a width of 1000 and tiles of 250, 50 percent gives 375 and 100 percent gives
            // 500, half a tile further.
            return (long) (0.5 * (double) (size - tileSize) + (double) tileSize * (place - 50) / 100);
        };
        tile.offset (moved (width, tileWidth, at.x), moved (height, tileHeight, at.y));
        canvas.run (CanvasFunctions::Tile, tile.getFrameBuffer(), tileWidth, tileHeight);
    }

private:
    Attribute& scale = add ("Scale", ATTR_LINKED_PAIR, { true, 100, 100 }).withLimits ({ false, 1, 1 }, { false, 100, 100 })
                           .withUnits (AttributeUnits::percent).withStep (0.5);
    Attribute& shift = point ("Offset", 50, 50).withLimits (0, { 200, 0 }).withStep (0.5);
    Attribute& flip = popup ("Flip", 1, { "No Flip", "Horizontal", "Vertical", "Both" });
};

static const Effect::Registration<Cg_Tile> tile;
