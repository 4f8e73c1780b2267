// What the players of previews share: they find an item's preview and play it, with controls, keys and the time. A player derives, and
// lays out what it shows.
#pragma once

#include <korvane3/frame/KvPlayer.h>
#include <korvane3/preview/PlayedMedia.h>
#include <korvane3/preview/PlayerLookAndFeel.h>
#include <korvane3/preview/PlayerSliders.h>
#include <widgetry/buttons/KvImageToggleButton.h>

class KvProductData;

class PreviewPlayer : public KvPlayer, juce::Timer, juce::AsyncUpdater
{
public:
    PreviewPlayer();
    ~PreviewPlayer() override;

    bool playItem (KvBatchItemDS*) override;                       // loads it; startPlaying() starts it
    bool setItem (KvBatchItemDS* item) override                    { return playItem (item); }

    bool isMoviePlaying() override                                 { return plays(); }
    bool isMovieStopped() override                                 { return state == State::stopped; }
    bool isMoviePaused() override                                  { return state == State::paused; }

    void startPlaying() override;
    void pausePlaying() override;
    void stopPlaying() override;                                   // where it is, so that it can go on there
    void unloadMovie() override;

    void volumeEnableControl (bool) override;
    void globalMenuEvents (int playerCommand, const Invocation&) override;
    void lookAndFeelChanged() override;

protected:
    bool isLoaded() const                                          { return media != nullptr; }
    PlayedMedia* getMedia() const                                  { return media; }
    void rewind();                                                 // there it rests
    void moveTo (double seconds);
    void takeDuration();                                           // the media's; it may have changed
    void invite();                                                 // asks for an item, if there are any to choose from
    virtual PreviewSource find (KvBatchItemDS& item)               { return findPreview (item); }
    virtual juce::String getNameOf (const KvProductData&) const;   // as it is shown: the id

    PreviewMovie movie;
    juce::Label notice;                                            // why there is nothing to see

    PlayerLookAndFeel look;
    PlayerSlider positionSlider { "RemixerMovie" };
    VolumeSlider volumeSlider;
    KvImageToggleButton playButton { "Play" }, muteButton { "VolButton" }, autoPlayButton { "AutoPlay" };
    juce::Label nameLabel, fileNameLabel, speedLabel, stateLabel, playingTimeLabel, totalLabel, totalTimeLabel;    // of what is loaded

private:
    enum class State { stopped, paused, playing };

    bool plays() const                                             { return state == State::playing; }
    void setState (State);
    bool load (KvBatchItemDS&);
    void showNotice (const juce::String&);
    void showLabels();
    void showPosition();
    double getPosition() const                                     { return isLoaded() && ! isResting ? media->getPosition() : 0; }
    void applyVolume();
    void timerCallback() override;
    void handleAsyncUpdate() override;

    juce::Label* const labels[7] { &nameLabel, &fileNameLabel, &speedLabel, &stateLabel, &playingTimeLabel, &totalLabel, &totalTimeLabel };
    PlayedMedia* media = nullptr;                                  // what is loaded: the movie or the song
    std::unique_ptr<PlayedMedia> song;
    State state = State::stopped;
    double duration = 0;
    bool isResting = false;                                        // at the beginning, of which another frame may be seen
    PreviewSource preview;
};
