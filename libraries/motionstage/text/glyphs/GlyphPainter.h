// Draws glyphs of one look, one after the other. It has layers and effects of its own, which keep their textures from glyph to
// glyph.
#pragma once

#include <motionstage/text/glyphs/GlyphLook.h>

class GlyphImporter;

class GlyphPainter
{
public:
    explicit GlyphPainter (const GlyphSettings&);
    GlyphPainter (const GlyphPainter&);             // with the textures that the other one has loaded
    ~GlyphPainter();

    // Straight alpha.
    Canvas draw (const QCharacter&, const juce::String& renderSizeSuffix, const GlyphPlace&);

private:
    std::unique_ptr<InputChannel> openText (Layer&, const QCharacter&);
    std::unique_ptr<InputChannel> openPicture (const SourceSettings&, const QCharacter&, const juce::String& renderSizeSuffix) const;

    const GlyphSettings& settings;
    std::unique_ptr<Composition> composition;
    std::vector<int> sourceIds;                     // of its layers
    std::map<Layer*, std::shared_ptr<GlyphImporter>> textImporters;
};
