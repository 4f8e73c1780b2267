// The player of songs: the controls that all sounds have and, below them, the tracks of a song that has them, each with its switch.
#pragma once

#include <korvane3/preview/KvPlayerComponent.h>
#include <korvane3/products/songs/LFLACPlayer.h>
#include <korvane3/products/songs/LhmTrackComponent.h>
#include <korvane3/products/songs/SongChoice.h>

class LhmComponent : public KvPlayerComponent
{
public:
    LhmComponent();
    ~LhmComponent() override;

    bool playItem (KvBatchItemDS*) override;
    void unloadMovie() override;

    int getNeededHeight() const override;
    void refreshTracks();                            // the choice was changed elsewhere

    std::function<void()> onChoice;                  // by the user, here

    void resized() override;

private:
    // Where the song is, over all rows.
    struct PositionBar : juce::Component, juce::Timer
    {
        explicit PositionBar (LhmComponent&);
        void timerCallback() override;
        void paint (juce::Graphics&) override;
        LhmComponent& owner;
    };

    LFLACPlayer* getSong() const                     { return dynamic_cast<LFLACPlayer*> (getMedia()); }
    bool showsTracks() const                         { return ! rows.empty() && layeredView.getToggleState(); }
    void makeRows (KvBatchItemDS&);
    void placeControls();
    void clickTrackSwitched();

    std::optional<SongChoice> choice;                // of the song that is loaded
    std::vector<std::unique_ptr<LhmTrackComponent>> rows;
    int nameWidth = 0;
    juce::Component stack;
    juce::Viewport view;
    KvImageToggleButton layeredView { "LayeredView" }, clickTrack { "ClickTrack" };
    PositionBar positionBar { *this };
};
