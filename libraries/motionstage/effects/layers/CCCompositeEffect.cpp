// Lays the layer's own frame, as it came from the source, over what the effects before this one made of it.
#include <motionstage/effects/BlendChoice.h>
#include <motionstage/effects/layers/OtherLayer.h>

// Finds the layer that holds this very effect, reads that layer's source again and blends it onto
// the canvas, which by then carries the work of the earlier effects. The canvas is the lower
// picture and the source the upper one, so opacity weakens the original and not the processed
// picture. When no layer is found or its source can't be read, the canvas stays as it is.
class CCCompositeEffect : public Effect
{
public:
    CCCompositeEffect() : Effect ({ "CC Composite", "CC Composite", "", 0 }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        auto* layer = ownLayer (frame.composition);
        Canvas source;

        if (layer != nullptr && OtherLayer::read (*layer, frame, source))
        {
            // An effect before this one may have added a margin.
            const auto wider = canvas.getWidth() - source.getWidth(), higher = canvas.getHeight() - source.getHeight();

            // Both differences are split between the two sides so that the source stays centred.
            // The second share is the remainder, which keeps odd differences whole: 5 becomes 2
            // and 3.
            if (wider != 0 || higher != 0)
                source.growBounds (wider / 2, higher / 2, wider - wider / 2, higher - higher / 2);

            // The mode is a setting of the canvas, not an argument of Blend, so it has to be set
            // first.
            canvas.SetBlendMode (BlendChoice::mode (mode.chosenText (frame)));
            canvas.Blend (&source, (int) opacity.number (frame));
        }
    }

private:
    // An effect holds no pointer to its layer here, so the layers are searched for the one whose
    // effects include this object. It is compared by address, so another effect of the same kind
    // doesn't match. Null without a composition, or when none of its layers has this effect.
    Layer* ownLayer (Composition* composition) const
    {
        if (composition != nullptr)
            for (auto* layer : composition->GetAllLayers())
                if (layer->GetEffectIndex (this) >= 0)
                    return layer;

        return nullptr;
    }

    Attribute& opacity = percentage ("Opacity", 0);
    // The empty entries take up places in the list too: "Darken" is the fifth entry. Taking one
    // out would move the entries after it.
    Attribute& mode = popup ("Composite Original", 0, { "Copy", "Behind", "In front", "",
                                                        "Darken", "Multiply", "Linear Burn", "Color Burn", "Classic Color Burn", "",
                                                        "Add", "Lighten", "Screen", "Linear Dodge", "Color Dodge",
                                                        "Classic Color Dodge", "",
                                                        "Overlay", "Soft Light", "Hard Light", "Linear Light", "Vivid Light", "Pin Light",
                                                        "Hard Mix", "",
                                                        "Difference", "Classic Difference", "Exclusion", "", "Hue", "Saturation", "Color",
                                                        "Luminosity", "",
                                                        "Stencil Alpha", "Stencil Luma", "Silhouette Alpha", "Silhouette Luma", "",
                                                        "Add Alpha", "Luminescent Premul", "" }).withLimits (1, 41);
    Attribute& rgbOnly = checkbox ("RGB Only", false);      // only kept
};

static const Effect::Registration<CCCompositeEffect> composite;
