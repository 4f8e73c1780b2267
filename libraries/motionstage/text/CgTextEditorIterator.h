// Walks through a laid-out text, one atom at a time, and draws it.
#pragma once

#include <motionstage/text/CgGlyphArrangement.h>
#include <motionstage/text/TextLayout.h>

class CgTextEditorIterator
{
public:
    // What is drawn is `zoom` times as large as the layout.
    explicit CgTextEditorIterator (std::span<const WordSection> inAnyOrder, float zoom = 1.0f) : sections (inAnyOrder), zoomFactor (zoom) {}

    bool next()                                     { return ++current < (int) sections.size(); }     // first for the first atom
    const WordSection& operator*() const            { return sections[(size_t) current]; }
    const WordSection* operator->() const           { return &sections[(size_t) current]; }

    float indexToX (int index) const;
    int xToIndex (float x) const;

    void draw (juce::Graphics&, const GlyphWishes&) const;
    void drawSelectedText (juce::Graphics&, int start, int end, const GlyphWishes&) const;       // only characters of the range
    void drawSelection (juce::Graphics&, int start, int end) const;                              // what lies behind them

private:
    CgGlyphArrangement arrange() const;

    std::span<const WordSection> sections;
    float zoomFactor;
    int current = -1;
};
