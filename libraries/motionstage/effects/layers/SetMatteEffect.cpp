// Takes the alpha from a channel of another layer.
#include <motionstage/effects/layers/OtherLayer.h>

// Reads the chosen layer into a canvas of its own, scales it to this picture if asked, and passes
// it to the canvas with the channel to use and the three switches. If no layer is found or its
// source can't be read, the alpha stays as it is.
class SetMatteEffect : public Effect
{
public:
    SetMatteEffect() : Effect ({ "ADBE Set Matte2", "Set Matte" }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        auto* layer = OtherLayer::chosenBy (matteLayer, frame);
        Canvas matte;

        if (layer == nullptr || ! OtherLayer::read (*layer, frame, matte))
            return;

        // Has to come before setMatte, which takes the matte at whatever size it has by then.
        if (stretch.isOn (frame))
            matte.scale (canvas.getWidth(), canvas.getHeight());

        // Hue, lightness and saturation can be chosen, but OtherLayer::channel turns them into
        // NoChannel.
        canvas.setMatte (&matte, OtherLayer::channel (channel.choice (frame)), invert.isOn (frame), premultiply.isOn (frame),
                         composite.isOn (frame),
                         Alpha, true, 0, 0, 0, 0);
    }

private:
    Attribute& matteLayer = add ("Take Matte From Layer", ATTR_SLIDER).withStep (0).withoutKeyframes();
    Attribute& channel = popup ("Use For Matte", 0, { "Red Channel", "Green Channel", "Blue Channel", "Alpha Channel", "Luminance",
                                                      "Huge", "Lightness", "Saturation", "Full", "Off" });
    Attribute& invert = checkbox ("Invert Matte", false);
    Attribute& stretch = checkbox ("If Layer Sizes Differ", false);
    Attribute& composite = checkbox ("Composite Matte with Original", false);
    Attribute& premultiply = checkbox ("Premultiply Matte Layer", false);
};

static const Effect::Registration<SetMatteEffect> setMatte;
