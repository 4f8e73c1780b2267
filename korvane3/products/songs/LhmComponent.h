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
    bool showsTracks() const                         { return ! rows.empty() && wantsTracks; }
    PreviewSource find (KvBatchItemDS&) override;    // with its tracks, if they are anywhere
    void layeredViewSwitched();
    void makeRows();
    void placeControls();
    void clickTrackSwitched();

    KvBatchItemDS* shown = nullptr;                  // what is loaded, if it is a song
    std::optional<SongChoice> choice;                // of its tracks, when they can be switched
    std::vector<std::unique_ptr<LhmTrackComponent>> rows;
    int nameWidth = 0;
    bool wantsTracks = true;                         // the user's choice, for songs that have them
    juce::Component stack;
    juce::Viewport view;
    KvImageToggleButton layeredView { "LayeredView" }, clickTrack { "ClickTrack" };
    PositionBar positionBar { *this };
};
