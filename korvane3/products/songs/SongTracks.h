// The tracks of a song that plays, one below the other, under a timeline. What the user switches here is heard at once, and kept in
// the song's choice.
#pragma once

#include <korvane3/frame/KvPlayer.h>
#include <korvane3/products/songs/SongChoice.h>
#include <korvane3/products/songs/SongPlayer.h>
#include <korvane3/products/songs/SongTimeline.h>
#include <korvane3/products/songs/SongTrackRow.h>

class LhmLayerViewComp : public juce::Component, juce::Timer
{
public:
    LhmLayerViewComp (KvPlayer& owner, LFLACPlayer&, KvBatchItemDS& song);    // all outlive it

    SongChoice choice;

    void refreshTracks();                                      // the choice was changed elsewhere, or the click track switched
    void SetHighlightedStackID (int row);
    int getNeededHeight() const;

    std::function<void()> onChoice;                            // by the user, here
    std::function<void (double seconds)> onMove;

    void resized() override;

private:
    struct PositionBar : juce::Component
    {
        void paint (juce::Graphics&) override;
    };

    void timerCallback() override;

    KvPlayer& owner;
    LFLACPlayer& player;
    std::vector<std::unique_ptr<LhmTrackComponent>> rows;
    PlayerControlComp controls;
    TimeLineBarComp timeline;
    juce::Component stack;
    juce::Viewport view;
    PositionBar positionBar;
};
