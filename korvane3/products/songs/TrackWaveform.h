// The waveform of a track, behind which the song plays: a click moves there.
#pragma once

#include <toolkit/toolkit.h>

// How far the sound swings at a moment to either side of the middle, in pixels.
struct SoundSwing
{
    float up = 0, down = 0;
    bool operator== (const SoundSwing&) const = default;
};

class DrawTrack : public juce::Component
{
public:
    DrawTrack()    { setMouseCursor (juce::MouseCursor::PointingHandCursor); }

    void setDataSamples (std::span<const float> heights, bool isBlank);    // in pixels, from begin to end of the song
    void setDataSamples (std::span<const SoundSwing>, bool isBlank);       // of old songs: columns show their mean, not the loudest
    std::function<void (double fractionOfSong)> onClick;

    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent& event) override                { mouseDown (event); }
    void paint (juce::Graphics&) override;

private:
    std::vector<SoundSwing> samples;
    bool blank = false, showsMean = false;
};
