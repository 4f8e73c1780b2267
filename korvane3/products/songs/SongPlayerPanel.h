// The player of songs. In its normal form it has the controls that all sounds have; in the layered form it shows the song's tracks or,
// while these are only on the web, asks where they should come from.
#pragma once

#include <korvane3/preview/SoundListPlayer.h>
#include <korvane3/products/songs/SongToolbar.h>
#include <korvane3/products/songs/SongTracks.h>
#include <korvane3/products/songs/TrackDownloadBox.h>
#include <korvane3/products/songs/TrackDownloads.h>

class LhmComponent : public KvPlayerComponent, juce::ChangeListener, LayeredPreviews::Watcher
{
public:
    enum class Card { browser, settings, downloads };    // the last one has only songs with all their tracks

    explicit LhmComponent (Card = Card::browser);
    ~LhmComponent() override;

    bool playItem (KvBatchItemDS*) override;
    void unloadMovie() override;
    std::function<void()> keepPlace() override;      // among its tracks, if they are shown

    bool hasSong() const                             { return shown != nullptr; }
    bool showsTracks() const                         { return layers != nullptr; }
    int getNeededHeight() const override;
    void refreshTracks();                            // the choice was changed elsewhere

    std::function<void()> onChoice;                  // of tracks, takes or the click track; by the user, here

    void resized() override;
    void paintOverChildren (juce::Graphics&) override;

private:
    LFLACPlayer* getSong() const                     { return dynamic_cast<LFLACPlayer*> (getMedia()); }
    KvLayerhumProductData& getRecord() const;
    PreviewSource find (KvBatchItemDS&) override;
    bool canOnlyBeLayered (const KvLayerhumProductData&) const;
    bool isOnWeb (const KvLayerhumProductData&) const;
    void showTracks();
    void checkWebList();
    void placeControls();
    void placeLayeredForm();

    void LayeredViewButtonClicked();
    void ClicktrackButtonClicked();
    void AutoExpandButtonClicked();
    void addToBatchList();

    //---- Getting the tracks of a song from the web or its disc

    void offerTracks (bool mayUseRememberedChoice);
    void GetLayerPreview (LayerDownloadController::Option);
    void tellThatWebFailed();
    void downloadEnded (const juce::File&) override;
    void changeListenerCallback (juce::ChangeBroadcaster*) override;

    const Card card;
    KvBatchItemDS* shown = nullptr;                  // a song, loaded or not. Its list unloads the player before it goes
    std::unique_ptr<KvBatchItemDS> survivor;         // a copy that is shown after an install has made the list anew
    bool wantsTracks = false;                        // the user's choice, for songs that have both forms
    juce::String volume;                             // of the last song
    bool isLayered = false, isOnlyLayered = false;   // of what is shown
    bool lacksLength = false;                        // the web hasn't the song that was chosen

    juce::SharedResourcePointer<LayeredPreviews> web;
    SongToolbar toolbar;
    std::unique_ptr<LhmLayerViewComp> layers;
    LayerDownloadController choiceBox;
    juce::Label totalTime { "TotalTime" };
    KvImageButton addToBatch { "Add To Batch List" };
};
