// The shadow that the picture's shape casts: on what lies behind it, or from its edges into the picture itself.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// Holds the attributes that both shadows share and turns them into the argument for the canvas.
// The derived classes supply only names and initial values, and choose between the outer and the
// inner shadow.
class ShadowEffect : public Effect
{
protected:
    struct Initial
    {
        juce::Colour colour;
        double opacity, distance, softness;
    };

    ShadowEffect (const char* name, const char* uniqueName, const Initial& i) : Effect ({ uniqueName, name, name }), initial (i) {}

    // Lengths are scaled to the canvas and lose their fraction, so 2.5 becomes 2. Softness is
    // halved before that: 75 gives 37.5, which is 37 on a canvas at full size. Opacity is passed
    // on as a whole percentage, 50 for half, and not on a scale up to 255.
    DropShadowArg shadowAt (const FrameContext& frame) const
    {
        const auto length = [&] (double sourcePixels) { return (int32_t) frame.onCanvas (sourcePixels); };
        return { (float) direction.number (frame), length (distance.number (frame)), length (softness.number (frame) / 2),
                 shadow.pixel (frame), (uint8_t) (int) opacity.number (frame), shadowOnly.isOn (frame), false };
    }

private:
    // Has to stay above the attributes: members are initialised in the order of declaration, and
    // four of the attributes below read their initial values from it.
    const Initial initial;
    Attribute& shadow = colour ("Shadow Color", initial.colour);
    Attribute& opacity = percentage ("Opacity", initial.opacity);
    Attribute& direction = angle ("Direction", 135);
    Attribute& distance = slider ("Distance", initial.distance, 0, 250);
    Attribute& softness = slider ("Softness", initial.softness, 0, 100);
    Attribute& shadowOnly = checkbox ("Shadow Only", false);
};

class DropShadowEffect : public ShadowEffect
{
public:
    DropShadowEffect() : ShadowEffect ("Drop Shadow", "ADBE Drop Shadow", { juce::Colours::black, 50, 5, 0 }) {}

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        auto arg = shadowAt (frame);
        canvas.dropShadow (arg);
    }
};

class InnerShadowEffect : public ShadowEffect
{
public:
    InnerShadowEffect() : ShadowEffect ("Inner Shadow", "Inner Shadow", { { 197, 140, 9 }, 100, 100, 75 }) {}

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        auto arg = shadowAt (frame);
        canvas.innerShadow (arg);
    }
};

static const Effect::Registration<DropShadowEffect> dropShadow;
static const Effect::Registration<InnerShadowEffect> innerShadow;
