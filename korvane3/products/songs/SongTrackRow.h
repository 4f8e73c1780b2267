// One track of a song: a switch, its name or a choice of its takes, and its waveform.
#pragma once

#include <korvane3/products/songs/TrackWaveform.h>
#include <widgetry/buttons/KvImageButton.h>

struct TrackInfo;

class LhmTrackComponent : public juce::Component
{
public:
    static constexpr int height = 43, gap = 2;

    // `firstTake` is the number of the first one in the song.
    LhmTrackComponent (const TrackInfo&, int firstTake, int nameColumnWidth);
    static int getNameWidth (const TrackInfo&);               // with all that stands beside the name

    void show (bool isOn, int take);
    void mark (bool highlighted, bool linked);                // linked: its takes change with those of the highlighted row
    std::function<void()> onClick;
    std::function<void (bool isOn)> onSwitch;
    std::function<void (int take)> onTakeChosen;

    DrawTrack waveform;

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override         { onClick(); }

private:
    const juce::String name;
    const int nameWidth;
    bool isHighlighted = false, isLinked = false;
    KvImageButton onOffButton { "ON" };
    juce::ComboBox alternatives { "Optional track Combo" };
};
