// Widths and outlines of characters in installed typefaces, for any thread. The toolkit loads glyphs into typefaces that every thread
// shares, without a lock; the type engine measures with typefaces of its own.
#pragma once

#include <toolkit/toolkit.h>

namespace TypefaceGlyphs
{
    // Of a font with height 1 and no horizontal scale.
    float getAdvance (const juce::Font&, juce::juce_wchar character, juce::juce_wchar next = 0);    // towards the character that follows
    float getAscent (const juce::Font&);
    juce::Path getOutline (const juce::Font&, juce::juce_wchar character);                    // from the pen on the baseline

    // In pixels, with the font's kerning, as juce::Font measures it.
    float getStringWidth (const juce::Font&, const juce::String&);
}
