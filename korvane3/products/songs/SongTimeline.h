// The strips above a song's tracks: its time and the play button over their names, the timeline over their waveforms.
#pragma once

#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/values/Readouts.h>

class TimeLineBarComp : public juce::Component
{
public:
    static constexpr int overhang = 6;                      // on both sides of the waveforms, so that the head is whole at their ends

    TimeLineBarComp()                                       { setMouseCursor (juce::MouseCursor::PointingHandCursor); }

    void SetXPos (int fromStartOfSong);
    std::function<void (double fractionOfSong)> onMove;

    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent& event) override { mouseDown (event); }
    void paint (juce::Graphics&) override;

private:
    int head = 0;
};

class PlayerControlComp : public juce::Component
{
public:
    PlayerControlComp();

    void show (double seconds, bool isPlaying);

    KvImageToggleButton playPause { "Play/Pause Button" };

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    juce::Rectangle<int> getWellOfTime() const              { return getLocalBounds().reduced (2).withRight (playPause.getX() - 2); }

    RUiTimeDisplayComp time;
};
