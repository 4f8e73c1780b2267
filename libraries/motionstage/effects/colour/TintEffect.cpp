// Draws the picture in the colours between two, from its shadows to its highlights.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// Builds a table of 256 colours from the shadows' to the highlights' and has the canvas tint the
// picture with it. How strongly is decided by the virtual amount, the only thing in which the two
// registered variants differ, apart from their names.
class TintEffect : public Effect
{
public:
    TintEffect() : TintEffect ("ADBE Tint") {}

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        std::array<uint32_t, 256> table;
        CanvasFunctions::CreateColorBufferForTint (table.data(), shadows.pixel (frame), highlights.pixel (frame));
        canvas.tint (table.data(), amount (original.number (frame)));
    }

protected:
    explicit TintEffect (const char* uniqueName) : Effect ({ uniqueName, "Tint", "Duo Colorize" }) {}

    // The fraction is cut before subtracting: 30.9 percent of the original leaves 70 of the tint.
    virtual int amount (double percentOfOriginal) const     { return 100 - (int) percentOfOriginal; }

private:
    Attribute& highlights = colour ("Highlights", juce::Colours::white);
    Attribute& shadows = colour ("Shadows", juce::Colours::black);
    Attribute& original = percentage ("Composite with Original", 0);
};

// Newer projects count on one percent more of the tint.
class TintEffect_V2 : public TintEffect
{
public:
    TintEffect_V2() : TintEffect ("ADBE Tint V2") {}

private:
    // Here 30 gives 71 and 100 still gives 1. Zero is handled by itself, as it would otherwise
    // give 101.
    int amount (double percentOfOriginal) const override    { return percentOfOriginal == 0 ? 100 : 101 - (int) percentOfOriginal; }
};

static const Effect::Registration<TintEffect> olderTint;
static const Effect::Registration<TintEffect_V2> tint;
