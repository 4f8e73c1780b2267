// The settings of a depth behind the picture's shape, for the editors and for other programs. It leaves the picture as it is.
#include <motionstage/effects/Effect.h>

class ExtrudeEffect : public Effect
{
public:
    ExtrudeEffect() : Effect ({ "Extrude", "Extrude", "Extrude" })
    {
        percentage ("Depth", 5);
        popup ("Offset Type", 1, { "Solid Color", "Gradient", "Keep Original Texture" }).withoutKeyframes();
        colour ("Color", juce::Colours::white);
        angle ("Direction", 0);
        percentage ("Opacity", 100);
        checkbox ("Depth Only", false);
    }

    void render (Canvas&, const FrameContext&) override {}
};

static const Effect::Registration<ExtrudeEffect> extrude;
