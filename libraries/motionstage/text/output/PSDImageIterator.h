// Renders the layers of a document one by one: each range of a text as a whole, or each layer of the face's look apart. Then letters that
// lie visibly over others of their range have layers of their own, or all their rims would lie below all their faces.
#pragma once

#include <motionstage/text/editor/CgTextEditor.h>

class PSDImageIterator
{
public:
    struct LayerImage
    {
        juce::Image image;                          // as large as the canvas; none for a layer that is left out
        juce::Range<int> characters;
        juce::String blendName { "Normal" }, name;
        int opacity = 100;
        bool isVisible = true;
        bool isFirstOfRange = true, isLastOfRange = true;
    };

    // The editor must live as long, unchanged. A look without layers, or with hundreds, is rendered as a whole.
    PSDImageIterator (const CgTextEditor&, std::vector<juce::Range<int>>, bool perLayer, bool visibleLayersOnly);
    ~PSDImageIterator();

    // The look with one of its layers and what cuts that one; null for a layer that is left out. Describes the document's layer.
    static std::unique_ptr<Composition> lookOfLayer (const Composition&, int layer, bool visibleLayersOnly, LayerImage& description);

    // With a shadow of its own, each layer would darken those below it. So that of the whole text lies in a layer under them.
    struct WholeShadows
    {
        explicit WholeShadows (const CgTextEditor&);
        void removeFrom (CgTextEditor& layer) const;
        void leaveAlone (CgTextEditor& text, int effect) const;

        std::vector<int> effects;                   // of the text, the topmost first. None: all layers have the same effects
    };

    bool IsRenderingCompleted() const               { return rangeIndex >= (int) ranges.size(); }
    bool isPerLayer() const                         { return ! texts.empty(); }
    double getProgress() const;

    // Lowest layer first.
    LayerImage GetNextImage (const std::atomic<bool>& cancel);

private:
    // The text as one layer of the look draws it.
    struct LayerText
    {
        std::unique_ptr<CgTextEditor> editor;       // none for a layer that is left out
        LayerImage description;
    };

    // What one layer of the document shows.
    struct Part
    {
        const LayerText* text;
        juce::Range<int> characters;
    };

    LayerText showOnly (const Composition&, int layer) const;
    void partShadows();
    void prepareGlyphs() const;
    std::vector<Part> partsOf (juce::Range<int>, const std::atomic<bool>& cancel) const;    // lowest first

    const CgTextEditor& editor;
    const std::vector<juce::Range<int>> ranges;
    const bool visibleLayersOnly;
    std::vector<LayerText> texts;                   // the topmost first, as in the composition; below them their shadows
    size_t layersOfLook = 0;                        // that many of them aren't shadows
    std::vector<Part> parts;                        // of the range in work
    size_t partIndex = 0;
    int rangeIndex = 0;
};
