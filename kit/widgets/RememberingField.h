// A text field that remembers what was typed last. One named "search" starts a keyword search when Return is pressed.
#pragma once

#include <widgetry/text/KvMyLabel.h>

class KvLabel : public KvMyLabel
{
public:
    using KvMyLabel::KvMyLabel;

    void setEditorText (const juce::String& text)    { editorText = text; }
    const juce::String& getEditorText() const        { return editorText; }

protected:
    void textEditorTextChanged (juce::TextEditor& editor) override    { editorText = editor.getText(); }
    void textEditorReturnKeyPressed (juce::TextEditor&) override;

private:
    juce::String editorText;
};
