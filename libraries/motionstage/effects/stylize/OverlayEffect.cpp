// Lays a document with layers over the picture, a frame with glass for example, whose parts can be shown, faded and tinted.
#include <motionstage/effects/Effect.h>
#include <qdfcore/QDFImageObject.h>
#include <rasterdeck/Canvas.h>

// For each frame, render() makes sure that the document at the path is open, passes changed part
// values on to its layers, tints the picture through the cuts and then lays the document's
// combined picture on top. Three things save work between frames: openedPath avoids opening the
// file again, appliedValues avoids combining the layers again, and shown keeps pictures already
// scaled to the canvas.
class OverlayEffect : public Effect
{
public:
    OverlayEffect() : Effect ({ "Tz_Overlay", "Overlay", "Overlay" }) {}

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        if (! openDocument())
            return;

        applyParts();

        // The tints come before the document's own picture, so that its edge and glass lie over
        // them. They need applyParts() first, since tint() asks the document which layers are
        // visible.
        for (auto& part : parts)
            if (part.isCut && part.value.value.colorize)
                tint (canvas, part, frame);

        const auto& whole = *document.getQDF();

        if (const auto picture = shownAt (frame, document.getImage(), whole.getImageWidth(), whole.getImageHeight()))
            canvas.run (BlendFunctions::Blend_Normal_32_LE, picture->getFrameBuffer(), 100, picture->getWidth(), picture->getHeight(),
                        0L, 0L, nullptr);
    }

    void InitialiseEffect() override        { openDocument(); }

    // A new document comes with opacities of its own.
    void AttributeValueChanged (Attribute& changed) override
    {
        // A separate object, so that the open document and what is kept of it stay untouched here.
        // openDocument() notices the new path by itself at the next call.
        QDFImageObject chosen;

        if (&changed == &path && juce::File::isAbsolutePath (path.value.text) && chosen.openFile (juce::File (path.value.text)))
            takeOpacities (chosen);
    }

    // With a document open, the opacities go back to those of its layers and the edge loses its
    // colour; the visibility of the parts and the tints of the cuts stay. Without one there are no
    // layers to ask, and the base class resets the attributes.
    void Reset() override
    {
        if (! openDocument())
            return Effect::Reset();

        parts[0].value.value.colorize = false;
        takeOpacities (document);
    }

    // The emptied openedPath no longer matches a path that is set, so the next openDocument()
    // reads the file again. That call also clears appliedValues.
    void UnloadResources() override
    {
        document.closeFile();
        openedPath.clear();
        shown.clear();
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

    // Returns whether a document is open. While none is, each call tries the path again, so a file
    // that turns up later is still found.
    bool openDocument()
    {
        if (openedPath != path.value.text || document.getQDF() == nullptr)
        {
            openedPath = path.value.text;
            // An empty list never equals the values of the five parts, so applyParts() sets up the
            // new document even when no attribute has changed.
            appliedValues.clear();
            // Closed before the path is checked, so that a path that can't be opened doesn't leave
            // the earlier document on show.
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
        // The document's combined picture is about to change, so the scaled copies no longer match
        // it.
        shown.clear();

        for (auto& [attribute, layer, isCut] : parts)
        {
            const auto& value = attribute.value;
            document.switchLayerVisibility (layer, value.flag);

            // A tinted cut is drawn by tint(), so the document has to leave it out of its own
            // picture, or it would appear twice.
            if (isCut)
                document.setRender (layer, ! value.colorize);

            // Cuts and glass get an opacity. Only "Edge" fails this test, being of type ATTR_EDGE
            // without being a cut, and gets a colour or loses it instead.
            if (attribute.type != ATTR_EDGE || isCut)
                document.changeLayerOpacity (layer, value.x);
            else if (value.colorize)
                document.colorizeLayer (layer, value.colour.red, value.colour.green, value.colour.blue);
            else
                document.removeColorize (layer);
        }
    }

    void tint (Canvas& canvas, const Part& part, const FrameContext& frame)
    {
        const auto* layer = document.getQDF()->getLayerDataAtIndex (part.layer);

        if (layer == nullptr || ! document.isLayerVisible (part.layer))
            return;

        const auto& colour = part.value.value.colour;
        const auto at = frame.pixelsOnCanvas (layer->bounds.getPosition().toDouble());

        if (const auto picture = shownAt (frame, layer->getImageData(), layer->bounds.getWidth(), layer->bounds.getHeight()))
            canvas.run (CanvasFunctions::ColorizeWithAlpha_32_LE, picture->getFrameBuffer(), picture->getWidth(), picture->getHeight(),
                        (long) at.x, (long) at.y, colour.red, colour.green, colour.blue);
    }

    // A picture of the document at the scale of the canvas. It is kept for the next frames; null where there is none.
    const Canvas* shownAt (const FrameContext& frame, const LayerPixels& pixels, int width, int height)
    {
        // The canvas takes width times height entries from the data, so a shorter block would be
        // read past its end. Multiplying as size_t keeps large pictures from overflowing an int.
        if (pixels == nullptr || pixels->size() == 0 || pixels->size() < (size_t) width * (size_t) height)
            return nullptr;

        // Stores the new scale and compares the old one in a single step. All kept pictures share
        // one scale, so a change drops them all.
        if (std::exchange (shownScale, frame.scale) != frame.scale)
            shown.clear();

        // Adds an empty canvas when the pixels are new, and a width of 0 marks it as still to be
        // filled. Further entries don't move it in the map, so the returned pointer holds until
        // shown is cleared.
        auto& canvas = shown[pixels];

        if (canvas.getWidth() == 0)
        {
            canvas = Canvas (pixels->data(), width, height);

            if (const auto size = frame.pixelsOnCanvas ({ (double) width, (double) height }); size.x != width || size.y != height)
                canvas.resample (size.x, size.y, FILTER_BILINEAR);
        }

        return &canvas;
    }

    void takeOpacities (const QDFImageObject& from)
    {
        for (auto& part : parts)
            part.value.value.x = from.getLayerOpacity (part.layer);
    }

    Attribute& path = add ("Change Overlay", ATTR_TEXT).withoutKeyframes().keptOnReset();
    // Reset() relies on "Edge" being first. The numbers are layer indices in the document; layer 0
    // is no part and is hidden on opening.
    const std::array<Part, 5> parts
    {
        part ("Edge", 5, ATTR_EDGE), part ("Inner Cut", 1, ATTR_EDGE, true), part ("Outer Cut", 2, ATTR_EDGE, true),
        part ("Inner Glass", 3, ATTR_TOGGLED_SLIDER), part ("Outer Glass", 4, ATTR_TOGGLED_SLIDER)
    };

    QDFImageObject document;
    juce::String openedPath;
    std::vector<KeyValueObj> appliedValues;
    std::map<LayerPixels, Canvas> shown;
    float shownScale = 1;
};

static const Effect::Registration<OverlayEffect> overlay;
