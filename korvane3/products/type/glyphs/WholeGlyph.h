// Glyph pictures are kept without the transparent room around them. For files and tables it is put back.
#pragma once

#include <motionstage/text/glyphs/QFontFace.h>

inline juce::Image wholeGlyph (const GlyphPicture& picture)
{
    if (! picture.image.isValid())
        return {};

    juce::Image whole (juce::Image::ARGB, picture.wholeSize.x, picture.wholeSize.y, true, juce::SoftwareImageType());
    juce::Graphics (whole).drawImageAt (picture.image, picture.position.x, picture.position.y);
    return whole;
}
