// Shows where a folder of the installation lies, and asks for another place. Its owner does the moving.
#pragma once

#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/text/KvMyLabel.h>

class MoveToNewLocComponent : public juce::Component
{
public:
    MoveToNewLocComponent (const juce::String& title, const juce::String& toolTip, const juce::String& location);

    std::function<void (const juce::File& newParent)> onChoice;

    void UpdateLabelText (const juce::String& location)    { label.setText (location, juce::dontSendNotification); }
    int GetCompHeight() const                              { return shown.getToggleState() ? 70 : 30; }

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    juce::String askForPlace() const;
    void choose();

    KvImageToggleButton shown { "Show/Hide" };
    KvToolTipBtn information { "Information" };
    KvMyLabel label { "Location", {} };    // a long path is shortened
    KvImageButton chooseButton { "Choose New Location..." };
};
