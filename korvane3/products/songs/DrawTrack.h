// The waveform of a track, behind which the song plays: a click moves there.
#pragma once

#include <toolkit/toolkit.h>

class DrawTrack : public juce::Component
{
public:
    DrawTrack()    { setMouseCursor (juce::MouseCursor::PointingHandCursor); }

    void setDataSamples (std::span<const float> heights, bool isBlank);    // in pixels, from begin to end of the song
    std::function<void (double fractionOfSong)> onClick;

    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent& event) override                { mouseDown (event); }
    void paint (juce::Graphics&) override;

private:
    std::vector<float> samples;
    bool blank = false;
};
