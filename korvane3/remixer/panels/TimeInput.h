// A time in minutes, seconds and thirtieths of a second, whatever the rate of the frames that it counts.
#pragma once

#include <widgetry/text/KvMyLabel.h>

class TimeFields : public juce::Component, public juce::SettableTooltipClient
{
public:
    static constexpr int width = 88;

    explicit TimeFields (const juce::String& name);

    // Without a rate the fields stay as they are, and have no frames.
    void showFrames (int frames, double fps);
    int getFrames (double fps) const;
    static juce::String textOf (int frames, double fps);
    void setHint (const juce::String&);         // in the tool tips, below what each field counts

    std::function<void()> onEdit;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void showTicks (int);
    int getTicks() const;
    void edited();
    juce::String meaningOf (const KvMyLabel&) const;

    KvMyLabel minutes, seconds, ticks;
};
