// Paints the picture in one colour; its shape stays.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

class FillEffect : public Effect
{
public:
    FillEffect() : Effect ({ "ADBE Fill", "Fill", "Fill" }) {}

    void render (Canvas& canvas, const FrameContext& frame) override    { canvas.ColourReplace (fill.pixel (frame)); }

private:
    // All but the colour are kept for other programs.
    Attribute& mask = add ("Fill Mask", ATTR_CUSTOM);
    Attribute& allMasks = checkbox ("All Masks", false);
    Attribute& fill = colour ("Color", juce::Colours::white);
    Attribute& invert = checkbox ("Invert", false);
    Attribute& horizontalFeather = slider ("Horizontal Feather", 0, 0, 999).withStep (0.1);
    Attribute& verticalFeather = slider ("Vertical Feather", 0, 0, 999).withStep (0.1);
    Attribute& opacity = slider ("Opacity", 1, 0, 1).withUnits (AttributeUnits::percent);
};

static const Effect::Registration<FillEffect> fill;
