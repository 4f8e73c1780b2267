// The type engine's font of one character: a face, from which its picture comes, and how the character is set.
#pragma once

#include <toolkit/toolkit.h>

class QFontFace;

class CgFont
{
public:
    CgFont() = default;
    explicit CgFont (std::shared_ptr<QFontFace>);
    CgFont (const CgFont&) = default;
    CgFont& operator= (const CgFont&);              // a font without a face leaves the one that is there

    bool operator== (const CgFont&) const;
    bool operator!= (const CgFont& other) const     { return ! operator== (other); }

    // Shared: a face lives as long as a font, a render job or a caller uses it.
    const std::shared_ptr<QFontFace>& GetFontFace() const       { return face; }
    void SetFontFace (std::shared_ptr<QFontFace>);              // null is ignored

    float getHeight() const                         { return height; }          // pixels of the canvas
    float getHorizontalScale() const                { return horizontalScale; }
    float getTrackingFactor() const                 { return trackingFactor; }      // these two widen the advance, by shares of the height
    float getExtraKerningFactor() const             { return extraKerningFactor; }
    float getLeadingFactor() const                  { return leadingFactor; }       // space above the line, a share of its height
    float GetBaselineY() const                      { return baselineY; }           // downwards, pixels of the canvas
    int GetRotationAngle() const                    { return rotationAngle; }       // degrees, clockwise

    CgFont& setHeight (float);                      // 1 to 10000
    CgFont& setHorizontalScale (float scale)        { horizontalScale = scale; return *this; }
    CgFont& setTrackingFactor (float factor)        { trackingFactor = factor; return *this; }
    CgFont& setExtraKerningFactor (float factor)    { extraKerningFactor = factor; return *this; }
    CgFont& setLeadingFactor (float factor)         { leadingFactor = factor; return *this; }
    CgFont& SetBaselineY (float y)                  { baselineY = y; return *this; }
    CgFont& SetRotationAngle (int degrees)          { rotationAngle = degrees; return *this; }

    // By the face's pictures; 0 without a face.
    float getStringWidthFloat (const juce::String&) const;
    int getStringWidth (const juce::String&) const;
    float getAscent() const;
    float getDescent() const;

private:
    float horizontalScale = 1, height = 14, trackingFactor = 0, extraKerningFactor = 0, leadingFactor = 0, baselineY = 0;
    int rotationAngle = 0;
    std::shared_ptr<QFontFace> face;
};
