#include <widgetry/text/KvTextEditor.h>

using juce::KeyPress;
namespace Command = juce::StandardApplicationCommandIDs;

KvTextEditor::KvTextEditor (const juce::String& name, juce::juce_wchar passwordCharacter) : TextEditor (name, passwordCharacter) {}

bool KvTextEditor::keyPressed (const KeyPress& key)
{
    const bool isUp = key.isKeyCode (KeyPress::upKey), isDown = key.isKeyCode (KeyPress::downKey);

    if (! isMultiLine() && (isUp || isDown))
    {
        if (const auto& told = isUp ? UpArrowPressedOnEditor : DownArrowPressedOnEditor; told != nullptr)
            told();

        return true;
    }

    // The toolkit's editor ignores nearly every key then. What would change the text is refused further on.
    const bool deletes = key.isKeyCode (KeyPress::backspaceKey) || key.isKeyCode (KeyPress::deleteKey);

    if (isReadOnly() && ! deletes && juce::TextEditorKeyMapper<TextEditor>::invokeKeyFunction (*this, key))
        return true;

    return TextEditor::keyPressed (key);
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
                item.isEnabled = item.isEnabled && entry.doesSomething;
            }
        }

        menu.addItem (std::move (item));
    }
}
