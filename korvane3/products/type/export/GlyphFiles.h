// Draws single glyphs of a font in the look of a text, and writes them as pictures or as documents with a layer for each layer of
// the look. All cores draw ahead of the one that writes.
#pragma once

#include <korvane3/products/type/export/GlyphExport.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>

class FontCharacterExporter : public juce::Thread::Listener
{
public:
    // `pictures` holds the font's own, in the size that is asked for; none for an installed font.
    FontCharacterExporter (const GlyphExport&, const juce::File& pictures);
    ~FontCharacterExporter() override;

    void prepare (int code, int index);            // of a glyph that is wanted soon

    // The index says which glyph of the export it is, for looks that vary. Invalid when the glyph can't be drawn, or its thread is told to
    // end.
    juce::Image RenderCharacter (int code, int index);

    // False, with nothing left behind, when the glyph can't be drawn or written. The path lacks the suffix of its format.
    bool RenderImageFormats (int code, int index, const juce::File& path, const ImageSequenceOutputSettings&);
    bool RenderAsLayeredPSD (int code, int index, const juce::File&, const std::function<void (double)>& progress);

    // Those on the whole text. They are as large as on the glyph, or as they were before that was scaled.
    void ApplyEffects (juce::Image& glyph, bool wereScaledWithIt = false) const
    {
        effects.ApplyEffects (glyph, wereScaledWithIt ? (float) wanted.unitSize / (float) wanted.text.getGlyphSize() : 1.0f);
    }

    juce::Image sharpened (const juce::Image&) const;

    void exitSignalSent() override                 { cancel = true; }

private:
    juce::Image render (const std::shared_ptr<const QFontFace>&, int code, int index);
    juce::Image withRoom (const juce::Image& letter) const;
    std::shared_ptr<QFontFace> faceWith (const Composition*, const juce::File& pictures) const;

    const GlyphExport& wanted;
    const bool isSmall;
    const CgTextEditor effects;                    // a copy of the text's
    const int room;                                // around each letter, which a far shadow needs
    const std::shared_ptr<const QFontFace> face;

    struct LayerFace;
    std::atomic<bool> cancel { false };
    std::vector<LayerFace> layers;                 // the lowest first; only for documents
};
