// A font of glyph pictures, made of the outlines of an installed one. Each letter comes in parts, white on nothing, which the
// layers of a look colour: its "Face", the wider "Rim" around it, and the "Depth" behind that.
//
//     <font name="Gala" family="DejaVu Serif" style="Bold"/>      in a volume
#pragma once

#include <toolkit/toolkit.h>

struct GlyphFont
{
    explicit GlyphFont (const juce::XmlElement&, const juce::File& disc);

    // What is installed goes to `previews`, the large pictures to the disc's sources.
    void write() const;

    const juce::Font outlines;
    const juce::File previews, sources, face;
};
