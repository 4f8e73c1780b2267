/*
 * Cuts a run of text into atoms and keeps their widths up to date. The constructor splits the text
 * and measures each piece; changing the font, splitting and appending measure again whatever they
 * alter. An atom's numChars has to match its text, since lengths and split positions are counted
 * from it. The real text is kept even when a password character is shown in its place.
 */
#include <motionstage/text/CgUniformTextSection.h>
#include <motionstage/text/TypefaceGlyphs.h>

juce::String CgTextAtom::getText (juce::juce_wchar passwordChar) const
{
    // One substitute for each character keeps indices the same in the shown and the real text.
    return passwordChar == 0 ? atomText : juce::String::repeatedString (juce::String::charToString (passwordChar), atomText.length());
}

juce::String CgTextAtom::getTrimmedText (juce::juce_wchar passwordChar) const
{
    // Without this, a line break would be drawn as password characters.
    return passwordChar != 0 && isNewLine() ? juce::String() : getText (passwordChar);
}

CgUniformTextSection::CgUniformTextSection (const juce::String& text, const juce::Font& f, const CgFont& cg, juce::Colour c,
                                            juce::juce_wchar password, int order)
    : colour (c), glyphOrder (order), font (f), cgFont (cg), passwordChar (password),
    descent (f.getHeight() * (1 - TypefaceGlyphs::getAscent (f)))
{
    initialiseAtoms (text);
}

TextSections copyOf (const TextSections& sections)
{
    TextSections copies;
    copies.reserve (sections.size());

    // Each section is duplicated, so changing a copy leaves the original alone.
    for (const auto& section : sections)
        copies.push_back (std::make_unique<CgUniformTextSection> (*section));

    return copies;
}

void CgUniformTextSection::initialiseAtoms (const juce::String& text)
{
    enum Kind { word, blanks, lineBreak };

    const auto kindOf = [] (juce::juce_wchar c)
    {
        // Line breaks are tested first because they count as whitespace too.
        return c == '\r' || c == '\n' ? lineBreak : juce::CharacterFunctions::isWhitespace (c) ? blanks : word;
    };

    // "Hi  you\r\n" becomes four atoms: "Hi", two blanks, "you" and the line break.
    for (auto at = text.getCharPointer(); ! at.isEmpty();)
    {
        const auto start = at;
        const auto first = at.getAndAdvance();
        const auto kind = kindOf (first);

        if (kind != lineBreak)
            while (! at.isEmpty() && kindOf (*at) == kind)
                ++at;
        else if (first == '\r' && *at == '\n')
            ++at;

        auto& atom = atoms.emplace_back (CgTextAtom { juce::String (start, at) });
        atom.numChars = atom.atomText.length();
        measure (atom);
    }
}

void CgUniformTextSection::measure (CgTextAtom& atom) const
{
    if (atom.isNewLine())
        return;

    atom.width = TypefaceGlyphs::getStringWidth (font, atom.getText (passwordChar));

    // Both codes stand for the euro sign in older fonts.
    if (atom.width == 0 && (atom.atomText[0] == 0x80 || atom.atomText[0] == 0xa4))
        atom.width = TypefaceGlyphs::getStringWidth (font, juce::String::charToString (0x20ac));
}

int CgUniformTextSection::getTotalLength() const
{
    return std::accumulate (atoms.begin(), atoms.end(), 0, [] (int length, const CgTextAtom& atom) { return length + atom.numChars; });
}

juce::String CgUniformTextSection::getAllText() const
{
    juce::String text;

    for (const auto& atom : atoms)
        text += atom.atomText;

    return text;
}

juce::String CgUniformTextSection::getTextSubstring (int start, int end) const
{
    return getAllText().substring (std::max (0, start), end);
}

void CgUniformTextSection::setFont (const juce::Font& newFont, const CgFont& newCgFont, juce::juce_wchar password)
{
    // Equal faces may still have different looks.
    if (font == newFont && cgFont == newCgFont && cgFont.GetFontFace() == newCgFont.GetFontFace() && passwordChar == password)
        return;

    font = newFont;
    // If the new font has no face, the assignment keeps the one this section has.
    cgFont = newCgFont;
    passwordChar = password;
    // A height of 20 with an ascent share of 0.8 gives a descent of 4.
    descent = font.getHeight() * (1 - TypefaceGlyphs::getAscent (font));

    // measure() reads the font and password character of the section, so both have to be set by
    // now.
    for (auto& atom : atoms)
        measure (atom);
}

// An index of 0 or less moves every atom to the result; one at or past the end moves none, and the
// result is empty.
std::unique_ptr<CgUniformTextSection> CgUniformTextSection::split (int index)
{
    auto rest = std::make_unique<CgUniformTextSection> (juce::String(), font, cgFont, colour, passwordChar, 0);
    int start = 0;

    // `start` is the index of the atom's first character. It advances in the loop header, so
    // `continue` counts the skipped atom too.
    for (size_t i = 0; i < atoms.size(); start += atoms[i++].numChars)
    {
        if (index >= start + atoms[i].numChars)
            continue;

        auto firstToMove = atoms.begin() + (std::ptrdiff_t) i;

        // The index falls inside the atom: "Hello world" split at 8 reaches "world" with start 6,
        // keeps "wo" and moves "rld". Split at 6, the whole word moves uncut.
        if (index > start)
        {
            auto& cut = atoms[i];
            // The second half is taken before the first is shortened, as both come from the same
            // text.
            auto& second = rest->atoms.emplace_back (CgTextAtom { cut.atomText.substring (index - start) });
            second.numChars = second.atomText.length();
            rest->measure (second);

            cut.atomText = cut.atomText.substring (0, index - start);
            cut.numChars = index - start;
            measure (cut);
            // The shortened half stays here, so moving begins with the atom after it.
            ++firstToMove;
        }

        rest->atoms.insert (rest->atoms.end(), firstToMove, atoms.end());
        atoms.erase (firstToMove, atoms.end());
        break;
    }

    return rest;
}

void CgUniformTextSection::append (CgUniformTextSection& other)
{
    auto from = other.atoms.begin();

    // Joins a word that was cut in two, as "wo" and "rld" become one atom again; otherwise a line
    // could break inside it. Blanks and line breaks stay separate atoms.
    if (! atoms.empty() && from != other.atoms.end() && ! atoms.back().isWhitespace() && ! from->isWhitespace())
    {
        atoms.back().atomText += from->atomText;
        atoms.back().numChars += from->numChars;
        // The joined word is measured afresh, as its width may differ from the sum of the halves.
        measure (atoms.back());
        ++from;
    }

    atoms.insert (atoms.end(), from, other.atoms.end());
    other.clear();
}
