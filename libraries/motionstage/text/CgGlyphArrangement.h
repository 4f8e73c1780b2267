// A run of text as glyphs with their places on a line. Glyphs are drawn from pictures, which the glyph image cache has or makes.
#pragma once

#include <motionstage/text/CgUniformTextSection.h>

class ShownGlyphs;
struct QCharacter;

enum ImageInterPolation : int { fastInterpolation = 0 };        // any other value is a FREE_IMAGE_FILTER

// How a text wants the pictures of its glyphs.
struct GlyphWishes
{
    ImageInterPolation interpolation = fastInterpolation;
    bool usePreviewToDraw = true;                   // rendered pictures; otherwise drafts are enough
    bool skipDraftImages = false;                   // outlines, in place of drafts, while pictures are being rendered
    juce::String renderSizeSuffix;                  // "_512" for large text
    bool waits = false;                             // for every picture, as output does
    const std::atomic<bool>* haltRendering = nullptr;           // nobody waits any longer once this is set
    ShownGlyphs* shownGlyphs = nullptr;             // for a text that is drawn again and again
};

struct CgPositionedGlyph
{
    float x = 0, y = 0;                             // left edge and baseline
    float w = 0;                                    // to the next glyph, with tracking and kerning
    juce::Font font;                                // whose outline can stand in for a picture
    float fontHeight = 0, fontAscent = 0;
    float rotationAngle = 0;                        // degrees, clockwise
    std::shared_ptr<QFontFace> face;
    const QCharacter* character = nullptr;          // one of the face's
    juce::juce_wchar code = 0;
    int glyphIndex = 0, wordIndex = 0;              // for effects that vary from glyph to glyph or word to word

    bool isWhitespace() const                       { return character == nullptr || juce::CharacterFunctions::isWhitespace (code); }
    void moveBy (float dx, float dy)                { x += dx; y += dy; }
    void scale (float factor);                      // from the origin
    void draw (juce::Graphics&, const GlyphWishes&) const;
    void drawOutline (juce::Graphics&) const;
};

class CgGlyphArrangement
{
public:
    // Characters that the face doesn't have are left out.
    void addLineOfText (const juce::Font&, const CgFont&, const juce::String&, float xOffset, float yOffset);
    void addCurtailedLineOfText (const juce::Font&, const CgFont&, const juce::String&, float xOffset, float yOffset, float maxWidthPixels);

    int getNumGlyphs() const                                { return (int) glyphs.size(); }
    CgPositionedGlyph& getGlyph (int index)                 { return glyphs[(size_t) index]; }
    const CgPositionedGlyph& getGlyph (int index) const     { return glyphs[(size_t) index]; }

    void clear()                                            { glyphs.clear(); }
    void removeLast()                                       { glyphs.pop_back(); }
    void removeRangeOfGlyphs (int start, int num);          // a negative number: all from `start` on
    void addGlyphArrangement (const CgGlyphArrangement&);

    void draw (juce::Graphics&, const GlyphWishes&) const;

private:
    std::vector<CgPositionedGlyph> glyphs;
};
