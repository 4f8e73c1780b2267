// Numbers that are only there to be read: a time in the skin's digits, and how much of a download has arrived.
#pragma once

#include <toolkit/toolkit.h>

// Minutes, seconds and hundredths.
class RUiTimeDisplayComp : public juce::Component
{
public:
    static constexpr int width = 66, height = 30;
    static juce::String describe (double milliseconds);

    void SetCurrentTime (double milliseconds);
    void SetCurrentSample (double sample)    { SetCurrentTime (sample * 1000 / 44100); }
    const juce::String& getText() const      { return text; }

    void paint (juce::Graphics&) override;

private:
    juce::String text = describe (0);
};

namespace RUiProgressBar
{
    juce::String describe (double doneBytes, double totalBytes);
    void paint (juce::Graphics&, juce::Rectangle<int> area, double fractionDone);
}
