// Fades from another layer to this one.
#include <motionstage/effects/layers/OtherLayer.h>

// Works on the canvas in place, with this layer's picture already on it. The other layer is read
// into a canvas of its own and fitted to this size, then this picture is laid over it and the
// result moved back. Each early return leaves the picture as it came, save the one that only fades
// it.
class BlendEffect : public Effect
{
public:
    BlendEffect() : Effect ({ "ADBE Blend", "Blend", "", 0 }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        if (frame.sizeIsFixed)
            return;

        // The slider counts from 0 to 1 and the blend in whole percent, with the fraction cut off:
        // 0.5 gives 50.
        const auto percent = juce::jlimit (0, 100, (int) (100 * original.number (frame)));

        // With no layer chosen there is nothing to fade from, so the picture turns transparent
        // instead: 50 percent becomes an opacity of 50 * 255 / 100 = 127.
        if (otherLayer.choice (frame) == 0)
            return canvas.changeOpacity ((unsigned char) (percent * 255 / 100));

        auto* layer = OtherLayer::chosenBy (otherLayer, frame);
        Canvas other;

        if (layer == nullptr || ! OtherLayer::read (*layer, frame, other))
            return;

        const auto width = canvas.getWidth(), height = canvas.getHeight();

        // The space at the end is part of the choice's text in the popup below; the two must stay
        // the same for this to match.
        if (fit.chosenText (frame) == "Stretch to Fit ")
            other.scale (width, height);
        else
        {
            const auto right = width - other.getWidth(), below = height - other.getHeight();
            // The second half is what the first leaves over, so an odd difference isn't lost: 5 is
            // split into 2 and 3.
            other.growBounds (right >> 1, below >> 1, right - (right >> 1), below - (below >> 1));
        }

        other.BlendNormal (&canvas, percent);
        canvas = std::move (other);
    }

private:
    Attribute& otherLayer = add ("Blend With Layer", ATTR_LAYER).withStep (0).withoutKeyframes();
    Attribute& mode = popup ("Mode", 0, { "Crossfade", "Color Only", "Tint Only", "Darken Only", "Lighten Only" });     // always the first
    Attribute& original = slider ("Blend With Original", 0, 0, 1).withUnits (AttributeUnits::percent);
    Attribute& fit = popup ("If Layer Sizes Differ", 0, { "Center", "Stretch to Fit " });
};

static const Effect::Registration<BlendEffect> blend;
