/*
 * Adapts the toolkit's text editor in its handling of keys, double clicks and the context menu. A
 * key is first stripped of modifiers that don't matter, then offered to the special cases in turn,
 * and what none of them takes goes on to TextEditor. In a field of one line the up and down keys
 * go to callbacks that the owner may set.
 */
#include <widgetry/text/KvTextEditor.h>

using juce::KeyPress;
namespace Command = juce::StandardApplicationCommandIDs;

KvTextEditor::KvTextEditor (const juce::String& name, juce::juce_wchar passwordCharacter) : TextEditor (name, passwordCharacter) {}

// Of Return, and of a command's letter, no other modifiers count.
static KeyPress withoutSurplus (const KeyPress& key)
{
    // Ctrl+Shift+C thus becomes Ctrl+C, and Shift+Return a plain Return, while Return together
    // with the command key stays as it is.
    const bool isCommand = key.getModifiers().isCommandDown();
    const auto letter = juce::CharacterFunctions::toLowerCase ((juce::juce_wchar) key.getKeyCode());

    if (isCommand && juce::String ("cxvzya").containsChar (letter))
        return { (int) letter, juce::ModifierKeys::commandModifier, 0 };

    return ! isCommand && key.isKeyCode (KeyPress::returnKey) ? KeyPress (KeyPress::returnKey) : key;
}

bool KvTextEditor::keyPressed (const KeyPress& pressed)
{
    const auto key = withoutSurplus (pressed);
    const bool isUp = key.isKeyCode (KeyPress::upKey), isDown = key.isKeyCode (KeyPress::downKey);

    if (! isMultiLine() && (isUp || isDown))
    {
        if (const auto& told = isUp ? UpArrowPressedOnEditor : DownArrowPressedOnEditor; told != nullptr)
            told();

        // The key counts as used even without a callback, so it neither moves the caret nor
        // reaches a parent.
        return true;
    }

    // Exactly one of Ctrl and Alt must be down; with both, the key goes on to the toolkit.
    if (key.isKeyCode (KeyPress::rightKey) && key.getModifiers().isCtrlDown() != key.getModifiers().isAltDown())
        return moveCaretToEndOfWord (key.getModifiers().isShiftDown());

    // The toolkit's editor ignores nearly every key then. What would change the text is refused further on.
    const bool deletes = key.isKeyCode (KeyPress::backspaceKey) || key.isKeyCode (KeyPress::deleteKey);

    if (isReadOnly() && key == KeyPress (KeyPress::returnKey))
        return true;

    if (isReadOnly() && ! deletes && juce::TextEditorKeyMapper<TextEditor>::invokeKeyFunction (*this, key))
        return true;

    return TextEditor::keyPressed (key);
}

// The toolkit goes on to the next word.
bool KvTextEditor::moveCaretToEndOfWord (bool selecting)
{
    // In "one  two" the caret goes from 0 to 5, and the two blanks passed take it back to 3. If
    // only blanks were passed it stays, as going back would return it to the start.
    const int start = getCaretPosition();
    moveCaretRight (true, selecting);
    const auto passed = getTextInRange ({ start, getCaretPosition() }), words = passed.trimEnd();

    for (int blanks = words.isEmpty() ? 0 : passed.length() - words.length(); --blanks >= 0;)
        moveCaretLeft (false, selecting);

    return true;
}

// It selects a word. To the toolkit, "0.5" is two of them.
void KvTextEditor::mouseDoubleClick (const juce::MouseEvent& e)
{
    TextEditor::mouseDoubleClick (e);

    // This follows the toolkit's own selection of a word and replaces it. Only the characters are
    // checked, not whether they form a number.
    if (getText().containsOnly ("0123456789.,+-"))
        selectAll();
}

void KvTextEditor::addPopupMenuItems (juce::PopupMenu& menu, const juce::MouseEvent* event)
{
    const bool hasText = ! isEmpty();
    const struct { int command; const char* text; bool doesSomething; } entries[] =
    {
        { Command::cut,       "cut",        hasText },
        { Command::copy,      "copy",       true },
        { Command::paste,     "paste",      juce::SystemClipboard::getTextFromClipboard().isNotEmpty() },
        { Command::del,       "delete",     hasText },
        { Command::selectAll, "select all", getHighlightedRegion().getLength() < getTotalNumChars() },
        { Command::undo,      "undo",       true },
        { Command::redo,      "redo",       true }
    };

    // The toolkit fills a menu of its own, so items already in the caller's menu stay untouched.
    juce::PopupMenu usual;
    TextEditor::addPopupMenuItems (usual, event);

    for (juce::PopupMenu::MenuItemIterator i (usual); i.next();)
    {
        auto item = i.getItem();

        for (auto& entry : entries)
        {
            if (entry.command == item.itemID)
            {
                item.text = TRANS (entry.text);
                // An entry can only be disabled further here: what the toolkit has ruled out, such
                // as undo with nothing to undo, stays so.
                item.isEnabled = item.isEnabled && entry.doesSomething;
            }
        }

        menu.addItem (std::move (item));
    }
}
