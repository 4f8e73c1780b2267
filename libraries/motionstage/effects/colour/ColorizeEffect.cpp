// Draws the picture in shades of one colour.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// Lets the canvas draw the picture in shades of the chosen colour, then mixes in the original by a
// percentage. The base class reads the values and does the mixing, while the virtual colorize does
// the drawing, so the older variant replaces just that step.
class ColorizeEffect_V2 : public Effect
{
public:
    ColorizeEffect_V2() : ColorizeEffect_V2 ("Colorize V2") {}

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        compositeWithOriginal (canvas, original.number (frame), [&] { colorize (canvas, with.colour (frame)); });
    }

protected:
    explicit ColorizeEffect_V2 (const char* uniqueName) : Effect ({ uniqueName, "Colorize", "Simple Colorize" }) {}

    virtual void colorize (Canvas& canvas, const KeyColour& c)      { canvas.colorize (c.red, c.green, c.blue); }

private:
    Attribute& with = colour ("Colorize with", { 138, 172, 216 });
    Attribute& original = percentage ("Composite with Original", 0);
};

// In older projects blue counts as much as red should, and the reverse.
class ColorizeEffect : public ColorizeEffect_V2
{
public:
    ColorizeEffect() : ColorizeEffect_V2 ("Colorize") {}

private:
    void colorize (Canvas& canvas, const KeyColour& c) override
    {
        // The exchange has to come before the base call, which makes the shades out of the
        // channels. The colour c keeps its own order, so the exchange alters how bright a shade
        // becomes, not its hue.
        canvas.shiftChannels (AlphaChannel, BlueChannel, GreenChannel, RedChannel);
        ColorizeEffect_V2::colorize (canvas, c);
    }
};

static const Effect::Registration<ColorizeEffect_V2> colorize;
static const Effect::Registration<ColorizeEffect> olderColorize;
