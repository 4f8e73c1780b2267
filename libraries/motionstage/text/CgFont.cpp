/*
 * Holds the look of one character and measures text with it, by summing the advances of the face's
 * glyphs at the font's height. The face is shared and may be absent, so the methods that read it
 * test for null first.
 */
#include <motionstage/text/CgFont.h>
#include <motionstage/text/glyphs/QFontFace.h>

CgFont::CgFont (std::shared_ptr<QFontFace> f) : face (std::move (f)) {}

CgFont& CgFont::operator= (const CgFont& other)
{
    // Only assignment keeps the old face; the copy constructor copies an empty one as it is.
    auto keptFace = other.face == nullptr ? face : other.face;
    horizontalScale = other.horizontalScale;
    height = other.height;
    trackingFactor = other.trackingFactor;
    extraKerningFactor = other.extraKerningFactor;
    leadingFactor = other.leadingFactor;
    baselineY = other.baselineY;
    rotationAngle = other.rotationAngle;
    face = std::move (keptFace);
    return *this;
}

bool CgFont::operator== (const CgFont& other) const
{
    const auto values = [] (const CgFont& f)
    {
        return std::tie (f.height, f.horizontalScale, f.trackingFactor, f.extraKerningFactor, f.leadingFactor, f.baselineY,
                         f.rotationAngle);
    };

    // Two fonts without a face match through the pointer comparison; one with a face and one
    // without don't.
    return values (*this) == values (other)
        && (face == other.face || (face != nullptr && other.face != nullptr && *face == *other.face));
}

void CgFont::SetFontFace (std::shared_ptr<QFontFace> newFace)
{
    if (newFace != nullptr)
        face = std::move (newFace);
}

CgFont& CgFont::setHeight (float newHeight)
{
    height = juce::jlimit (1.0f, 10000.0f, newHeight);
    return *this;
}

float CgFont::getStringWidthFloat (const juce::String& text) const
{
    if (face == nullptr)
        return 0;

    float width = 0;

    // At height 50, a glyph with ppmSize 100 and deltaX 60 adds 30 pixels besides the tracking. A
    // character that the face lacks adds nothing.
    for (auto at = text.getCharPointer(); ! at.isEmpty();)
        if (const auto* character = face->GetGlyphFor (at.getAndAdvance()))
            width += trackingFactor + height / (float) character->ppmSize * (float) character->deltaX;

    return width * horizontalScale;
}

int CgFont::getStringWidth (const juce::String& text) const
{
    return juce::roundToInt (getStringWidthFloat (text));
}

float CgFont::getAscent() const
{
    return face == nullptr ? 0 : face->getData().ascent / 2048 * height;
}

float CgFont::getDescent() const
{
    return height - getAscent();
}
