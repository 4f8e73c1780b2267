// Draws the picture in the colours between three: those of its shadows, midtones and highlights.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

class CCTonerEffect_V2 : public Effect
{
public:
    CCTonerEffect_V2() : CCTonerEffect_V2 (Names { "CC Toner V2", "CC Toner", "Tri Colorize" }) {}

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        // Built anew for each frame, as the three colours can have keyframes. It lives on the
        // stack, which is enough because the work is done before render returns.
        std::array<uint32_t, 256> table;
        CanvasFunctions::CreateColorBufferForCCToner (table.data(), highlights.pixel (frame), midtones.pixel (frame),
                                                      shadows.pixel (frame));
        compositeWithOriginal (canvas, original.number (frame), [&] { tone (canvas, table.data()); });
    }

protected:
    explicit CCTonerEffect_V2 (const Names& names, const char* original = "Composite with Original") : Effect (names),
        originalName (original) {}

    // The step that a derived class can replace, while the table and the blending stay the same.
    virtual void tone (Canvas& canvas, const uint32_t* table)       { canvas.ccToner (table); }

private:
    // Must be declared before the attributes: members are initialised in this order, and the last
    // attribute takes its name from here.
    const char* originalName;
    Attribute& highlights = colour ("Highlights", juce::Colours::white);
    Attribute& midtones = colour ("Midtones", { 127, 100, 70 });
    Attribute& shadows = colour ("Shadows", juce::Colours::black);
    Attribute& original = percentage (originalName, 0);
};

// In older projects blue counts as much as red should, and the reverse.
class CCTonerEffect : public CCTonerEffect_V2
{
public:
    CCTonerEffect() : CCTonerEffect_V2 (Names { "CC Toner", "CC Toner", "Tri Colorize" }) {}

private:
    void tone (Canvas& canvas, const uint32_t* table) override
    {
        // Swaps red and blue before the tones are looked up, so the colours in the table are not
        // affected. The original for blending was copied before this and keeps its channels in
        // place.
        canvas.shiftChannels (AlphaChannel, BlueChannel, GreenChannel, RedChannel);
        CCTonerEffect_V2::tone (canvas, table);
    }
};

class Cg_CCTonerEffect : public CCTonerEffect_V2
{
public:
    // Differs from the base class in its names and in what its last attribute is called; the
    // rendering is the same.
    Cg_CCTonerEffect() : CCTonerEffect_V2 (Names { "CG_CCToner", "CG_CCToner" }, "Blend w. Original") {}
};

static const Effect::Registration<CCTonerEffect_V2> toner;
static const Effect::Registration<CCTonerEffect> olderToner;
static const Effect::Registration<Cg_CCTonerEffect> designToner;
