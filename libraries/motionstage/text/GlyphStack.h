// Which glyph of a text lies over which. The glyphs carry the numbers from 0, at the bottom, each once; blanks and line breaks have none.
#pragma once

#include <motionstage/text/CgUniformTextSection.h>

namespace GlyphStack
{
    bool takesPart (juce::juce_wchar);
    int getHighest (const TextSections&);               // -1 without glyphs

    void numberInTextOrder (TextSections&);
    void closeGaps (TextSections&);                     // keeps who lies over whom
    bool isComplete (const TextSections&);              // no number is missing or there twice

    void alternate (TextSections&);                     // neighbours change places
    void reverse (TextSections&);
    void shuffle (TextSections&, int seed);             // the same for the same seed
    void rearrange (TextSections&, bool ascending);     // along the text

    // The characters of the range keep together: on top of the one at `highest`, or below the one at `lowest`.
    void moveUp (TextSections&, juce::Range<int>, std::optional<int> highest);      // one step without a target
    void moveDown (TextSections&, juce::Range<int>, std::optional<int> lowest);
}
