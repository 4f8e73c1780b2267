/*
 * Checks what the user sees and does on a Linux desktop: the scale of the display, the order and
 * the shapes of letters, text editors and clicks. The first tests call the toolkit's functions
 * directly with tables of input and expected results. The later ones start JUCE and ask its
 * layouts, editors and buttons for positions, texts and the order of events. Tests that limit time
 * measure the processor time of this process, and those that click need a display and xdotool.
 */
#include <testkit/TestKit.h>
#include <toolkit/ChosenScale.h>
#include <toolkit/LetterOrder.h>
#include <toolkit/Scripts.h>
#include <ctime>

using juce::String;

// What the user set for all programs: the environment first, then the desktop, then the display's resources.
TEST (Desktop, scaleFollowsTheUser)
{
    // A windowScale of 0 stands for none, and an expected 0 for no choice at all. The resources
    // count in units of 96 dpi, so 144 gives 1.5, but 72 gives 1 and not 0.75. A windowScale of 1
    // gives way to them, one of 2 doesn't. An empty variable counts like one that isn't set.
    const struct { const char* variable; int windowScale; const char* resources; double scale; } cases[] =
    {
        { nullptr, 0, nullptr,                                0 },
        { nullptr, 1, nullptr,                                1 },
        { nullptr, 2, "Xft.dpi:\t96\n",                       2 },
        { nullptr, 0, "*customization: -color\nXft.dpi:\t192\nXft.hinting: 1\n", 2 },
        { nullptr, 1, "Xft.dpi: 144",                         1.5 },
        { nullptr, 0, "Xft.dpi: 96",                          1 },
        { nullptr, 0, "Xft.dpi: 72",                          1 },
        { nullptr, 0, "Xft.dpi: none",                        0 },
        { "2",     1, "Xft.dpi: 96",                          2 },
        { "1",     2, "Xft.dpi: 192",                         1 },
        { "",      0, "Xft.dpi: 192",                         2 }
    };

    for (auto& c : cases)
    {
        c.variable != nullptr ? setenv ("GDK_SCALE", c.variable, 1) : unsetenv ("GDK_SCALE");
        EXPECT_EQ (getChosenScale (c.resources, c.windowScale), c.scale) << (c.variable != nullptr ? c.variable : "-") << c.windowScale;
    }

    // The environment belongs to the whole process, so a value left here would reach the tests
    // that run later.
    unsetenv ("GDK_SCALE");
}

TEST (Desktop, textsFromRightToLeftAreSeenSo)
{
    // The right column holds the letters from left to right as they are drawn, Arabic ones in
    // their joined shapes. In the last case U+202E, which would turn the letters after it
    // leftwards, comes out as the harmless mark U+200E.
    const std::pair<const char*, const char*> cases[] =
    {
        { "plain name.mov",    "plain name.mov" },
        { "Привет 日本語 Ελλάδα",  "Привет 日本語 Ελλάδα" },
        { "שלום.mov",          "םולש.mov" },
        { "a שלום עולם b",     "a םלוע םולש b" },
        { "باب",               "ﺏﺎﺑ" },
        { "سلام",              "ﻡﻼﺳ" },    // two letters become one
        { "ש\u202eneppo",      "ש\u200eneppo" }    // nobody's name turns round what follows it
    };

    for (auto& [written, seen] : cases)
    {
        EXPECT_EQ (inVisualOrder (String::fromUTF8 (written)), String::fromUTF8 (seen));
        // The font must measure the written text by the shapes that are drawn: Arabic letters
        // change their width when they join, and two that become one take less room.
        EXPECT_EQ (juce::Font (12).getStringWidth (String::fromUTF8 (written)), juce::Font (12).getStringWidth (String::fromUTF8 (seen)));
    }
}

// Instead of a box the letter of another font is drawn, and counted as wide as it is.
TEST (Desktop, lettersThatAFontLacksComeFromAnother)
{
    const juce::Font font ("Liberation Sans", 12, juce::Font::plain);
    const auto outlineOf = [&] (juce::juce_wchar letter)
    {
        juce::Path outline;
        font.getTypefacePtr()->getOutlineForGlyph ((int) letter, outline);
        return outline;
    };

    // The second lies in a range that Unicode leaves to private use, so no installed font is
    // expected to have it.
    constexpr juce::juce_wchar arabicSeen = 0x633, nobodyHas = 0x10fffd;
    EXPECT_FALSE (outlineOf (arabicSeen).isEmpty());
    // A box for a missing letter has an outline too, so the check above would pass with it. Only
    // the difference from a letter that no font has shows that the real one was found.
    EXPECT_NE (outlineOf (arabicSeen), outlineOf (nobodyHas));
    EXPECT_EQ (getTypefaceWith (nobodyHas), nullptr);
    EXPECT_EQ (font.getStringWidthFloat (String::charToString (arabicSeen)),
               juce::Font (getTypefaceWith (arabicSeen)).withHeight (12).getStringWidthFloat (String::charToString (arabicSeen)));
}

// A stranger's name can have as many. What counts is the work: a busy machine may take its time.
TEST (Desktop, lettersThatNoFontHasAreKnownAtOnce)
{
    // Here too a range for private use begins. It has room for more than 65000 letters, so all
    // 50000 lie in it.
    constexpr juce::juce_wchar first = 0xf0000;
    const auto start = std::clock();

    for (auto letter = first; letter < first + 50000; ++letter)
        EXPECT_EQ (getTypefaceWith (letter), nullptr);

    // That leaves 40 microseconds for each letter, too few to search all the fonts anew each time.
    EXPECT_LT (double (std::clock() - start) / CLOCKS_PER_SEC, 2.0);
}

// "ab", then two Hebrew words: the second stands left of the first, and the caret left of what was typed last.
TEST (Desktop, aLineThatRunsLeftwardsIsReadAndEditedSo)
{
    // By index, "ab" is 0 and 1, the first Hebrew word 3 to 6, the second 8 to 11, with blanks at
    // 2 and 7. The length is 12.
    const auto written = String::fromUTF8 ("ab שלום עולם");
    // The editor below needs JUCE running, and because this is declared first it is destroyed
    // after the editor.
    const juce::ScopedJuceInitialiser_GUI toolkit;
    const juce::Font font (20);
    juce::AttributedString text;
    text.append (written, font);
    juce::TextLayout layout;
    layout.createLayout (text, 1000);
    juce::Array<int> expected, seen;
    juce::Array<float> offsets;
    // The expected glyphs come from the text already put in visual order. The blanks are taken out
    // because the runs of the layout are expected to hold none for them.
    font.getGlyphPositions (inVisualOrder (written).removeCharacters (" "), expected, offsets);

    for (auto* run : layout.getLine (0).runs)
        for (auto& glyph : run->glyphs)
            seen.add (glyph.glyphCode);

    EXPECT_EQ (seen, expected);

    juce::TextEditor editor;
    editor.setFont (font);
    editor.setSize (600, 40);
    editor.setText (written, false);
    const auto caretAt = [&] (int letter) { return editor.getCaretRectangleForCharIndex (letter).getX(); };
    EXPECT_LT (caretAt (0), caretAt (1));
    EXPECT_GT (caretAt (4), caretAt (5));
    EXPECT_GT (caretAt (5), caretAt (9));
    EXPECT_GT (caretAt (9), caretAt (written.length()));
    // Place 6 lies between letter 5 on its right and letter 6 on its left. One pixel to the right
    // is still nearer to it than to place 5.
    EXPECT_EQ (editor.getTextIndexAt ({ caretAt (6) + 1, 20 }), 6);

    // The ranges end before their last number, so the blank at 7 belongs to neither word and the
    // two areas may touch but not overlap.
    const auto firstWord = editor.getTextBounds ({ 3, 7 }).getBounds(), secondWord = editor.getTextBounds ({ 8, 12 }).getBounds();
    EXPECT_LE (secondWord.getRight(), firstWord.getX());
    EXPECT_GT (firstWord.getWidth(), 10);
}

// Any page can put such a text into the clipboard.
TEST (Desktop, longTextsAreTakenAtOnce)
{
    const juce::ScopedJuceInitialiser_GUI toolkit;
    // The texts have 300000, 100000, 262144 and 100000 letters. They differ in what is costly:
    // many words, many lines, one word without a place to break, and words that must be reordered.
    const struct { const char* name; juce::String text; } cases[] =
    {
        { "short words", juce::String::repeatedString ("7 ", 150000) },
        { "lines",       juce::String::repeatedString ("7\n", 50000) },
        { "one word",    juce::String::repeatedString ("word", 1 << 16) },
        { "leftwards",   juce::String::repeatedString (juce::String::fromUTF8 ("שלום "), 20000) }
    };

    for (const auto& c : cases)
    {
        for (const bool isWrapped : { false, true })
        {
            juce::TextEditor editor;
            editor.setMultiLine (isWrapped, isWrapped);
            editor.setSize (300, isWrapped ? 200 : 24);
            const auto start = std::clock();
            editor.insertTextAtCaret (c.text);
            // This holds for the editor with a single line too: it may replace line breaks but not
            // drop them.
            EXPECT_EQ (editor.getTotalNumChars(), c.text.length()) << c.name;
            editor.selectAll();
            // Painting is part of the measured work, here with everything selected.
            editor.createComponentSnapshot (editor.getLocalBounds());
            // What is inserted replaces the selection, so nothing but this letter may be left.
            editor.insertTextAtCaret ("x");
            EXPECT_EQ (editor.getText(), "x") << c.name;
            EXPECT_LT ((double) (std::clock() - start) / CLOCKS_PER_SEC, 5) << c.name << (isWrapped ? ", wrapped" : "");
        }
    }
}

TEST (Desktop, aLongWordGoesOnInTheNextLine)
{
    const juce::ScopedJuceInitialiser_GUI toolkit;
    juce::TextEditor editor;
    editor.setMultiLine (true);
    editor.setSize (1500, 600);
    // These 1200 letters are far wider than the editor and offer no blank, so the word has to be
    // broken between letters.
    const auto word = juce::String::repeatedString ("illumination", 100);
    editor.setText ("a " + word + " b", false);
    auto last = editor.getCaretRectangleForCharIndex (0);

    for (int letter = 1; letter < editor.getTotalNumChars(); ++letter)
    {
        const auto place = editor.getCaretRectangleForCharIndex (letter);
        // Each caret stands either further right in the same line or at the left edge of the next,
        // with less than 3 pixels between the lines. A letter that is skipped, drawn over another
        // or put outside would break this.
        EXPECT_TRUE (place.getY() == last.getY() ? place.getX() > last.getX() : place.getX() < 10 && place.getY() < last.getBottom() + 3)
            << letter;
        EXPECT_EQ (editor.getTextIndexAt (place.getX() + 1, place.getCentreY()), letter);
        last = place;
    }

    EXPECT_GT (last.getY(), 50);
    EXPECT_EQ (editor.getTextBounds ({ 0, editor.getTotalNumChars() }).getNumRectangles(), 1 + (last.getY() - 4) / last.getHeight());
}

// The program was busy, and both clicks lie there when it comes to them.
TEST (Desktop, aClickWaitsForWhatTheOneBeforeLedTo)
{
    const juce::ScopedJuceInitialiser_GUI toolkit;
    juce::TextButton choice, next;
    juce::StringArray done;
    int x = 20;

    for (auto* button : { &choice, &next })
    {
        // The buttons reach from 20 to 80 and from 120 to 180 across, so the clicks at 40 and 140
        // hit one each.
        button->setBounds (std::exchange (x, x + 100), 20, 60, 30);
        button->setVisible (true);
        button->addToDesktop (0);
    }

    // The call returns only when xdotool has ended. Until then this thread handles no events, so
    // both clicks are waiting when it goes on.
    const auto clickBoth = [] { std::ignore = std::system ("xdotool mousemove 40 30 click 1 sleep 0.05 mousemove 140 30 click 1"); };
    next.onClick = [&] { done.add ("next"); };
    test::pumpPosted();

    // The message is posted while the first click is handled, when the second already waits. It
    // must still come first.
    choice.onClick = [&] { juce::MessageManager::callAsync ([&] { done.add ("message"); }); };
    clickBoth();
    EXPECT_TRUE (test::pumpUntil ([&] { return done.size() == 2; }));
    EXPECT_EQ (done.joinIntoString (" "), "message next");

    done.clear();
    choice.onClick = [&] { choice.exitModalState (1); };
    // Posted, so that the clicks come when the modal loop already runs. The first ends the loop,
    // and the second must wait until the code after the loop has added its answer.
    juce::MessageManager::callAsync (clickBoth);
    EXPECT_EQ (choice.runModalLoop(), 1);
    done.add ("answer");
    EXPECT_TRUE (test::pumpUntil ([&] { return done.size() == 2; }));
    EXPECT_EQ (done.joinIntoString (" "), "answer next");
}
