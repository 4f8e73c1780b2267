// Lets the user take a colour from anywhere on the screen. A strip below the component shows the first colour beside the one
// under the pointer; the next click takes that.
#pragma once

#include <widgetry/dialogs/FakeWindow.h>

class EyeDropperDialog : public FakeWindow, juce::Timer
{
public:
    EyeDropperDialog (juce::Colour startColour, const juce::Component& below);

    std::optional<juce::Colour> pick();                    // none when the screen can't be read

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override    { wasPressed = true; }    // anywhere in the program; it may be shorter than a tick
    void mouseDrag (const juce::MouseEvent&) override {}
    void inputAttemptWhenModal() override {}
    void userTriedToCloseWindow() override {}

private:
    void timerCallback() override;

    const juce::Colour startColour;
    std::optional<juce::Colour> sample;
    bool wasPressed = false;
};
