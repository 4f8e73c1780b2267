// A ring that turns over the part of the browser that is busy, and keeps clicks from it. What takes no time to speak of doesn't show it.
// Message thread.
#pragma once

#include <toolkit/toolkit.h>

class WaitComponent : public juce::Component, juce::Timer
{
public:
    WaitComponent();

    void ShowDialog (juce::Component& parent, juce::Rectangle<int> place);
    void hide();

    void paint (juce::Graphics&) override;

private:
    void timerCallback() override;

    float angle = 0;    // in turns
};
