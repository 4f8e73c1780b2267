// A text field in the skin's label colours, edited in its place. What is typed is kept when the user clicks elsewhere, and that
// click acts at once. Change listeners learn of what the user changed.
#pragma once

#include <widgetry/text/KvTextEditor.h>

class KvMyLabel : public juce::Label, public juce::ChangeBroadcaster
{
public:
    KvMyLabel (const juce::String& name, const juce::String& text);
    ~KvMyLabel() override;

    void setInputRestriction (int maxTextLength, const juce::String& allowedCharacters = {});    // 0 and empty: the usual
    void edit();                               // as after a click

    juce::String getTooltip() override;        // the whole text, which may be cut off
    void paint (juce::Graphics&) override;
    void mouseEnter (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;
    void focusGained (FocusChangeType) override;
    bool keyPressed (const juce::KeyPress&) override;

protected:
    juce::TextEditor* createEditorComponent() override;
    void editorShown (juce::TextEditor*) override;
    void editorAboutToBeHidden (juce::TextEditor*) override;
    void textEditorTextChanged (juce::TextEditor&) override {}
    void textEditorFocusLost (juce::TextEditor&) override    { endEdit(); }
    void textEditorReturnKeyPressed (juce::TextEditor&) override;
    void textEditorEscapeKeyPressed (juce::TextEditor&) override;
    void textWasEdited() override                            { sendChangeMessage(); }

private:
    void letOthersBeClicked();
    void endEdit();

    static constexpr int longestPath = 4096;    // nothing that has one line is longer

    int maxTextLength = longestPath;
    juce::String allowedCharacters;
};
