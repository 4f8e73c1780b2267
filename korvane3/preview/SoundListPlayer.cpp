/*
 * Adds to the shared player a layout in rows and a delayed start of its own. playItem() sets the
 * timer rest when autoPlay is on; starting, stopping and unloading each end that wait. Stopping
 * also rewinds here, which the base leaves to its callers.
 */
#include <korvane3/preview/SoundListPlayer.h>
#include <korvane3/data/records/KvProductData.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <widgetry/ToolTips.h>

// Who runs through a list hears only where he stays.
bool KvPlayerComponent::playItem (KvBatchItemDS* item)
{
    constexpr int restMs = 600;
    const bool isLoaded = PreviewPlayer::playItem (item);

    // The base has already called unloadMovie(), which ended the last item's wait: with a new item
    // every 200 ms, only the last one gets its full 600.
    if (isLoaded && KvUserPreferences::getInstance()->general().autoPlay)
        rest.startTimer (restMs);

    return isLoaded;
}

void KvPlayerComponent::startPlaying()
{
    rest.stopTimer();
    PreviewPlayer::startPlaying();
}

void KvPlayerComponent::unloadMovie()
{
    rest.stopTimer();
    PreviewPlayer::unloadMovie();
}

void KvPlayerComponent::stopPlaying()
{
    rest.stopTimer();
    PreviewPlayer::stopPlaying();
    rewind();
}

std::function<void()> KvPlayerComponent::keepPlace()
{
    // Place and state are taken now and restored when the result is called, say after a reload;
    // the player may be gone by then.
    return [player = SafePointer (this), position = isLoaded() ? getMedia()->getPosition() : 0.0, wasPlaying = isMoviePlaying()]
    {
        if (player == nullptr || ! player->isLoaded())
            return;

        // Before startPlaying(), as moveTo() ends the rest and so keeps the start from jumping to
        // 0.
        player->moveTo (position);

        if (wasPlaying)
            player->startPlaying();
    };
}

void KvPlayerComponent::IsAutoPlayBtnEnabele (bool enabled)
{
    autoPlayButton.setEnabled (enabled);
    ToolTips::explainDisabled (autoPlayButton, "Only items in the browser start by themselves");
}

juce::String KvPlayerComponent::getNameOf (const KvProductData& data) const
{
    return data.isDownloadedContent || data.getItemName().isEmpty() ? data.getItemID() : data.getItemName();
}

void KvPlayerComponent::resized()
{
    const int w = getWidth();
    totalTimeLabel.setBounds (w - 70, 11, 64, 17);
    totalLabel.setBounds (w - 108, 11, 40, 17);
    playingTimeLabel.setBounds (w - 180, 11, 64, 17);
    stateLabel.setBounds (w - 232, 11, 56, 17);
    nameLabel.setBounds (11, 11, 48, 17);
    fileNameLabel.setBounds (59, 11, juce::jmax (0, w - 300), 17);
    notice.setBounds (fileNameLabel.getBounds());

    playButton.setBounds (11, 33, 36, 36);
    positionSlider.setBounds (47, 42, juce::jmax (0, w - 55), 17);
    muteButton.setBounds (17, 70, 12, 11);
    volumeSlider.setBounds (32, 68, 70, 17);
    autoPlayButton.setBounds (w - 92, 70, 89, 11);
    // Read again at each layout, which every load brings about, without notification.
    autoPlayButton.setToggleState (KvUserPreferences::getInstance()->general().autoPlay, juce::dontSendNotification);
}
