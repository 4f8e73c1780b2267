// The player of the browser's pages: the picture with its controls below, or a line's own player in their place.
#pragma once

#include <korvane3/preview/PreviewPlayer.h>

class KvVideoPlayerProxy : public PreviewPlayer
{
public:
    KvVideoPlayerProxy();

    bool playItem (KvBatchItemDS*) override;
    bool isMoviePlaying() override;
    bool isMovieStopped() override;
    bool isMoviePaused() override;
    void startPlaying() override;
    void pausePlaying() override;
    void stopPlaying() override;
    void unloadMovie() override;
    void LoadTzPlayerForCommunityBrowser (const juce::File& picture) override;
    void globalMenuEvents (int playerCommand, const Invocation&) override;
    bool ItemDoubleClicked() override              { return inUse() == nullptr || inUse()->ItemDoubleClicked(); }

    KvPlayer* GetTzDPlayer();                      // made on the first call; null as long as nobody brings one

    // Where a page wants its controls, in pixels from the usual places.
    struct Places { int controlsHigher = 0, labelsLower = 0, rightMargin = 0; } places;

    void resized() override;

private:
    KvPlayer* inUse() const                        { return itemPlayer != nullptr && itemPlayer->isVisible() ? itemPlayer.get() : nullptr; }
    KvPlayer* useItemPlayer (bool);                // null: it isn't wanted, or there is none
    void placePicture (juce::Rectangle<int> area);
    void placeLabels (bool shown, bool withTimes);
    void placeControls (bool shown);

    std::unique_ptr<KvPlayer> itemPlayer;
};
