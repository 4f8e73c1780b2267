// A text broken into words and lines. It is made once after a change and then answers every question about positions. All lengths are
// pixels of the canvas, from the left and top indent on.
#pragma once

#include <motionstage/text/CgUniformTextSection.h>

// An atom in its place; in an editor that is one character.
struct WordSection
{
    const CgUniformTextSection* section = nullptr;
    const CgTextAtom* atom = nullptr;
    int indexInText = 0;                            // of its first character
    int glyphIndex = 0, wordIndex = 0;              // among the printable atoms and among the words

    int line = 0;
    float x = 0, right = 0;
    float y = 0, lineHeight = 0, maxDescent = 0;    // of its line

    int end() const                                 { return indexInText + atom->numChars; }
    float baselineShift() const                     { return section->getCgFont().GetBaselineY(); }
    float top() const                               { return y + baselineShift(); }
    float bottom() const                            { return top() + lineHeight; }
};

class TextLayout
{
public:
    static constexpr float unlimited = 1.0e10f;     // wrap width of a text that isn't wrapped

    // The sections must outlive the layout, unchanged.
    TextLayout (const TextSections&, float wrapWidth, juce::Justification);

    const std::vector<WordSection>& inTextOrder() const     { return placed; }
    std::vector<WordSection> inStackingOrder() const;       // what is drawn, from the bottom up

    float getWrapWidth() const                      { return wrapWidth; }
    float getBottom() const                         { return bottom; }      // of the last line

    struct Caret
    {
        float x = 0, y = 0, height = 0;             // no height in an empty text
        int line = 0;
    };

    Caret getCaret (int index) const;
    int getIndexAt (float x, float y) const;
    int getIndexOnLine (int line, float x) const;   // the start of the text above the first line, its end below the last

private:
    struct Word;
    std::vector<Word> splitIntoWords (const TextSections&);
    std::vector<Word> breakIntoLines (const std::vector<Word>&) const;
    void place (const std::vector<Word>&);
    float getAlignedX (float width) const;          // where a line of this width begins

    const float wrapWidth;
    const juce::Justification justification;
    std::vector<WordSection> placed;
    float bottom = 0;
};
