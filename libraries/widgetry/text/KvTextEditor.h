// The text entry of labels, value fields and combo boxes. Beyond the toolkit's editor it reports the arrow keys that a single
// line has no use for, lets the user select in a text that can't be changed, and offers in its menu only what would do something.
#pragma once

#include <toolkit/toolkit.h>

class KvTextEditor : public juce::TextEditor
{
public:
    explicit KvTextEditor (const juce::String& name = {}, juce::juce_wchar passwordCharacter = 0);

    // Of a single line: a value goes up or down, a list to the next entry.
    std::function<void()> UpArrowPressedOnEditor, DownArrowPressedOnEditor;

    bool keyPressed (const juce::KeyPress&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;

protected:
    void addPopupMenuItems (juce::PopupMenu&, const juce::MouseEvent*) override;

private:
    bool moveCaretToEndOfWord (bool selecting);
};
