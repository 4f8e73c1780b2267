// A run of text as glyphs with their places on a line. Glyphs are drawn from pictures, which the glyph image cache has or makes.
#pragma once

#include <motionstage/text/CgUniformTextSection.h>

class QCharacter;

enum ImageInterPolation : int { fastInterpolation = 0 };        // other values are those of FREE_IMAGE_FILTER

struct CgPositionedGlyph
{
    float x = 0, y = 0;                             // left edge and baseline
    float w = 0;                                    // to the next glyph, with tracking and kerning
    float fontHeight = 0, fontAscent = 0, fontHorizontalScale = 1;
    bool isUnderlined = false;
    juce::Font font;                                // whose outline stands in while there is no picture
    float rotationAngle = 0;                        // degrees, clockwise
    std::shared_ptr<QFontFace> face;                // keeps `character` alive
    const QCharacter* character = nullptr;
    juce::juce_wchar code = 0;
    SectionRef section;
    int glyphIndex = 0, wordIndex = 0;              // as they were when the line was laid out

    bool isWhitespace() const                       { return character == nullptr || juce::CharacterFunctions::isWhitespace (code); }
    void moveBy (float dx, float dy)                { x += dx; y += dy; }

    // With `useCache` a missing picture is asked for and comes later; otherwise it is rendered at once.
    void draw (juce::Graphics&, ImageInterPolation, bool useCache, const GlyphWishes&) const;
};

class CgGlyphArrangement
{
public:
    void addLineOfText (const CgUniformTextSection&, const juce::String&, float xOffset, float yOffset);
    void addCurtailedLineOfText (const CgUniformTextSection&, const juce::String&, float xOffset, float yOffset, float maxWidthPixels);

    int getNumGlyphs() const                                { return (int) glyphs.size(); }
    CgPositionedGlyph& getGlyph (int index)                 { return glyphs[(size_t) index]; }
    const CgPositionedGlyph& getGlyph (int index) const     { return glyphs[(size_t) index]; }

    void clear()                                            { glyphs.clear(); }
    void removeLast()                                       { glyphs.pop_back(); }
    void removeRangeOfGlyphs (int start, int num);          // a negative number: all from `start` on
    void addGlyphArrangement (const CgGlyphArrangement&);

    using Progress = std::function<void (int drawn, int ofGlyphs)>;
    void draw (juce::Graphics&, ImageInterPolation, bool useCache, const GlyphWishes&, const Progress& = {}) const;

private:
    std::vector<CgPositionedGlyph> glyphs;
};
