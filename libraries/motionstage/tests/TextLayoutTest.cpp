/*
 * Lays out short texts and checks how they are cut into atoms, wrapped, aligned and hit by a
 * pointer. The helpers turn a string into one section per character, and LaidOut passes these to a
 * TextLayout and reads the atoms back in the order of the text. Horizontal places are counted in
 * widths of one character, vertical ones in pixels with lines that are 100 high unless a test sets
 * another height.
 */
#include <testkit/TestKit.h>
#include <motionstage/text/CgTextEditorIterator.h>

namespace
{
    // All characters of this typeface are as wide, so that lengths can be counted in characters.
    juce::Font fontOf (const CgFont& cgFont)
    {
        juce::Font font ("DejaVu Sans Mono", cgFont.getHeight(), juce::Font::plain);
        return font.withExtraKerningFactor (cgFont.getExtraKerningFactor());
    }

    // Each character gets a section of its own that starts at its own index, so that format can
    // give it a font of its own. Without format all have height 100 and lines break only between
    // sections, never inside one.
    TextSections characters (const juce::String& text, const std::function<void (CgFont&, int)>& format = {})
    {
        TextSections sections;

        for (int i = 0; i < text.length(); ++i)
        {
            CgFont font;
            font.setHeight (100);

            if (format)
                format (font, i);

            sections.push_back (std::make_unique<CgUniformTextSection> (text.substring (i, i + 1), fontOf (font), font,
                                                                        juce::Colours::black, 0, i));
        }

        return sections;
    }

    const float unit = characters ("x")[0]->getAtom (0).width;

    struct LaidOut
    {
        // The layout is built from the member, as the parameter is already moved from. This needs
        // sections to be declared before layout. The usual width of 1000 characters leaves line
        // breaks as the only reason for a new line.
        explicit LaidOut (TextSections s, float widthInCharacters = 1000, juce::Justification j = juce::Justification::left)
            : sections (std::move (s)), layout (sections, widthInCharacters * unit, j) {}

        // "line:position" of each character
        juce::String places() const
        {
            juce::StringArray all;

            // Rounded to one decimal, with ".0" dropped: 2.0 becomes "2", while 1.5 stays.
            for (const auto& atom : layout.inTextOrder())
                all.add (juce::String (atom.line) + ":" + juce::String (atom.x / unit, 1).upToFirstOccurrenceOf (".0", false, false));

            return all.joinIntoString (" ");
        }

        std::vector<float> tops() const
        {
            std::vector<float> all;

            for (const auto& atom : layout.inTextOrder())
                all.push_back (atom.y);

            return all;
        }

        TextSections sections;
        TextLayout layout;
    };
}

TEST (TextLayout, SectionsFallIntoWordsBlanksAndLineBreaks)
{
    const auto atomsOf = [] (const juce::String& text)
    {
        const CgUniformTextSection section (text, juce::Font (10.0f), {}, {}, 0, 0);
        juce::StringArray atoms;

        for (int i = 0; i < section.getNumAtoms(); ++i)
            atoms.add (section.getAtom (i).atomText);

        return atoms;
    };

    // A carriage return with its line feed is one atom, two carriage returns are two. Blanks and
    // tabs in a row stay together, but a break after them is an atom of its own.
    EXPECT_EQ (atomsOf ("a\r\nb"), juce::StringArray ({ "a", "\r\n", "b" }));
    EXPECT_EQ (atomsOf ("x \ny"), juce::StringArray ({ "x", " ", "\n", "y" }));
    EXPECT_EQ (atomsOf ("  \t"), juce::StringArray ({ "  \t" }));
    EXPECT_EQ (atomsOf ("\r\r"), juce::StringArray ({ "\r", "\r" }));
    EXPECT_EQ (atomsOf ({}), juce::StringArray());

    CgUniformTextSection section ("one two", juce::Font (10.0f), {}, {}, 0, 0);
    // The cut goes through "two", leaving "t" and "wo". Appending must join them again, or there
    // would be four atoms instead of "one", " " and "two".
    const auto rest = section.split (5);
    EXPECT_EQ (section.getAllText(), "one t");
    EXPECT_EQ (rest->getAllText(), "wo");
    section.append (*rest);
    EXPECT_EQ (section.getAllText(), "one two");
    EXPECT_EQ (section.getNumAtoms(), 3);
    EXPECT_EQ (section.getTextSubstring (2, 5), "e t");
}

TEST (TextLayout, WordsWrapWhereTheyNoLongerFit)
{
    // A line break is placed at the start of the line it opens, so "a\nb" gives 1:0 twice, for the
    // break and for "b". Blanks may hang over the edge: in "ab  c" the second one stands at 0:3,
    // though only three characters fit.
    const struct { const char* text; float width; const char* places; } cases[]
    {
        { "ab cd", 5, "0:0 0:1 0:2 0:3 0:4" },                          // exactly as wide as the text
        { "ab cd", 4.99f, "0:0 0:1 0:2 1:0 1:1" },
        { "a\nb", 9, "0:0 1:0 1:0" },
        { "a\n\nb", 9, "0:0 1:0 2:0 2:0" },
        { "abcdefg h", 3, "0:0 0:1 0:2 1:0 1:1 1:2 2:0 2:1 2:2" },      // too wide for any line
        { "a bcdef", 3, "0:0 0:1 1:0 1:1 1:2 2:0 2:1" },
        { "abc de", 3, "0:0 0:1 0:2 0:3 1:0 1:1" },                     // no line begins with the blank before it
        { "ab  c", 3, "0:0 0:1 0:2 0:3 1:0" },
    };

    for (const auto& c : cases)
        EXPECT_EQ (LaidOut (characters (c.text), c.width).places(), c.places) << c.text << " in " << c.width;
}

TEST (TextLayout, LinesAreAsHighAsTheirLargestCharacter)
{
    using Tops = std::vector<float>;

    // Five places for three letters, as each break has the top of the line after it.
    EXPECT_EQ (LaidOut (characters ("a\nb\nc")).tops(), (Tops { 0, 100, 100, 200, 200 }));
    EXPECT_EQ (LaidOut (characters ("\na")).tops(), (Tops { 100, 100 }));

    // The leading of a line is a share of its own height, and lies above it.
    const auto secondLineIsLarge = [] (CgFont& font, int i)
    {
        // Index 2 is "b". Its line starts at 100, gets 0.5 * 200 = 100 of leading, and so has its
        // top at 200. With its height of 200 the next line begins at 400.
        font.setHeight (i == 2 ? 200.0f : 100.0f).setLeadingFactor (i == 2 ? 0.5f : 0.0f);
    };

    EXPECT_EQ (LaidOut (characters ("a\nb\nc", secondLineIsLarge)).tops(), (Tops { 0, 200, 200, 400, 400 }));

    // A large blank doesn't count beside letters, but does alone.
    const auto blanksAreLarge = [] (CgFont& font, int i) { font.setHeight (i == 1 ? 300.0f : 100.0f); };
    EXPECT_EQ (LaidOut (characters ("a \nb", blanksAreLarge)).tops(), (Tops { 0, 0, 100, 100 }));
    // Both lines above count 300: the one with only the blank, and the empty one before the first
    // break.
    EXPECT_EQ (LaidOut (characters ("\n \nb", blanksAreLarge)).tops()[2], 300 + 300);
}

TEST (TextLayout, LinesAreAlignedWithoutTheSpaceAfterTheirLastCharacter)
{
    // Three characters in nine leave six free, so "abc" begins at 6 on the right and at 3 in the
    // centre. "d" begins at 8 and at 4.
    EXPECT_EQ (LaidOut (characters ("abc\nd"), 9, juce::Justification::right).places(), "0:6 0:7 0:8 1:8 1:8");
    EXPECT_EQ (LaidOut (characters ("abc\nd"), 9, juce::Justification::centred).places(), "0:3 0:4 0:5 1:4 1:4");

    // The blanks at which lines were wrapped don't count either.
    EXPECT_EQ (LaidOut (characters ("ab cd"), 4, juce::Justification::right).places(), "0:2 0:3 0:4 1:2 1:3");
    EXPECT_EQ (LaidOut (characters ("ab  cde"), 6, juce::Justification::centred).places(), "0:2 0:3 0:4 0:5 1:1.5 1:2.5 1:3.5");
    EXPECT_EQ (LaidOut (characters ("ab \nc"), 5, juce::Justification::right).places(), "0:2 0:3 0:4 1:4 1:4");

    const auto spaced = [] (CgFont& font, int) { font.setExtraKerningFactor (1); };
    // The kerning adds one font height, 100, after each character. The last one reaches that far
    // beyond the right edge, since its space is left out of the alignment.
    const LaidOut text (characters ("ab", spaced), 20, juce::Justification::right);
    EXPECT_NEAR (text.layout.inTextOrder().back().right, 20 * unit + 100, 0.01f);
}

TEST (TextLayout, CaretAndPointerFindTheSameCharacters)
{
    //                                          012 345 67 8
    const LaidOut text (characters ("ab cde\nf\n"), 4);
    const auto& layout = text.layout;

    // Index 6 is the end of "cde", before its break, and 7 the start of "f" after it. Index 9 lies
    // behind the last character, on the empty line that the final break opens.
    const struct { int index; float x; int line; } carets[]
    {
        { 0, 0, 0 }, { 2, 2, 0 },
        { 3, 0, 1 },                // where the line was wrapped, at the start of the next
        { 6, 3, 1 }, { 7, 0, 2 }, { 8, 1, 2 }, { 9, 0, 3 }
    };

    for (const auto& c : carets)
    {
        const auto caret = layout.getCaret (c.index);
        EXPECT_NEAR (caret.x, c.x * unit, 0.01f) << c.index;
        EXPECT_EQ (caret.y, (float) c.line * 100) << c.index;
        // Halfway down its line, the place of a caret must lead back to the index it came from.
        EXPECT_EQ (layout.getIndexAt (caret.x, caret.y + 50), c.index);
    }

    // Here x is in characters and y in pixels. The nearer edge of a character wins, so 0.4 gives 0
    // and 0.6 gives 1. Far right of the first line gives 2, as 3 already belongs to the next line.
    const struct { float x, y; int index; } clicks[]
    {
        { 0.4f, 50, 0 }, { 0.6f, 50, 1 }, { -5, 150, 3 }, { 50, 50, 2 }, { 50, 150, 6 }, { 50, 250, 8 }, { 3, -10, 0 }, { 0, 900, 9 }
    };

    for (const auto& c : clicks)
        EXPECT_EQ (layout.getIndexAt (c.x * unit, c.y), c.index) << c.x << " " << c.y;
}

TEST (TextLayout, CaretOfAnEmptyTextStandsWhereItWillBegin)
{
    EXPECT_EQ (LaidOut ({}, 10).layout.getCaret (0).x, 0);
    EXPECT_NEAR (LaidOut ({}, 10, juce::Justification::centred).layout.getCaret (0).x, 5 * unit, 0.01f);
    EXPECT_EQ (LaidOut ({}, 10).layout.getIndexAt (40, 40), 0);

    // Above a line break that opens the text
    const LaidOut text (characters ("\na"));
    EXPECT_EQ (text.layout.getCaret (0).y, 0);
    EXPECT_EQ (text.layout.getCaret (1).y, 100);
}

TEST (TextLayout, LoweredCharactersCanBeHitBelowTheirLine)
{
    const LaidOut text (characters ("abc", [] (CgFont& font, int i) { font.SetBaselineY (i == 1 ? 60.0f : 0.0f); }));
    // "b" is moved down by 60 and covers 60 to 160. At 140 it is hit, but beside it or at 170 the
    // point lies below the text, which gives the end, 3.
    EXPECT_EQ (text.layout.getIndexAt (1.2f * unit, 140), 1);
    EXPECT_EQ (text.layout.getIndexAt (2.2f * unit, 140), 3);
    EXPECT_EQ (text.layout.getIndexAt (1.2f * unit, 170), 3);
}
