// The typefaces that are in use. Reading a font takes long, and many texts use the same one.
#pragma once

#include <motionstage/text/glyphs/QFontFace.h>

class TypeFaceCache
{
public:
    // A face of the font's own pictures. All texts share it, so one that gives it a look takes a copy first. Null when the file isn't
    // a font of glyph pictures.
    static std::shared_ptr<QFontFace> GetFromFile (const juce::File&);
    static std::shared_ptr<QFontFace> GetFromFont (const juce::Font&);
};
