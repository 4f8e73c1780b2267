// A message box whose further parts stand where the caller puts them, in the coordinates of its body. It owns them, and grows until
// they have room above the buttons.
#pragma once

#include <widgetry/dialogs/TzDialog.h>

class TzCustomDialog : public TzDialog
{
public:
    enum ToggleType { kRadioToggle, kCheckToggle };    // of the radio buttons of a dialog only one is on

    explicit TzCustomDialog (const juce::String& title, bool showsIcon = true);

    juce::Label& addLabel (const juce::String& text, juce::Rectangle<int>, juce::Justification, float fontHeight);
    juce::TextEditor& addTextBox (juce::Rectangle<int>, juce::juce_wchar passwordCharacter = 0);
    juce::ToggleButton& addCheckButton (const juce::String& caption, juce::Rectangle<int>, ToggleType);
    KvImageButton& addKvImageButton (const juce::String& caption, juce::Rectangle<int>);    // it doesn't end the dialog

    // A picture, and a text that goes with it. Each replaces the one before.
    void SetCustomImage (const juce::Image&, juce::Rectangle<int>, juce::RectanglePlacement = juce::RectanglePlacement::centred);
    void setMessageOnUserChoice (const juce::String&, int x, int baseline, int wrapWidth, float fontHeight, float opacity);

    int getMessageBottom (int width) const;    // where parts can begin
    int run (int width, int height);

private:
    template <typename Part> Part& place (std::unique_ptr<Part>, juce::Rectangle<int>);

    juce::OwnedArray<juce::Component> parts;
    juce::ImageComponent* picture = nullptr;    // two of the parts
    juce::Component* pictureText = nullptr;
};
