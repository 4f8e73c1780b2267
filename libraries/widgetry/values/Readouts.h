// Numbers that are only there to be read: a time in the skin's digits, and how much of a download has arrived.
#pragma once

#include <toolkit/toolkit.h>

// Minutes, seconds and hundredths.
class RUiTimeDisplayComp : public juce::Component
{
public:
    void SetCurrentTime (double milliseconds);
    void SetCurrentSample (double sample)    { SetCurrentTime (sample * 1000 / 44100); }
    const juce::String& getText() const      { return text; }

    void paint (juce::Graphics&) override;

private:
    juce::String text { "00:00:00" };
};

namespace RUiProgressBar
{
    juce::String describe (double doneBytes, double totalBytes);
    void paint (juce::Graphics&, juce::Rectangle<int> area, double doneBytes, double totalBytes, bool showsText = true);
}
