#include <motionstage/text/CgTextEditorIterator.h>

// Consecutive atoms that aren't parted unless they are wider than the text.
struct TextLayout::Word
{
    size_t first = 0, end = 0;
    float width = 0;
    int line = 0;
    float x = 0;
};

TextLayout::TextLayout (const TextSections& sections, float wrap, juce::Justification j) : wrapWidth (wrap), justification (j)
{
    place (breakIntoLines (splitIntoWords (sections)));
}

// Blanks end the word before them; a line break is a word by itself.
std::vector<TextLayout::Word> TextLayout::splitIntoWords (const TextSections& sections)
{
    std::vector<Word> words;
    bool wordIsOpen = false;
    int index = 0, glyphs = 0;

    placed.reserve (sections.size());

    for (const auto& section : sections)
        for (int i = 0; i < section->getNumAtoms(); ++i)
        {
            const auto& atom = section->getAtom (i);

            if (! wordIsOpen || atom.isNewLine())
                words.push_back ({ placed.size(), placed.size() });

            placed.push_back ({ section.get(), &atom, index, glyphs, (int) words.size() - 1 });
            words.back().end++;
            words.back().width += atom.width;

            wordIsOpen = ! atom.isWhitespace();
            glyphs += wordIsOpen ? 1 : 0;
            index += atom.numChars;
        }

    return words;
}

std::vector<TextLayout::Word> TextLayout::breakIntoLines (const std::vector<Word>& uncut) const
{
    // Widths are sums of rounded numbers: what is this little too wide still fits.
    const auto fits = [this] (float width) { return width - 0.0001f < wrapWidth; };

    std::vector<Word> words;
    int line = 0;
    float x = 0;

    // A blank that no longer fits hangs over the edge: no line begins with it, and it takes no part in the alignment.
    const auto add = [&] (Word word, float hangingBlank = 0)
    {
        const auto& atom = *placed[word.first].atom;
        const bool isTooWide = ! fits (word.width), isHanging = ! fits (x + word.width) && atom.isWhitespace();

        if (atom.isNewLine() || (! fits (x + word.width) && ! isHanging))
        {
            ++line;                                 // a line break stands at the start of the line that it begins
            x = 0;
        }

        line = words.empty() ? line : std::min (line, words.back().line + 1);
        word.line = line;
        word.x = x;
        x += isTooWide && isHanging ? 0 : word.width + hangingBlank;
        word.width = isHanging ? 0 : word.width;
        words.push_back (word);
    };

    for (const auto& word : uncut)
    {
        if (fits (word.width) || word.end - word.first == 1)
        {
            add (word);
            continue;
        }

        line += x > 0 ? 1 : 0;
        x = 0;
        Word piece { word.first, word.first };
        float hangingBlank = 0;

        for (; piece.end < word.end; ++piece.end)
        {
            const auto width = placed[piece.end].atom->width;

            if (! fits (piece.width + width) && placed[piece.end].atom->isWhitespace())    // the last one
            {
                hangingBlank = width;
                continue;
            }

            if (piece.end > piece.first && ! fits (piece.width + width))
            {
                add (piece);
                piece = { piece.end, piece.end };
            }

            piece.width += width;
        }

        add (piece, hangingBlank);
    }

    return words;
}

void TextLayout::place (const std::vector<Word>& words)
{
    float y = 0, previousHeight = 0;

    for (auto first = words.begin(); first != words.end();)
    {
        const auto end = std::find_if (first, words.end(), [&] (const Word& word) { return word.line != first->line; });
        float height = 0, leading = -1, descent = 0, width = 0;

        for (auto word = first; word != end; ++word)
        {
            float wordHeight = 0;
            width += word->width;

            for (auto i = word->first; i < word->end; ++i)
            {
                const auto& section = *placed[i].section;
                descent = std::max (descent, section.getDescent());

                // Large blanks don't push a line of small words down.
                if (wordHeight > 0 && placed[i].atom->isWhitespace())
                    continue;

                wordHeight = std::max (wordHeight, section.getCgFont().getHeight());
                leading = std::max (leading, section.getCgFont().getLeadingFactor());
            }

            height = std::max (height, wordHeight);
        }

        if (first->line > 0)
            y += (first == words.begin() ? height : previousHeight) + height * leading;

        auto lineEnd = (end - 1)->end;

        // The blanks at which the line was wrapped take no part in its alignment.
        if (end != words.end() && ! placed[end->first].atom->isNewLine())
        {
            while (lineEnd > first->first + 1 && placed[lineEnd - 1].atom->isWhitespace())
                --lineEnd;

            width = 0;

            for (auto i = first->first; i < lineEnd; ++i)
                width += placed[i].atom->width;
        }

        // The space that follows the last character doesn't count.
        const auto& lastFont = placed[lineEnd - 1].section->getFont();
        const auto offset = getAlignedX (width - lastFont.getExtraKerningFactor() * lastFont.getHeight() * lastFont.getHorizontalScale());

        for (auto word = first; word != end; ++word)
        {
            auto x = offset + word->x;

            for (auto i = word->first; i < word->end; ++i)
            {
                auto& atom = placed[i];
                atom.line = first->line;
                atom.x = x;
                atom.right = x += atom.atom->width;
                atom.y = y;
                atom.lineHeight = height;
                atom.maxDescent = descent;
            }
        }

        previousHeight = height;
        first = end;
    }

    bottom = y + previousHeight;
}

float TextLayout::getAlignedX (float width) const
{
    if (justification.testFlags (juce::Justification::left) || wrapWidth >= unlimited)
        return 0;

    if (justification.testFlags (juce::Justification::horizontallyCentred | juce::Justification::verticallyCentred))
        return (wrapWidth - width) * 0.5f;

    return justification.testFlags (juce::Justification::right) ? wrapWidth - width : 0;
}

//---- Caret

TextLayout::Caret TextLayout::getCaret (int index) const
{
    if (placed.empty())
        return { getAlignedX (0) };

    auto atom = std::find_if (placed.begin(), placed.end() - 1, [index] (const WordSection& each) { return each.end() >= index; });

    // Before a line break that opens the text, the caret stands on the empty line above.
    if (index == 0 && atom->atom->isNewLine())
        return { getAlignedX (0), 0, atom->lineHeight, 0 };

    // Where a line was wrapped, it stands at the start of the next one.
    if (const auto next = atom + 1; next != placed.end() && index == atom->end() && next->line != atom->line && ! next->atom->isNewLine())
        atom = next;

    CgTextEditorIterator iterator ({ &*atom, 1 });
    iterator.next();
    return { iterator.indexToX (index), atom->top(), atom->lineHeight, atom->line };
}

int TextLayout::getIndexOnLine (int line, float x) const
{
    const auto first = std::find_if (placed.begin(), placed.end(), [line] (const WordSection& atom) { return atom.line >= line; });
    const auto end = std::find_if (first, placed.end(), [line] (const WordSection& atom) { return atom.line > line; });

    if (first == placed.end())
        return placed.empty() ? 0 : placed.back().end();

    CgTextEditorIterator atoms ({ &*first, (size_t) (end - first) });

    while (atoms.next())
        if (! atoms->atom->isNewLine() && x < atoms->right)
            return atoms.xToIndex (x);

    // Behind the blank at which a line was wrapped, the caret would stand on the next one.
    const bool wraps = end != placed.end() && ! end->atom->isNewLine();
    return first == end ? 0 : (end - 1)->end() - (wraps ? 1 : 0);
}

int TextLayout::getIndexAt (float x, float y) const
{
    if (y < 0)
        return 0;

    const auto atom = std::find_if (placed.begin(), placed.end(), [y] (const WordSection& each) { return y < each.y + each.lineHeight; });

    if (atom != placed.end())
        return getIndexOnLine (y < atom->y ? atom->line - 1 : atom->line, x);

    // Lowered characters hang below the last line.
    const auto lowered = std::find_if (placed.begin(), placed.end(),
                                       [=] (const WordSection& each) { return y < each.bottom() && x >= each.x && x < each.right; });

    if (lowered == placed.end())
        return placed.empty() ? 0 : placed.back().end();

    CgTextEditorIterator iterator ({ &*lowered, 1 });
    iterator.next();
    return iterator.xToIndex (x);
}

std::vector<WordSection> TextLayout::inStackingOrder() const
{
    std::vector<WordSection> glyphs;
    std::copy_if (placed.begin(), placed.end(), std::back_inserter (glyphs),
                  [] (const WordSection& atom) { return atom.section->glyphOrder >= 0; });
    std::stable_sort (glyphs.begin(), glyphs.end(),
                      [] (const WordSection& a, const WordSection& b) { return a.section->glyphOrder < b.section->glyphOrder; });
    return glyphs;
}
