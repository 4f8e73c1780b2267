// Lays a document with layers over the picture, a frame with glass for example, whose parts can be shown, faded and tinted.
#include <motionstage/effects/Effect.h>
#include <qdfcore/QDFImageObject.h>
#include <rasterdeck/Canvas.h>

class OverlayEffect : public Effect
{
public:
    OverlayEffect() : Effect ({ "Tz_Overlay", "Overlay", "Overlay" }) {}

    void render (Canvas& canvas, const FrameContext&) override
    {
        if (! openDocument())
            return;

        applyParts();

        for (auto& part : parts)
            if (part.isCut && part.value.value.colorize)
                tint (canvas, part);

        if (const auto picture = document.getImage())
            canvas.run (BlendFunctions::Blend_Normal_32_LE, picture->data(), 100, (long) document.getQDF()->getImageWidth(),
                        (long) document.getQDF()->getImageHeight(), 0L, 0L, nullptr);
    }

    void InitialiseEffect() override        { openDocument(); }

    // A new document comes with opacities of its own.
    void AttributeValueChanged (Attribute& changed) override
    {
        QDFImageObject chosen;

        if (&changed == &path && juce::File::isAbsolutePath (path.value.text) && chosen.openFile (juce::File (path.value.text)))
            takeOpacities (chosen);
    }

    void Reset() override
    {
        if (! openDocument())
            return Effect::Reset();

        parts[0].value.value.colorize = false;
        takeOpacities (document);
    }

    void UnloadResources() override
    {
        document.closeFile();
        openedPath.clear();
    }

private:
    struct Part
    {
        Attribute& value;           // flag: visible, x: opacity in percent
        int layer;
        bool isCut;                 // tinted, it colours the picture below instead of being drawn
    };

    Part part (const char* name, int layer, ATTRIBUTE_TYPE type, bool isCut = false)
    {
        return { add (name, type, { true, 0 }).withLimits (0, 100).withoutKeyframes(), layer, isCut };
    }

    bool openDocument()
    {
        if (openedPath != path.value.text || document.getQDF() == nullptr)
        {
            openedPath = path.value.text;
            appliedValues.clear();
            document.closeFile();

            if (juce::File::isAbsolutePath (openedPath) && document.openFile (juce::File (openedPath)))
                document.switchLayerVisibility (0, false);
        }

        return document.getQDF() != nullptr;
    }

    // Every change makes the document put its picture together again.
    void applyParts()
    {
        std::vector<KeyValueObj> values;

        for (auto& part : parts)
            values.push_back (part.value.value);

        if (values == appliedValues)
            return;

        appliedValues = values;

        for (auto& [attribute, layer, isCut] : parts)
        {
            const auto& value = attribute.value;
            document.switchLayerVisibility (layer, value.flag);

            if (isCut)
                document.setRender (layer, ! value.colorize);

            if (attribute.type != ATTR_EDGE || isCut)
                document.changeLayerOpacity (layer, value.x);
            else if (value.colorize)
                document.colorizeLayer (layer, value.colour.red, value.colour.green, value.colour.blue);
            else
                document.removeColorize (layer);
        }
    }

    void tint (Canvas& canvas, const Part& part) const
    {
        const auto* layer = document.getQDF()->getLayerDataAtIndex (part.layer);
        const auto pixels = layer == nullptr ? nullptr : layer->getImageData();
        const auto& colour = part.value.value.colour;

        if (pixels != nullptr && document.isLayerVisible (part.layer))
            canvas.run (CanvasFunctions::ColorizeWithAlpha_32_LE, pixels->data(), (long) layer->bounds.getWidth(), (long) layer->bounds.getHeight(),
                        (long) layer->bounds.getX(), (long) layer->bounds.getY(), colour.red, colour.green, colour.blue);
    }

    void takeOpacities (const QDFImageObject& from)
    {
        for (auto& part : parts)
            part.value.value.x = from.getLayerOpacity (part.layer);
    }

    Attribute& path = add ("Change Overlay", ATTR_TEXT).withoutKeyframes().keptOnReset();
    const std::array<Part, 5> parts { part ("Edge", 5, ATTR_EDGE), part ("Inner Cut", 1, ATTR_EDGE, true), part ("Outer Cut", 2, ATTR_EDGE, true),
                                      part ("Inner Glass", 3, ATTR_TOGGLED_SLIDER), part ("Outer Glass", 4, ATTR_TOGGLED_SLIDER) };

    QDFImageObject document;
    juce::String openedPath;
    std::vector<KeyValueObj> appliedValues;
};

static const Effect::Registration<OverlayEffect> overlay;
