// The settings of an outline, for the editors and for other programs. It leaves the picture as it is.
#include <motionstage/effects/Effect.h>

class StrokeEffect : public Effect
{
public:
    StrokeEffect() : Effect ({ "Power Stroke", "Power Stroke", "Stroke" })
    {
        colour ("Stroke Color", juce::Colours::white);
        popup ("Stroke Area", 3, { "Inner", "Center", "Outer" }).withLimits (1, 2).withoutKeyframes();
        percentage ("Stroke Opacity", 100);
        slider ("Stroke Width", 5, 0, 100).withStep (0.25);
        popup ("Stroke Type", 1, { "Mitered", "Curved", "Beveled" }).withoutKeyframes();
        popup ("Cap Type", 1, { "Butt", "Round", "Square" }).withoutKeyframes();
        checkbox ("Stencil Stroke", false);
        checkbox ("Dashed Stroke", false);
        slider ("Gap Length", 5, 0, 100);
        slider ("Dash Length", 5, 0, 100);
        group();
        checkbox ("Stroke Only", false);
    }

    void render (Canvas&, const FrameContext&) override {}
};

static const Effect::Registration<StrokeEffect> stroke;
