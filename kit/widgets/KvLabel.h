// A text field in the skin's label colours. What is typed is kept when the user clicks elsewhere, and that click acts at
// once. A label named "search" starts a keyword search when Return is pressed.
#pragma once

#include <toolkit/toolkit.h>

class KvLabel : public juce::Label
{
public:
    KvLabel (const juce::String& name, const juce::String& text);
    ~KvLabel() override;

    void setEditorText (const juce::String& text)    { editorText = text; }
    const juce::String& getEditorText() const        { return editorText; }     // what was typed last

    juce::String getTooltip() override               { return getText(); }
    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;

protected:
    juce::TextEditor* createEditorComponent() override;
    void editorShown (juce::TextEditor*) override;
    void editorAboutToBeHidden (juce::TextEditor*) override;
    void textEditorTextChanged (juce::TextEditor&) override;
    void textEditorReturnKeyPressed (juce::TextEditor&) override;
    void textEditorFocusLost (juce::TextEditor&) override;

private:
    void letOthersBeClicked();

    juce::String editorText;
};
