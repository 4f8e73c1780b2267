// Reduces the picture to blocks of one colour each.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

class MosaicEffect : public Effect
{
public:
    MosaicEffect() : Effect ({ "ADBE Mosaic", "Mosaic", "", 0 }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        // Both numbers count blocks over the whole picture and are not lengths, so they need no
        // scaling to the canvas. The casts drop fractions: 12.9 gives 12 blocks.
        canvas.run (CanvasFunctions::Mosaic_32_LE, (int) columns.number (frame), (int) rows.number (frame), sharp.isOn (frame));
    }

private:
    Attribute& columns = slider ("Horizontal Blocks", 0, 1, 4000);
    Attribute& rows = slider ("Vertical Blocks", 0, 1, 4000);
    Attribute& sharp = checkbox ("Sharp Colors", false);
};

static const Effect::Registration<MosaicEffect> mosaic;
