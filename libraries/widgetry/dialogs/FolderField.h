// A folder that the user types or chooses. What he types must exist: otherwise he is told, and has the last one back.
#pragma once

#include <widgetry/buttons/KvImageButton.h>

class FolderField : public juce::Component
{
public:
    FolderField (const juce::String& titleOfChooser, const juce::File& folder);

    juce::File getFolder() const    { return folder; }
    void setFolder (const juce::File&);

    // Takes over what was typed. False: there is no such folder.
    bool accept();

    // A folder that may be missing, because whoever uses it creates it.
    juce::File alwaysAccepted;

    // Tells of a wrong folder also when the user goes elsewhere or presses Escape. Otherwise there is time until he goes on.
    bool isStrict = false;

    juce::String title;                // of the chooser

    void setButton (const juce::String& caption, int width, int distance);

    std::function<void()> onChange;    // by the user

    void resized() override;
    void enablementChanged() override;

private:
    juce::File getTyped() const;       // without a path: there is no such folder
    void take (const juce::File&);

    juce::File folder;
    int buttonWidth = 70, gap = 8;
    juce::TextEditor path;
    KvImageButton browse { "Browse..." };
};
