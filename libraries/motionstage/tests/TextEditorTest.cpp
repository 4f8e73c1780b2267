/*
 * Drives the text editor through key presses, mouse events and direct calls, then compares its
 * text, caret, selection, formats, stacking order and box with expected values. Typewriter, the
 * editor most tests use, has a fixed size and font, turns characters into key presses and
 * character positions into mouse positions. Because its starting text is typed, that typing can
 * itself be undone; tests call newTransaction before an edit that is to be undone on its own.
 * Later tests cover the box, the canvas, listeners and copies on other threads.
 */
#include <testkit/TestKit.h>
#include <motionstage/text/editor/BoundingBoxComponent.h>
#include <motionstage/text/editor/CgTextEditor.h>
#include <motionstage/text/glyphs/TypeFaceCache.h>

using juce::KeyPress;
using juce::ModifierKeys;

namespace
{
    constexpr auto shift = ModifierKeys::shiftModifier, ctrl = ModifierKeys::ctrlModifier;

    struct Typewriter : CgTextEditor
    {
        // Both fonts are given a height of 40, the number that the expected sizes start from. With
        // a font of equal widths, the same column lies at the same x on different lines, which the
        // tests of the up and down keys rely on.
        Typewriter()
        {
            const juce::Font font ("DejaVu Sans Mono", 40.0f, juce::Font::plain);
            CgFont cgFont (TypeFaceCache::GetFromFont (font));
            cgFont.setHeight (40);
            applyFontToAllText (font, cgFont, false);

            setBounds (0, 0, 800, 600);
            setMultiLine (true, true);
            setReturnKeyStartsNewLine (true);
            ResetBoundingBoxToFitCanvas (false);
        }

        // Text that goes through key presses leaves undo steps behind, unlike text an editor was
        // created with.
        explicit Typewriter (const juce::String& text) : Typewriter()    { type (text); }

        void type (const juce::String& text)
        {
            // The bytes are taken one by one, so the text has to be ASCII; a longer character
            // would arrive in pieces. Line breaks are sent as the return key.
            for (const auto c : text.toStdString())
                press (c == '\n' ? KeyPress::returnKey : c, 0, (juce::juce_wchar) c);
        }

        // Returns whether the editor used the key. Keys that write nothing leave character at 0.
        bool press (int key, int modifiers = 0, juce::juce_wchar character = 0)
        {
            return keyPressed (KeyPress (key, ModifierKeys (modifiers), character));
        }

        // Adds up the canvas position, the text origin and the character's own position to get a
        // point in the component, at half the height of the line.
        juce::Point<float> placeOf (int index, float dx = 0) const
        {
            float x, y, height;
            getCharPosition (index, x, y, height);
            return getCanvasArea().getPosition().toFloat() + getTextOrigin() + juce::Point (x + dx, y + height / 2);
        }

        void click (int index, int modifiers = 0, int clicks = 1)
        {
            // One pixel to the right of the character's left edge, so that the nearest caret
            // position is the one before it.
            const auto at = placeOf (index, 1);
            const ModifierKeys mods (ModifierKeys::leftButtonModifier | modifiers);
            mouseDown (test::mouseAt (*this, at.x, at.y, mods, clicks));
            mouseUp (test::mouseAt (*this, at.x, at.y, mods, clicks));

            // JUCE reports a double click after the button is released, and for further clicks in
            // a row again.
            if (clicks > 1)
                mouseDoubleClick (test::mouseAt (*this, at.x, at.y, mods, clicks));
        }

        juce::String selected() const    { return GetSelectedText(); }

        // Gives one number for each section. Characters have sections of their own here, blanks
        // and line breaks included, so "abc" gives three numbers.
        juce::String sizes() const
        {
            juce::StringArray all;

            for (const auto& section : GetSections())
                all.add (juce::String (juce::roundToInt (section->getCgFont().getHeight())));

            return all.joinIntoString (" ");
        }
    };
}

TEST (TextEditor, FormatsAreUndoneBeforeTheWords)
{
    Typewriter editor ("abc");
    // Begins a new step, so that undoing the size does not take the typed letters with it.
    editor.newTransaction();
    editor.setHighlightedRegion (1, 2);
    editor.SetFontSizeForSelectedText (80, 1, false, false);
    EXPECT_EQ (editor.sizes(), "40 80 80");

    editor.doUndoRedo (false);
    EXPECT_EQ (editor.sizes(), "40 40 40");
    // The font of the editor itself has to return as well, not just those of the characters.
    EXPECT_EQ (editor.getFont().getHeight(), 40);
    editor.doUndoRedo (true);
    EXPECT_EQ (editor.sizes(), "40 80 80");
}

TEST (TextEditor, TypingPastingAndDeletingCanBeUndoneStepByStep)
{
    Typewriter editor ("one two");
    editor.newTransaction();
    // Both characters belong to one step, so a single undo removes them together.
    editor.type (" 3");
    EXPECT_EQ (editor.getText(), "one two 3");

    editor.press ('z', ctrl);
    EXPECT_EQ (editor.getText(), "one two");
    EXPECT_EQ (editor.getCaretPosition(), 7);
    editor.press ('y', ctrl);
    EXPECT_EQ (editor.getText(), "one two 3");

    editor.setHighlightedRegion (0, 3);
    // The line break of two characters has to arrive as one.
    juce::SystemClipboard::copyTextToClipboard ("un\r\ndeux");
    editor.press ('v', ctrl);
    EXPECT_EQ (editor.getText(), "un\ndeux two 3");
    // With ctrl, the word before the caret goes: "deux", but not the line break in front of it.
    editor.press (KeyPress::backspaceKey, ctrl);
    EXPECT_EQ (editor.getText(), "un\n two 3");

    // With the format that the characters had when they were deleted
    editor.setHighlightedRegion (0, 2);
    editor.SetFontSizeForSelectedText (90, 1, false, false);
    editor.newTransaction();
    editor.press (KeyPress::deleteKey);
    EXPECT_EQ (editor.getText(), "\n two 3");
    editor.doUndoRedo (false);
    // Nine numbers for the nine characters of "un\n two 3", the first two with the size they had
    // when deleted.
    EXPECT_EQ (editor.sizes(), "90 90 40 40 40 40 40 40 40");

    editor.setText ("new", false);
    editor.doUndoRedo (false);
    EXPECT_EQ (editor.getText(), "new") << "an old step must not touch another text";
}

// As those that were typed while another font was tried.
TEST (TextEditor, TypingGoesOnAtTheEndOfAShorterTextThatCameBack)
{
    Typewriter editor ("Hi");
    // The words of the longer text replace "Hi" as a step that can be undone. The caret then
    // stands at 25, far behind the end of the text that comes back, and has to be brought to 2.
    ASSERT_TRUE (editor.takeWordsFrom (Typewriter ("High above all the others")));
    editor.press (KeyPress::endKey, ctrl);
    editor.doUndoRedo (false);
    EXPECT_EQ (editor.getText(), "Hi");
    EXPECT_EQ (editor.getSelection(), juce::Range (2, 2));
    editor.type ("!");
    EXPECT_EQ (editor.getText(), "Hi!");
}

TEST (TextEditor, UndoBringsBackTheStackingOrder)
{
    Typewriter editor ("abcd");
    editor.ReverseGlyphOrder();
    editor.setCaretPosition (2);
    editor.newTransaction();
    editor.type ("x");
    // Typing puts the stack back into the order of the text, so undo has to restore the reversed
    // order along with the letters.
    EXPECT_EQ (editor.GetCompTextGlyphOrder(), (std::vector { 0, 1, 2, 3, 4 }));
    editor.doUndoRedo (false);
    EXPECT_EQ (editor.GetCompTextGlyphOrder(), (std::vector { 3, 2, 1, 0 }));

    editor.setHighlightedRegion (1, 1);
    editor.cut();
    // Deleting, in contrast, keeps the order: "b" had place 2, so "a" moves down from 3 to 2 and
    // the others stay.
    EXPECT_EQ (editor.GetCompTextGlyphOrder(), (std::vector { 2, 1, 0 }));
}

TEST (TextEditor, AnyEditsCanBeUndoneAndRedone)
{
    // The fixed seed makes the same edits in every run, so a failure can be repeated.
    juce::Random random (5);
    Typewriter editor ("start");

    const auto state = [&]
    {
        juce::String all = editor.getText() + "|" + editor.sizes() + "|";

        for (const auto order : editor.GetCompTextGlyphOrder())
            all << order << " ";

        return all;
    };

    std::vector<juce::String> states { state() };

    for (int i = 0; i < 25; ++i)
    {
        editor.newTransaction();
        // nextInt leaves out its limit, so the + 1 lets an edit begin behind the last character.
        // The length of up to 3 may reach past the end.
        const auto start = random.nextInt (editor.getTotalNumChars() + 1);
        editor.setHighlightedRegion (start, random.nextInt (4));

        switch (random.nextInt (4))
        {
            case 0:     editor.press (KeyPress::backspaceKey); break;
            case 1:     editor.type ("a b"); break;
            case 2:     editor.insertTextAtCursor ("pasted\ntext"); break;
            default:    editor.SetFontForSelectedText (editor.getFont(),
                                                       editor.GetCgFont().setHeight ((float) random.nextInt ({ 20, 90 })));
        }

        // An edit that changes nothing, such as a backspace at the start, adds no state, as
        // undoing would have nothing to show for it.
        if (state() != states.back())
            states.push_back (state());
    }

    // Some edits replace characters by equal ones.
    const auto step = [&] (bool redo)
    {
        const auto before = state();

        // Goes on past steps that leave the state as it was. The limit ends the loop when there is
        // nothing left to undo or redo.
        for (int tries = 0; tries < 25 && state() == before; ++tries)
            editor.doUndoRedo (redo);

        return state();
    };

    // The second round shows that going back and forth does not wear out the history.
    for (int round = 0; round < 2; ++round)
    {
        // The decrement in the condition makes the first comparison with the state before the last
        // and the final one with states[0], without i falling below zero inside the loop.
        for (auto i = states.size() - 1; i-- > 0;)
            ASSERT_EQ (step (false), states[i]) << i;

        for (size_t i = 1; i < states.size(); ++i)
            ASSERT_EQ (step (true), states[i]) << i;
    }
}

TEST (TextEditor, KeysMoveTheCaretAndSelect)
{
    //                 0123456 789
    const auto text = "one two\nthree";
    // With ctrl, left goes to the start of a word and right to the end of one. Up and down keep
    // the column: 2 becomes 10, as the second line starts at 8. From column 6 the shorter line
    // gives its end, 13, and up on the first line goes to 0.
    const struct { int from; int key; int modifiers; int caret; const char* selected; } cases[]
    {
        { 3, KeyPress::leftKey, 0, 2, "" },                 { 3, KeyPress::rightKey, shift, 4, " " },
        { 0, KeyPress::leftKey, shift, 0, "" },             { 13, KeyPress::rightKey, 0, 13, "" },
        { 5, KeyPress::leftKey, ctrl, 4, "" },              { 4, KeyPress::leftKey, ctrl | shift, 0, "one " },
        { 1, KeyPress::rightKey, ctrl, 3, "" },             { 3, KeyPress::rightKey, ctrl, 7, "" },
        { 2, KeyPress::downKey, 0, 10, "" },                { 13, KeyPress::upKey, 0, 5, "" },
        { 6, KeyPress::downKey, shift, 13, "o\nthree" },    { 2, KeyPress::upKey, 0, 0, "" },
        { 10, KeyPress::homeKey, 0, 8, "" },                { 2, KeyPress::endKey, 0, 7, "" },
        { 10, KeyPress::homeKey, ctrl, 0, "" },             { 2, KeyPress::endKey, ctrl | shift, 13, "e two\nthree" },
        { 5, 'a', ctrl, 13, text }
    };

    Typewriter editor (text);

    for (const auto& c : cases)
    {
        // The editor is shared by the cases, so this also has to drop the selection the last one
        // left.
        editor.setCaretPosition (c.from);
        // A key counts as used even where the caret cannot move, as at 0 and 13.
        EXPECT_TRUE (editor.press (c.key, c.modifiers));
        EXPECT_EQ (editor.getCaretPosition(), c.caret)
            << c.from << " " << KeyPress (c.key, ModifierKeys (c.modifiers), 0).getTextDescription();
        EXPECT_EQ (editor.selected(), c.selected);
    }

    // A selection is left at the side to which one goes.
    editor.setHighlightedRegion (4, 3);
    editor.press (KeyPress::leftKey);
    EXPECT_EQ (editor.getCaretPosition(), 4);
    editor.setHighlightedRegion (4, 3);
    editor.press (KeyPress::rightKey);
    EXPECT_EQ (editor.getCaretPosition(), 7);
}

TEST (TextEditor, HomeAndEndStayOnWrappedLines)
{
    Typewriter editor ("one two three");
    // The box is just wide enough for "one two ", so "three" wraps and its line starts at 8
    // without a line break in the text.
    editor.SetBoundsForBoundingBox (0, 0, editor.GetStringWidth ("one two "), 300, true, false);
    editor.setCaretPosition (10);
    editor.press (KeyPress::homeKey);
    EXPECT_EQ (editor.getCaretPosition(), 8);
    // Position 8 is also where the first line ends. A second press must not take it for that and
    // jump to 0.
    editor.press (KeyPress::homeKey);
    EXPECT_EQ (editor.getCaretPosition(), 8);
    editor.press (KeyPress::endKey);
    EXPECT_EQ (editor.getCaretPosition(), 13);
    editor.press (KeyPress::upKey);
    editor.press (KeyPress::endKey);
    // Stops before the blank at the wrap, since 8 would already show the caret on the next line.
    EXPECT_EQ (editor.getCaretPosition(), 7);
}

TEST (TextEditor, MouseSelectsCharactersWordsAndLines)
{
    for (const auto zoom : { 1.0f, 0.5f })
    {
        Typewriter editor ("one semi-final\nend");
        editor.SetZoomValue (zoom);

        editor.click (2);
        EXPECT_EQ (editor.getCaretPosition(), 2);
        editor.click (6, shift);
        EXPECT_EQ (editor.selected(), "e se");
        // The anchor stays at 2 from the first click, so the selection turns round and covers 1 to
        // 2.
        editor.click (1, shift);
        EXPECT_EQ (editor.selected(), "n");

        // Taken without the extra pixel, the points lie on the left edges of characters 4 and 8,
        // the limits of "semi".
        const auto from = editor.placeOf (4), to = editor.placeOf (8);
        editor.mouseDown (test::mouseAt (editor, from.x, from.y));
        editor.mouseDrag (test::mouseAt (editor, to.x, to.y, ModifierKeys::leftButtonModifier, 1, from));
        EXPECT_EQ (editor.selected(), "semi");

        // The number of clicks widens the selection: two take a word, which a hyphen ends, three a
        // line without its line break, four the whole text.
        editor.click (10, 0, 2);
        EXPECT_EQ (editor.selected(), "final");
        editor.click (10, 0, 3);
        EXPECT_EQ (editor.selected(), "one semi-final");
        editor.click (10, 0, 4);
        EXPECT_EQ (editor.selected(), "one semi-final\nend");
    }
}

TEST (TextEditor, NewCharactersTakeTheFormatWhereTheyAreTyped)
{
    Typewriter editor ("abc");
    editor.setHighlightedRegion (1, 1);
    editor.SetFontSizeForSelectedText (80, 1, false, false);
    editor.SetKerning (0.2f, false, false);

    editor.setCaretPosition (2);
    editor.type ("x");
    // The new letter takes the size of the character before the caret, 80, and not the 40 of the
    // one behind it.
    EXPECT_EQ (editor.sizes(), "40 80 80 40");
    EXPECT_EQ (editor.GetCgFontAt (3).getExtraKerningFactor(), 0) << "pair kerning belongs to the pair";

    editor.setHighlightedRegion (1, 3);
    editor.type ("y");
    EXPECT_EQ (editor.getText(), "ay");
    // What replaces a selection takes the format of its beginning, here 80, though its last
    // character had 40.
    EXPECT_EQ (editor.sizes(), "40 80");
}

TEST (TextEditor, FormatOfTheSelectionKeepsItsLimits)
{
    Typewriter editor ("abc");
    // GetCgFontAt takes a caret position and answers for the character before it, hence the + 1.
    const auto fontOf = [&] (int character) { return editor.GetCgFontAt (character + 1); };

    // Size is set first and then changed by an amount: 2660 + 5 stops at 2662.4 and 40 - 30 at 20,
    // while 40 + 5 is within the limits.
    const struct { float size, change, result; } sizes[] { { 2660, 5, 2662.4f }, { 40, -30, 20 }, { 40, 5, 45 } };

    for (const auto& s : sizes)
    {
        editor.setHighlightedRegion (1, 1);
        editor.SetFontSizeForSelectedText (s.size, 1, false, false);
        editor.SetFontSizeForSelectedText (s.change, 1, true, false);
        EXPECT_EQ (fontOf (1).getHeight(), s.result);
        EXPECT_EQ (fontOf (0).getHeight(), 40);
    }

    editor.SetLeading (3, false, false);
    EXPECT_EQ (fontOf (1).getLeadingFactor(), 1);
    // A full turn is taken off, leaving 10. The change by -40 then gives -30, which stays negative
    // instead of becoming 330.
    editor.SetRotation (370, false, false);
    EXPECT_EQ (fontOf (1).GetRotationAngle(), 10);
    editor.SetRotation (-40, true, false);
    EXPECT_EQ (fontOf (1).GetRotationAngle(), -30);
    editor.SetBaseLine (9000, true, false);
    EXPECT_EQ (fontOf (1).GetBaselineY(), 2662.4f);

    EXPECT_TRUE (editor.IsValueSameForSelectedText (CgTextEditor::Rotation));
    editor.setHighlightedRegion (0, 2);
    // "a" was never rotated while "b" stands at -30, so the value is mixed; tracking was not
    // touched in either.
    EXPECT_FALSE (editor.IsValueSameForSelectedText (CgTextEditor::Rotation));
    EXPECT_TRUE (editor.IsValueSameForSelectedText (CgTextEditor::Tracking));

    // Without a selection, kerning changes the character before the caret.
    editor.setCaretPosition (3);
    editor.SetKerning (0.5f, false, false);
    EXPECT_EQ (fontOf (2).getExtraKerningFactor(), 0.5f);
    // At the start there is no character before the caret, so nothing may change.
    editor.setCaretPosition (0);
    editor.SetKerning (0.1f, false, false);
    EXPECT_EQ (fontOf (0).getExtraKerningFactor(), 0);
}

TEST (TextEditor, KeysChangeSizeAndSpacing)
{
    Typewriter editor ("abc");

    // The step is 10, as 40 to 50 shows; 2660 and 25 run into the limits of 2662.4 and 20.
    const struct { float size; int key; float result; } sizes[] { { 2660, '.', 2662.4f }, { 25, ',', 20 }, { 40, '>', 50 } };

    for (const auto& s : sizes)
    {
        editor.SetFontSize (s.size, 1, false);
        EXPECT_TRUE (editor.press (s.key, ctrl | shift));
        EXPECT_EQ (editor.GetCgFont().getHeight(), s.result);
    }

    editor.setHighlightedRegion (0, 1);
    editor.press (KeyPress::rightKey, ModifierKeys::altModifier);
    editor.press (KeyPress::rightKey, ModifierKeys::altModifier);
    editor.press (KeyPress::upKey, ModifierKeys::altModifier | shift);
    // Two steps of 0.01, compared with tolerance because the sum need not be exact in binary.
    EXPECT_FLOAT_EQ (editor.GetCgFontAt (1).getTrackingFactor(), 0.02f);
    // Upwards is negative, as y grows downwards.
    EXPECT_EQ (editor.GetCgFontAt (1).GetBaselineY(), -10);
    EXPECT_EQ (editor.GetCgFontAt (2).getTrackingFactor(), 0);

    editor.press ('r', ctrl | shift);
    EXPECT_EQ (editor.GetJustification(), juce::Justification (juce::Justification::right));
    // The shortcut must not write its letter as well.
    EXPECT_EQ (editor.getText(), "abc");
}

TEST (TextEditor, JumblesAreTheSameForTheSameSeed)
{
    const auto jumbled = [] (int seed)
    {
        Typewriter editor ("a b c d e f g h");
        editor.SetRandomData (CgTextEditor::FontSize, 30, 60, seed);
        editor.SetRandomData (CgTextEditor::Baseline, -10, 10, seed);
        // Seed and limits have to be set before they are applied. The 15 characters are the eight
        // letters and the seven blanks between them.
        editor.ApplyRandomFontSize (0, 15);
        editor.ApplyRandomBaseline (0, 15);
        std::set<int> heights;

        for (const auto& section : editor.GetSections())
        {
            const auto& font = section->getCgFont();
            EXPECT_TRUE (font.getHeight() >= 30 && font.getHeight() < 60);
            EXPECT_TRUE (font.GetBaselineY() >= -10 && font.GetBaselineY() < 10);
            // Gathers the baselines, cut to whole numbers; more than five different ones show that
            // the characters were moved separately.
            heights.insert ((int) font.GetBaselineY());
        }

        EXPECT_GT (heights.size(), 5u);
        return editor.sizes();
    };

    EXPECT_EQ (jumbled (7), jumbled (7));
    EXPECT_NE (jumbled (7), jumbled (8));
}

TEST (TextEditor, GlyphsMoveInTheStack)
{
    using Orders = std::vector<int>;
    // The result holds, for each character in the order of the text, its place in the stack, with
    // the highest in front. An empty selection is just a caret.
    const auto after = [] (const char* text, juce::Range<int> selection, const std::function<void (CgTextEditor&)>& move)
    {
        Typewriter editor (text);
        editor.setHighlightedRegion (selection.getStart(), selection.getLength());
        move (editor);
        return editor.GetCompTextGlyphOrder();
    };

    EXPECT_EQ (after ("ABCDE", { 1, 2 }, [] (auto& e) { e.MoveFront (false); }), (Orders { 0, 2, 1, 3, 4 }));
    // "B" gets the highest place, 4, and the three that were in front of it move back by one. With
    // false it changes places with its neighbour alone.
    EXPECT_EQ (after ("ABCDE", { 1, 2 }, [] (auto& e) { e.MoveFront (true); }), (Orders { 0, 4, 1, 2, 3 }));
    EXPECT_EQ (after ("ABCDE", { 1, 2 }, [] (auto& e) { e.MoveBackwards (false); }), (Orders { 1, 0, 2, 3, 4 }));
    // Without a selection, the character behind the caret is moved: "D" goes to 0 and the three
    // before it rise by one.
    EXPECT_EQ (after ("ABCDE", { 3, 3 }, [] (auto& e) { e.MoveBackwards (true); }), (Orders { 1, 2, 3, 0, 4 }));
    EXPECT_EQ (after ("ABCDE", { 4, 5 }, [] (auto& e) { e.MoveFront (false); }), (Orders { 0, 1, 2, 3, 4 }));
    // Blanks have no place in the stack, which -1 stands for, so moving one changes nothing.
    EXPECT_EQ (after ("A B", { 1, 2 }, [] (auto& e) { e.MoveFront (true); }), (Orders { 0, -1, 1 }));
    EXPECT_EQ (after ("ABCDEF", {}, [] (auto& e) { e.AlternateGlyphOrder(); }), (Orders { 1, 0, 3, 2, 5, 4 }));
    EXPECT_EQ (after ("ABCDE", {}, [] (auto& e) { e.AlternateGlyphOrder(); }), (Orders { 1, 0, 3, 2, 4 }));

    auto shuffled = after ("ABCDEFGH", {}, [] (auto& e) { e.RandGlyphOrder (3); });
    EXPECT_EQ (shuffled, after ("ABCDEFGH", {}, [] (auto& e) { e.RandGlyphOrder (3); }));
    // Sorted, the places have to be 0 to 7 again, so the shuffle neither lost nor doubled any.
    std::sort (shuffled.begin(), shuffled.end());
    EXPECT_EQ (shuffled, (Orders { 0, 1, 2, 3, 4, 5, 6, 7 }));
}

TEST (TextEditor, InputKeepsToItsRestrictions)
{
    Typewriter editor ("abcd");
    // There is room for one more character: of "xyz" just the first is taken, rather than the
    // whole insertion being refused.
    editor.setInputRestrictions (5, {});
    editor.insertTextAtCursor ("xyz");
    EXPECT_EQ (editor.getText(), "abcdx");

    // A limit of 0 means any length. The allowed characters apply to what is inserted, so the
    // letters already there stay.
    editor.setInputRestrictions (0, "0123456789");
    editor.insertTextAtCursor ("a1b2");
    EXPECT_EQ (editor.getText(), "abcdx12");

    editor.setHighlightedRegion (0, 4);
    editor.insertTextAtCursor ("b");
    EXPECT_EQ (editor.getText(), "abcdx12") << "nothing takes the place of what is selected";

    // An editor with one line makes a blank of each character of a line break, so "\r\n" leaves
    // two.
    CgTextEditor line;
    line.insertTextAtCursor ("a\r\nb");
    EXPECT_EQ (line.getText(), "a  b");

    // Undo is barred as well as typing and deleting, since it too would change the text.
    editor.setReadOnly (true);
    editor.type ("9");
    editor.press (KeyPress::backspaceKey);
    editor.press ('z', ctrl);
    EXPECT_EQ (editor.getText(), "abcdx12");
}

// In other scripts, a long text would be gone through again for each letter.
TEST (TextEditor, OfLongTextsAsMuchIsTakenAsHasRoom)
{
    Typewriter editor ("ab");
    juce::String refused;
    editor.onCharactersRefused = [&] (auto& letters) { refused = letters; };
    editor.setInputRestrictions (7, {});
    // A million characters are offered for five free places. Line breaks and "e" fill them, while
    // the two letters that are refused take up no room and are named once rather than for each
    // repetition.
    editor.insertTextAtCursor (juce::String::repeatedString (juce::String::fromUTF8 ("\u4e2d\u6587\r\ne"), 200'000));
    EXPECT_EQ (editor.getText(), "ab\ne\ne\n");
    EXPECT_EQ (refused, juce::String::fromUTF8 ("\u4e2d\u6587"));
}

TEST (TextEditor, BlanksAndLineBreaksOfOtherProgramsKeepWordsApart)
{
    Typewriter editor ("");
    // Special blanks and the tab become plain ones, the marks without width vanish, and both the
    // line separator and the vertical tab become line breaks.
    editor.insertTextAtCursor (juce::String::fromUTF8 ("10\u00a0km\u202f!\tsoon\u2009\u200bnow\ufeff\u2028call\vus"));
    EXPECT_EQ (editor.getText(), "10 km ! soon now\ncall\nus");
}

//---- Box

TEST (TextEditor, ScalingTheBoxScalesItsText)
{
    Typewriter editor ("ab");
    editor.SetBoundsForBoundingBox (100, 100, 300, 100, true, false);

    editor.SetBBoxScaleFactor (2, false, false);
    EXPECT_EQ (editor.sizes(), "80 80");
    editor.SetBBoxScaleFactor (0.1f, false, false);         // counts from the start; the smaller side stays 50
    EXPECT_EQ (editor.sizes(), "20 20");
    // A factor of 0.1 would make the height 10, so it is held at 0.5, which gives 150 by 50. The
    // centre stays at 250, 150.
    EXPECT_EQ (juce::Rectangle (editor.GetBoundingBoxX(), editor.GetBoundingBoxY(), editor.GetBoundingBoxWidth(),
                                editor.GetBoundingBoxHeight()),
               juce::Rectangle (175.0f, 125.0f, 150.0f, 50.0f));
    EXPECT_EQ (editor.GetEditorMode(), CgTextEditor::scalingBox);

    // A factor of -1 ends the scaling and keeps its result, so the next factor starts from the
    // size of 20 and gives 40.
    editor.SetBBoxScaleFactor (-1, true, false);
    EXPECT_EQ (editor.GetEditorMode(), CgTextEditor::movingBox);
    editor.SetBBoxScaleFactor (2, true, false);
    EXPECT_EQ (editor.sizes(), "40 40");
}

TEST (TextEditor, ZoomingLeavesTheTextAsItIs)
{
    Typewriter editor ("some words that wrap in their box");
    editor.SetBoundsForBoundingBox (10, 10, 177, 400, true, false);
    // The line on which the last character stands changes as soon as a word wraps elsewhere.
    const auto lineOfLast = [&] { return editor.getLayout().inTextOrder().back().line; };
    const auto line = lineOfLast();
    EXPECT_GT (line, 1);

    // At 0.02 a height of 40 is less than one pixel, so widths rounded to the zoomed size would
    // move the line breaks.
    for (const auto zoom : { 0.37f, 0.02f, 3.0f, 1.0f })
    {
        editor.SetZoomValue (zoom);
        EXPECT_EQ (lineOfLast(), line);
    }

    EXPECT_EQ (editor.GetBoundingBoxWidth(), 177);
    EXPECT_EQ (editor.GetCgFontAt (1).getHeight(), 40);
}

TEST (TextEditor, ClicksBesideTheBoxEndTyping)
{
    Typewriter editor ("ab");
    editor.SetBoundsForBoundingBox (100, 100, 300, 100, true, false);
    // The box begins at 100, so 99 is just outside, while the double click at 100 below still
    // counts as inside.
    editor.mouseDown (test::mouseAt (editor, 99, 150));
    EXPECT_EQ (editor.GetEditorMode(), CgTextEditor::movingBox);
    EXPECT_FALSE (editor.press ('x', 0, 'x'));
    EXPECT_EQ (editor.getText(), "ab");

    editor.mouseDoubleClick (test::mouseAt (editor, 100, 150, ModifierKeys::leftButtonModifier, 2));
    EXPECT_EQ (editor.GetEditorMode(), CgTextEditor::textEditing);
}

TEST (TextEditor, EdgesOfTheBoxAndOfTheCanvasCanBeDragged)
{
    Typewriter editor ("ab");
    // Points are relative to the dragged frame. The result is the box of the text, even when the
    // frame of the canvas is dragged.
    const auto drag = [&] (BoundingBoxComponent& frame, juce::Point<float> from, juce::Point<float> by)
    {
        frame.mouseDown (test::mouseAt (frame, from.x, from.y));
        frame.mouseDrag (test::mouseAt (frame, from.x + by.x, from.y + by.y, ModifierKeys::leftButtonModifier, 1, from));
        frame.mouseUp (test::mouseAt (frame, from.x + by.x, from.y + by.y));
        return juce::Rectangle (editor.GetBoundingBoxX(), editor.GetBoundingBoxY(), editor.GetBoundingBoxWidth(),
                                editor.GetBoundingBoxHeight());
    };

    // The frame is 4 pixels larger than the box on each side.
    auto& frame = *test::find<BoundingBoxComponent> (editor);
    // The first case takes the left edge: 20 to the right would leave a width of 40, so it stops
    // at 110 and the right edge stays at 160. Then follow the lower right corner, the top edge,
    // and the inside, which moves the box. Movement along an edge is ignored.
    const struct { juce::Point<float> from, by; juce::Rectangle<float> box; } cases[]
    {
        { { 4, 54 }, { 20, 7 }, { 110, 100, 50, 100 } },            // no narrower than 50
        { { 64, 104 }, { 30, 40 }, { 100, 100, 90, 140 } },
        { { 34, 4 }, { 5, -10 }, { 100, 90, 60, 110 } },
        { { 20, 30 }, { -30, 10 }, { 70, 110, 60, 100 } }
    };

    editor.SetEditorMode (CgTextEditor::movingBox);

    for (const auto& c : cases)
    {
        // The box is set back for each case, so the results do not build on one another.
        editor.SetBoundsForBoundingBox (100, 100, 60, 100, true, false);
        EXPECT_EQ (drag (frame, c.from, c.by), c.box) << c.from.toString();
        // Undo has to take back the drag as a step of its own and leave the typing before it
        // alone.
        EXPECT_TRUE (editor.doUndoRedo (false));
        EXPECT_EQ (editor.getBox(), juce::Rectangle (100.0f, 100.0f, 60.0f, 100.0f));
        EXPECT_EQ (editor.getText(), "ab") << "it was typed before";
    }

    const auto press = test::mouseAt (frame, 20, 30);
    frame.mouseDown (press);
    // Moving from 20 to 21 is too little to count as a drag.
    frame.mouseDrag (press.withNewPosition (juce::Point<float> (21, 30)));
    EXPECT_EQ (editor.getBox(), juce::Rectangle (100.0f, 100.0f, 60.0f, 100.0f)) << "by a click that shakes";

    editor.SetBoundsForBoundingBox (100, 100, 200, 100, true, false);
    editor.SetEditorMode (CgTextEditor::scalingBox);
    // The box grows by 1.5 around its centre at 200, 150, and the text with it from 40 to 60.
    EXPECT_EQ (drag (frame, { 206, 106 }, { 0, 52 }), juce::Rectangle (50.0f, 75.0f, 300.0f, 150.0f));
    EXPECT_EQ (editor.sizes(), "60 60");
    editor.SetBBoxScaleFactor (-1, true, false);

    editor.SetEditorMode (CgTextEditor::resizingCanvas);
    // The frame of the canvas is reached as the last child. A component added behind it would make
    // the cast give null.
    auto& canvas = *dynamic_cast<BoundingBoxComponent*> (editor.getChildComponent (editor.getNumChildComponents() - 1));
    const auto textBefore = editor.getBoxArea();
    drag (canvas, { 798, 300 }, { -100, 0 });
    EXPECT_EQ (editor.getCanvasWidth(), 700);
    EXPECT_EQ (editor.getCanvasArea(), juce::Rectangle (0, 0, 700, 600)) << "the other edge stays";
    EXPECT_EQ (editor.getBoxArea(), textBefore);
    // Moving the left edge by 690 would leave 10 of the 700, so the width stops at 20, measured
    // from the right edge.
    drag (canvas, { 2, 300 }, { 690, 0 });
    EXPECT_EQ (editor.getCanvasWidth(), 20);
    EXPECT_EQ (editor.getCanvasArea().getRight(), 700);
}

//---- Copies, listeners, threads

TEST (TextEditor, ListenersHearOfChangesLater)
{
    struct Listener : CgTextEditorListener
    {
        void textEditorTextChanged (CgTextEditor&) override    { ++texts; }
        void CanvasSizeChagned (CgTextEditor&) override        { ++canvases; }
        int texts = 0, canvases = 0;
    } listener, ofCopy;

    Typewriter editor;
    editor.addListener (&listener);
    editor.type ("a");
    // Typing posts its message, so nothing is heard until the queue is worked off.
    EXPECT_EQ (listener.texts, 0);
    test::pumpPosted();
    EXPECT_EQ (listener.texts, 1);
    editor.SetCanvasSize (100, 100, true);
    EXPECT_EQ (listener.canvases, 1) << "the canvas is announced at once";

    CgTextEditor copy (editor);
    copy.addListener (&ofCopy);
    // Assigning must leave the copy with its own listener, and together with the call that follows
    // it is announced once. The listener of the original hears nothing of either.
    copy = editor;
    copy.textChanged();
    test::pumpPosted();
    EXPECT_EQ (listener.texts, 1);
    EXPECT_EQ (ofCopy.texts, 1);
    editor.removeListener (&listener);
}

TEST (TextEditor, RenderersEditOnOtherThreads)
{
    Typewriter shown ("some text");
    std::vector<std::thread> threads;
    // Counted by the threads and compared on the main one after joining. It is atomic because four
    // threads add to it.
    std::atomic<int> right { 0 };

    for (int i = 0; i < 4; ++i)
        threads.emplace_back ([&]
        {
            // The threads copy the same editor at the same time and change just their copies.
            // shown and right are captured by reference, so they have to live until the threads
            // are joined.
            CgTextEditor editor (shown);
            editor.SetBBoxScaleFactorWithoutLimit (0.1f, false, false);
            editor.setCaretPosition (4);
            editor.insertTextAtCursor (" more");
            right += editor.getText() == "some more text" && editor.getLayout().getBottom() > 0 ? 1 : 0;
        });

    for (auto& thread : threads)
        thread.join();

    EXPECT_EQ (right, 4);
    // Handles what the copies may have posted, at a time when they no longer exist.
    test::pumpPosted();
}
