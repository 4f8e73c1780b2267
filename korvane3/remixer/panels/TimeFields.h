// A time in minutes, seconds and thirtieths of a second, whatever the rate of the frames that it counts.
#pragma once

#include <widgetry/text/KvMyLabel.h>

class TimeFields : public juce::Component
{
public:
    static constexpr int width = 88;

    explicit TimeFields (const juce::String& name);

    // Without a rate the fields stay as they are, and have no frames.
    void showFrames (int frames, double fps);
    int getFrames (double fps) const;

    std::function<void()> onEdit;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void showTicks (int);
    int getTicks() const;
    void edited();

    KvMyLabel minutes, seconds, ticks;
};
