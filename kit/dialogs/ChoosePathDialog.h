// Asks for one path: the application that opens something, or a folder. The window ends with 1 when the user has agreed.
#pragma once

#include <widgetry/dialogs/DialogContent.h>

class KvChooseEditorContent : public DialogContent
{
public:
    enum Asks { forFile, forFolder };

    KvChooseEditorContent (const juce::String& title, const juce::String& path, Asks, const juce::String& prompt,
                           const juce::String& okCaption = "OK");

    juce::String getApplicationPath() const    { return path.getText(); }

    bool showIcon = true, isPromptBelow = false;   // before the window is sized

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void accept();
    void browse();
    bool isFileProper();
    bool isFolderProper();
    bool isProper (bool isValid);                  // what is entered; if not, the user is told, and gets back what was
    int getLeft() const    { return showIcon ? 108 : 30; }
    juce::Rectangle<int> getPromptArea() const;    // as high as its lines need

    const Asks asks;
    const juce::String prompt;
    juce::String lastValidPath;
    juce::TextEditor path { "Editor Path" };
    KvImageButton browseButton { "Browse..." };
};
