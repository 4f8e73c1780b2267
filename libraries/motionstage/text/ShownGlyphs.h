// Pictures of glyphs as large as a text shows them. Those of a face are many times larger: shrinking each of them again for every
// character and every key would be slow.
#pragma once

#include <toolkit/toolkit.h>

class ShownGlyphs
{
public:
    struct Glyph
    {
        juce::Image image;
        juce::Point<int> position;                  // from the pen
        juce::Image original;                       // keeps the key from being used again
    };

    const Glyph& get (const juce::Image& original, const juce::AffineTransform& toPen);

private:
    using Key = std::tuple<const void*, float, float, float, float, float, float>;

    std::map<Key, Glyph> glyphs;
    size_t pixels = 0;
};
