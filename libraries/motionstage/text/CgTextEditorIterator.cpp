/*
 * Converts between text indices and x positions within the current atom, and paints that atom or a
 * selected part of it. next() has to succeed before anything else is called, since the walk starts
 * ahead of the first atom. Indices and x positions are in terms of the layout; the zoom is applied
 * only on the way to the canvas.
 */
#include <motionstage/text/CgTextEditorIterator.h>
#include <motionstage/text/TypefaceGlyphs.h>

// The left edge of a character inside the atom.
static float edgeOf (const WordSection& atom, int character)
{
    // Measures what is shown, so with a password character the edges fit the substitutes and not
    // the real text.
    const auto shown = atom.atom->getText (atom.section->getPasswordChar());
    return atom.x + TypefaceGlyphs::getStringWidth (atom.section->getFont(), shown.substring (0, character));
}

float CgTextEditorIterator::indexToX (int index) const
{
    const auto& atom = **this;

    // Indices outside the atom give its nearer edge, which lets callers pass ranges that reach
    // beyond it.
    if (index <= atom.indexInText)
        return atom.x;

    return index >= atom.end() || atom.atom->isNewLine() ? atom.right : std::min (atom.right, edgeOf (atom, index - atom.indexInText));
}

int CgTextEditorIterator::xToIndex (float x) const
{
    const auto& atom = **this;

    if (x <= atom.x || atom.atom->isNewLine())
        return atom.indexInText;

    // The middle of a character decides: if it spans 10 to 20, an x of 14 gives the index before
    // it and 15 the one after.
    for (int i = 0; i < atom.atom->numChars; ++i)
        if (x < (indexToX (atom.indexInText + i) + indexToX (atom.indexInText + i + 1)) * 0.5f)
            return atom.indexInText + i;

    return atom.end();
}

CgGlyphArrangement CgTextEditorIterator::arrange() const
{
    const auto& atom = **this;
    const auto& section = *atom.section;

    CgGlyphArrangement glyphs;
    glyphs.addLineOfText (section.getFont(), section.getCgFont(), atom.atom->getTrimmedText (section.getPasswordChar()), 0, 0);

    // Rounding the atom's origin puts its baseline on a whole pixel, while the spacing inside the
    // atom keeps its fractions.
    const auto x = std::round (atom.x * zoomFactor);
    const auto baseline = std::round ((atom.bottom() - atom.maxDescent) * zoomFactor);

    for (int i = 0; i < glyphs.getNumGlyphs(); ++i)
    {
        auto& glyph = glyphs.getGlyph (i);
        // Scaling has to come before moving, because it also multiplies the position.
        glyph.scale (zoomFactor);
        glyph.moveBy (x, baseline);
        glyph.glyphIndex = atom.glyphIndex;
        glyph.wordIndex = atom.wordIndex;
    }

    return glyphs;
}

void CgTextEditorIterator::draw (juce::Graphics& g, const GlyphWishes& wishes) const
{
    if (! (*this)->atom->isNewLine())
        arrange().draw (g, wishes);
}

void CgTextEditorIterator::drawSelectedText (juce::Graphics& g, int start, int end, const GlyphWishes& wishes) const
{
    const auto& atom = **this;

    if (atom.atom->isNewLine())
        return;

    auto glyphs = arrange();
    // The tail goes first, while indices still count from the atom's start. For an atom at 10 and
    // a range from 12 to 14, glyphs from 4 on go, then the first 2, which leaves 2 and 3.
    glyphs.removeRangeOfGlyphs (std::max (0, end - atom.indexInText), -1);
    glyphs.removeRangeOfGlyphs (0, std::max (0, start - atom.indexInText));
    glyphs.draw (g, wishes);
}

void CgTextEditorIterator::drawSelection (juce::Graphics& g, int start, int end) const
{
    const auto& atom = **this;
    const auto shown = juce::Rectangle<float>::leftTopRightBottom (indexToX (start), atom.top(), indexToX (end), atom.bottom());
    const auto edges = shown * zoomFactor;
    // Edges are rounded, not widths, so atoms that share an edge meet without a gap or an overlap.
    g.fillRect (juce::Rectangle<int>::leftTopRightBottom (juce::roundToInt (edges.getX()), juce::roundToInt (edges.getY()),
                                                          juce::roundToInt (edges.getRight()), juce::roundToInt (edges.getBottom())));
}
