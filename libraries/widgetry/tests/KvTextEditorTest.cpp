/*
 * Checks what the text editor does with keys, double clicks and its menu, and how very long texts
 * are cut when they are shown, typed or filtered. The editor tests call keyPressed directly and
 * then look at caret, selection and text; the return value tells whether the key was used or is
 * left to others. Texts are set without a notification, so the callbacks seen come from the keys
 * alone.
 */
#include <testkit/TestKit.h>
#include <widgetry/text/KvMyLabel.h>
#include <widgetry/text/LongText.h>
#include <widgetry/text/NameFilter.h>
#include <ctime>

using juce::KeyPress;
using juce::ModifierKeys;

struct TextEditorTest : testing::Test
{
    struct Editor : KvTextEditor
    {
        using KvTextEditor::KvTextEditor;
        using KvTextEditor::addPopupMenuItems;
    };

    // The entries that can be chosen.
    static juce::String menuOf (Editor& editor)
    {
        juce::PopupMenu menu;
        editor.addPopupMenuItems (menu, nullptr);
        juce::StringArray texts;

        for (juce::PopupMenu::MenuItemIterator i (menu); i.next();)
            if (i.getItem().isEnabled && ! i.getItem().isSeparator)
                texts.add (i.getItem().text);

        return texts.joinIntoString (", ");
    }
};

TEST_F (TextEditorTest, leavesTheArrowsOfASingleLineToOthers)
{
    Editor editor;
    juce::String told;
    editor.UpArrowPressedOnEditor = [&] { told << "up "; };
    editor.DownArrowPressedOnEditor = [&] { told << "down "; };
    editor.setText ("12", false);
    editor.setCaretPosition (1);
    EXPECT_TRUE (editor.keyPressed (KeyPress (KeyPress::upKey)));
    EXPECT_TRUE (editor.keyPressed (KeyPress (KeyPress::downKey)));
    EXPECT_EQ (editor.getCaretPosition(), 1);
    // With several lines the arrows move the caret again, so this key adds nothing to what was
    // told.
    editor.setMultiLine (true);
    editor.keyPressed (KeyPress (KeyPress::downKey));
    EXPECT_EQ (told, "up down ");
}

TEST_F (TextEditorTest, stepsFromWordToWord)
{
    Editor editor;
    editor.setText ("ab  cd, ef  ", false);
    editor.setCaretPosition (0);

    // A step skips the blanks ahead and stops at the end of what follows. In "ab  cd, ef  " that
    // is 2 after ab, 6 after cd, 7 after the comma, 10 after ef and 12 at the end. There the caret
    // stays, but the key still counts as used.
    for (const int end : { 2, 6, 7, 10, 12, 12 })
    {
        EXPECT_TRUE (editor.keyPressed (KeyPress (KeyPress::rightKey, ModifierKeys::ctrlModifier, 0)));
        EXPECT_EQ (editor.getCaretPosition(), end);
    }
}

TEST_F (TextEditorTest, selectsAWordOrAWholeNumberAtADoubleClick)
{
    for (const auto& [text, selected] : { std::pair { "12 cars", "12" }, { "-0.5", "-0.5" } })
    {
        Editor editor;
        editor.setSize (200, 20);
        editor.setText (text, false);
        // The click lands near the first character. Sign and decimal point belong to a number, so
        // -0.5 is selected whole, while in "12 cars" the selection ends before the blank.
        editor.mouseDoubleClick (test::mouseAt (editor, 1, 8, ModifierKeys::leftButtonModifier, 2));
        EXPECT_EQ (editor.getHighlightedText(), selected);
    }
}

TEST_F (TextEditorTest, mindsNoSurplusModifiers)
{
    Editor editor;
    int returns = 0;
    editor.onReturnKey = [&] { ++returns; };
    editor.addToDesktop (0);
    editor.insertTextAtCaret ("abc");
    // Shift changes nothing about Ctrl+Z: it undoes the insertion and leaves the editor empty.
    EXPECT_TRUE (editor.keyPressed (KeyPress ('Z', ModifierKeys::commandModifier | ModifierKeys::shiftModifier, 0)));
    EXPECT_EQ (editor.getText(), "");
    // A shortcut the editor doesn't know is not used up, so a parent can still have it.
    EXPECT_FALSE (editor.keyPressed (KeyPress ('q', ModifierKeys::commandModifier, 0)));
    EXPECT_TRUE (editor.keyPressed (KeyPress (KeyPress::returnKey, ModifierKeys::shiftModifier, 0)));
    EXPECT_TRUE (test::pumpUntil ([&] { return returns == 1; }));
}

TEST_F (TextEditorTest, selectsButChangesNothingWhenReadOnly)
{
    Editor editor;
    editor.setText ("abc", false);
    editor.setCaretPosition (0);
    editor.setReadOnly (true);

    // Shift+Right must come first: it selects the a, and from then on the other keys would delete
    // or replace it if the editor could be changed.
    for (auto& key : { KeyPress (KeyPress::rightKey, ModifierKeys::shiftModifier, 0), KeyPress (KeyPress::backspaceKey),
                       KeyPress (KeyPress::deleteKey),
                       KeyPress ('v', ModifierKeys::commandModifier, 0), KeyPress ('x', ModifierKeys::commandModifier, 0),
                       KeyPress ('x', {}, 'x') })
        editor.keyPressed (key);

    EXPECT_EQ (editor.getText(), "abc");
    EXPECT_EQ (editor.getHighlightedText(), "a");
}

TEST_F (TextEditorTest, offersWhatWouldDoSomething)
{
    juce::SystemClipboard::copyTextToClipboard ("clip");
    Editor editor, secret ("s", '*');
    EXPECT_EQ (menuOf (editor), "paste");
    editor.setText ("abc", false);
    // Without a selection, cut and delete are offered but copy isn't. Once all is selected, copy
    // joins them and select all goes, as it would change nothing.
    EXPECT_EQ (menuOf (editor), "cut, paste, delete, select all");
    editor.selectAll();
    EXPECT_EQ (menuOf (editor), "cut, copy, paste, delete");
    secret.setText ("abc", false);
    secret.selectAll();
    // An editor with a password character never offers to cut or copy, which would put the hidden
    // text into the clipboard.
    EXPECT_EQ (menuOf (secret), "paste, delete");
}

TEST (LongText, EndsWithANoteWhenThereIsMore)
{
    // 20000 times 11 characters make 220,000, which are shown unchanged. Twice as many get the
    // note, so the limit lies somewhere between.
    const auto honest = juce::String::repeatedString ("some words ", 20000);
    EXPECT_EQ (asMuchAsCanBeShown (honest), honest);
    EXPECT_TRUE (asMuchAsCanBeShown (honest + honest).endsWith ("too long to be shown here.]"));
}

// Whatever a web page has put into the clipboard.
TEST (LongText, IsCutWhereALineIsTyped)
{
    KvMyLabel label ({}, {});
    label.setEditable (true);
    label.setSize (200, 20);
    label.addToDesktop (0);
    label.setVisible (true);
    label.showEditor();
    label.getCurrentTextEditor()->insertTextAtCaret (juce::String::repeatedString ("7 ", 1 << 18));
    // False means that the typed text is kept. Of the 524,288 characters inserted, 4096 reach the
    // label.
    label.hideEditor (false);
    EXPECT_EQ (label.getText().length(), 4096);
}

TEST (NameFilter, TakesTheBeginningOfALongTextAtOnce)
{
    juce::TextEditor editor;
    editor.setInputFilter (NameFilter::forPreset (1 << 19), true);
    const auto start = std::clock();
    // The brackets are dropped and the b between them stays, hence the beginning "ba b a". More
    // than a million characters go in and the first 524,288 that pass remain.
    editor.insertTextAtCaret ("<b>" + juce::String::repeatedString ("a b ", 1 << 18));
    EXPECT_EQ (editor.getTotalNumChars(), 1 << 19);
    EXPECT_TRUE (editor.getText().startsWith ("ba b a"));
    // The clock counts processor time, so waiting for other programs doesn't make this fail.
    EXPECT_LT ((std::clock() - start) / CLOCKS_PER_SEC, 10);
}
