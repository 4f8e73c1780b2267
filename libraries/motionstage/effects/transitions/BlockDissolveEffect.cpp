// Makes the picture disappear block by block.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// Cuts the canvas into blocks and passes a shuffled list of their numbers to the dissolve, along
// with how far it has come. The list is kept between frames.
class BlockDissolveEffect : public Effect
{
public:
    BlockDissolveEffect() : Effect ({ "ADBE Block Dissolve", "Block Dissolve", "", 0 }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const long width = frame.pixelsOnCanvas (blockWidth.number (frame)), height = frame.pixelsOnCanvas (blockHeight.number (frame));

        // Both are divisors below. A block that shrinks to nothing on a small canvas leaves the
        // picture whole.
        if (width < 1 || height < 1)
            return;

        // Rounds up in both directions so that cut-off blocks at the edges count: a canvas of 100
        // by 50 with blocks of 30 by 20 has 4 by 3, or 12.
        const auto blocks = (size_t) ((canvas.getWidth() + width - 1) / width * ((canvas.getHeight() + height - 1) / height));

        // The order depends on the number of blocks alone, so grids of 4 by 3 and 6 by 2 share
        // one.
        if (order.size() != blocks)
            shuffle (blocks);

        canvas.run (CanvasFunctions::BlockDissolve_32_LE, order.data(), (int) completion.number (frame), width, height,
                    (int) frame.onCanvas (feather.number (frame)), softEdges.isOn (frame));
    }

private:
    // The same blocks always vanish in the same order: a film shows what its preview showed.
    void shuffle (size_t blocks)
    {
        order.resize (blocks);
        std::iota (order.begin(), order.end(), 0);
        // The fixed seed makes the order repeatable.
        juce::Random random (1);

        // Swaps each entry with one at or before it, so every number stays in the list exactly
        // once.
        for (size_t i = 1; i < blocks; ++i)
            std::swap (order[i], order[(size_t) random.nextInt ((int) i + 1)]);
    }

    std::vector<int32_t> order;

    Attribute& completion = percentage ("Transition Completion", 0);
    Attribute& blockWidth = slider ("Block Width", 0, 1, 32000).withUnits (AttributeUnits::percent);
    Attribute& blockHeight = slider ("Block Height", 0, 1, 32000).withUnits (AttributeUnits::percent);
    Attribute& feather = slider ("Feather", 0, 0, 32000);
    Attribute& softEdges = checkbox ("Soft Edges (Best Quality)", false);
};

static const Effect::Registration<BlockDissolveEffect> blockDissolve;
