// Replaces channels by their complement.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// Inverts one channel or all three colours, and mixes the original back in by a percentage.
class InvertEffect : public Effect
{
public:
    InvertEffect() : Effect ({ "ADBE Invert", "Invert", "Invert" }) {}

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto chosen = channel.choice (frame);
        // Alpha is the popup's fifth entry but has another number in Channel; the first four are
        // cast as they are.
        const auto inverted = chosen == 5 ? Alpha : (Channel) chosen;

        // The limits let numbers up to 16 through, and one that names no channel here leaves the
        // picture as it was.
        if (inverted >= RGB && inverted <= Alpha)
            compositeWithOriginal (canvas, original.number (frame), [&] { canvas.invert (inverted); });
    }

private:
    Attribute& channel = popup ("Channel", 1, { "RGB", "Red", "Green", "Blue", "Alpha" }).withLimits (1, 16);
    Attribute& original = percentage ("Composite with Original", 0);
};

static const Effect::Registration<InvertEffect> invert;
