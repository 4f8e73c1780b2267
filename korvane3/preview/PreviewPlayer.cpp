/*
 * Plays the preview of one item at a time, through the movie or a song object, both reached by the
 * pointer media. playItem() empties the player, has the preview found and loads it, then sets
 * volume, length and resting place; playing is started separately. The playing state changes only
 * in setState(), which also brings button, labels and timer into line. While the timer runs it
 * moves the slider, waits for an unknown length and notices the end or a medium that failed.
 * Problems with a preview are told later, from handleAsyncUpdate().
 */
#include <korvane3/preview/PreviewPlayer.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preview/LinePlayers.h>
#include <widgetry/skin/SkinSelector.h>

// Minutes, seconds and parts of a second.
static juce::String inParts (double seconds, int perSecond)
{
    // Whole parts are counted first, then split: 75.5 seconds at 30 per second are 2265 parts,
    // shown as 01:15:15.
    const auto parts = (int) (seconds * perSecond);
    return juce::String::formatted ("%.2d:%.2d:%.2d", parts / perSecond / 60, parts / perSecond % 60, parts % perSecond);
}

PreviewPlayer::PreviewPlayer()
{
    playButton.setImages ({ "downplay.png"_skin, "downplay_active.png"_skin }, { "downpause.png"_skin, "downpause_active.png"_skin });
    muteButton.setImages ({ "vol_icon.png"_skin }, { "vol_icon_mute.png"_skin });
    autoPlayButton.setImages ({ "autoplay_off.png"_skin }, { "autoplay_on.png"_skin });

    playButton.setClickingTogglesState (false);     // it shows whether something plays
    muteButton.setClickingTogglesState (true);
    autoPlayButton.setClickingTogglesState (true);

    playButton.onClick = [this] { plays() ? pausePlaying() : startPlaying(); };
    muteButton.onClick = [this] { applyVolume(); };
    autoPlayButton.onClick = [this] { KvUserPreferences::getInstance()->general().autoPlay = autoPlayButton.getToggleState(); };

    // The movie stands still under the mouse, and goes on from where it is let go.
    positionSlider.onDragStart = [this] { if (isLoaded()) media->stop(); };
    // onDragStart stops the medium without setState(), so plays() still tells here whether it ran
    // before the drag.
    positionSlider.onDragEnd = [this] { if (isLoaded() && plays()) media->play(); };
    // showPosition() sets the slider without notification, so its updates don't come back here as
    // a seek.
    positionSlider.onValueChange = [this] { moveTo (positionSlider.getValue()); };

    volumeSlider.onValueChange = [this] { applyVolume(); };
    volumeSlider.onDragEnd = [this] { look.setVolumeSliderSelect (false); };
    volumeSlider.onDragStart = [this]
    {
        look.setVolumeSliderSelect (true);
        // The notification is needed: it runs muteButton.onClick, which applies the volume.
        muteButton.setToggleState (false, juce::sendNotification);
    };

    positionSlider.setLookAndFeel (&look);
    volumeSlider.setLookAndFeel (&look);
    nameLabel.setText ("Name :", juce::dontSendNotification);
    totalLabel.setText ("Total:", juce::dontSendNotification);
    notice.setJustificationType (juce::Justification::centred);
    addChildComponent (notice);

    for (auto* label : labels)
        addChildComponent (label);

    // The keyboard stays with the list of items: its arrows choose the next one, and the space bar comes as a command.
    for (auto* control : std::initializer_list<juce::Component*> { &movie.picture, &positionSlider, &volumeSlider, &playButton, &muteButton,
                                                                   &autoPlayButton })
    {
        control->setWantsKeyboardFocus (false);
        control->setMouseClickGrabsKeyboardFocus (false);
        addAndMakeVisible (control);
    }

    // The state is stopped already, so no change message goes out; the call fills in button,
    // labels and time.
    setState (State::stopped);
    PreviewPlayer::lookAndFeelChanged();
}

PreviewPlayer::~PreviewPlayer()
{
    positionSlider.setLookAndFeel (nullptr);
    volumeSlider.setLookAndFeel (nullptr);
}

void PreviewPlayer::lookAndFeelChanged()
{
    const auto& skin = SkinSelector::getSkinInstance();

    const auto style = [&] (juce::Label& label, juce::Colour colour)
    {
        label.setFont (skin.getFont (13));
        label.setColour (juce::Label::textColourId, colour);
    };

    for (auto* text : { &notice, &nameLabel, &speedLabel, &stateLabel, &totalLabel })
        style (*text, skin.getPlayerTextColour());

    for (auto* value : { &fileNameLabel, &playingTimeLabel, &totalTimeLabel })
        style (*value, skin.getPlayerPlayingTimeColour());
}

// showPosition() reads the ending of this name to choose the parts of a second, so an override
// affects the time display, too.
juce::String PreviewPlayer::getNameOf (const KvProductData& data) const
{
    if (data.productType == kTzDownloads)
        return data.getPreviewFileName();

    return data.getItemID();
}

void PreviewPlayer::showLabels()
{
    for (auto* label : labels)
        label->setVisible (isLoaded());
}

//---- Loading

bool PreviewPlayer::playItem (KvBatchItemDS* item)
{
    // Comes before the checks, so that an item without details leaves an empty player. It also
    // cancels a problem of the last item that wasn't told yet.
    unloadMovie();

    if (item == nullptr || item->productData == nullptr || ! item->productData->detailsLoaded)
        return false;

    preview = find (*item);
    const auto speed = item->productData->getPreviewSpeed();
    fileNameLabel.setText (getNameOf (*item->productData), juce::dontSendNotification);
    speedLabel.setText (speed.isEmpty() ? "" : "- " + speed, juce::dontSendNotification);

    const bool isDownload = item->productData->productType == kTzDownloads;

    // A preview can be found and still have a problem, such as a movie whose sound file is
    // missing: it is loaded, and the message follows.
    if (preview.problem.isNotEmpty() && (preview.isSomewhere() || ! isDownload))    // of a download that isn't there the notice says enough
        triggerAsyncUpdate();

    if (! preview.isSomewhere())
    {
        if (preview.problem.isNotEmpty() || ! item->productData->isFolder)
            showNotice (preview.problem.isNotEmpty() ? preview.problem.trim() : "There is no preview of this item.");
    }
    else if (! load (*item))
        showNotice (unplayablePreview);

    if (isDownload)    // its movies are silent but for the sounds beside them
        volumeEnableControl (! preview.loops || preview.sound != juce::File());

    // The length must be taken before rewind(), which multiplies it: 10 seconds with placeAtRest
    // 0.5 rest at second 5.
    if (isLoaded())
    {
        applyVolume();
        takeDuration();

        if (preview.placeAtRest > 0)
            rewind();
    }

    showLabels();
    resized();
    return isLoaded();
}

// The song is owned by song, the movie is a member; media only points to one of them. Without an
// opener for songs it stays null, and playItem() shows the notice.
bool PreviewPlayer::load (KvBatchItemDS& item)
{
    if (! preview.isSong())
        media = movie.load (preview) ? &movie : nullptr;
    else if (const auto& open = LinePlayers::get().openSong)
        media = (song = open (preview.movie, item)).get();

    return isLoaded();
}

void PreviewPlayer::unloadMovie()
{
    cancelPendingUpdate();
    notice.setVisible (false);

    // Stopping comes while media is still set, since an override may move the medium. Then media
    // is cleared before the song it may point to is deleted, and setState() finds nothing loaded
    // and stops the timer.
    if (isLoaded())
        stopPlaying();

    media = nullptr;
    song.reset();
    movie.close();
    duration = 0;
    setState (State::stopped);
    positionSlider.setValue (0, juce::dontSendNotification);
    showLabels();
    resized();
}

void PreviewPlayer::showNotice (const juce::String& text)
{
    notice.setText (text, juce::dontSendNotification);
    notice.setVisible (true);
}

void PreviewPlayer::invite()
{
    const auto* items = KvDataModel::getInstance()->getPlayItemsList();
    showNotice (items != nullptr && ! items->isEmpty() ? "Choose an item to preview" : "");
}

// Not within the selection that asked for the preview, which may want to delete this player next.
void PreviewPlayer::handleAsyncUpdate()
{
    if (preview.lacksSound)
    {
        stopPlaying();
        rewind();
    }

    // The dialog is modal, and the player may be deleted meanwhile: it gets a copy, and nothing of
    // this object may be used after the call.
    tellProblem (preview);
}

//---- Playing

void PreviewPlayer::startPlaying()
{
    if (! isLoaded() || plays() || media->isStill())
        return;

    // A resting clip shows a frame from its middle but starts at 0. Clearing the flag lets a clip
    // paused at second 3 go on from there.
    if (std::exchange (isResting, false))
        media->setPosition (0);

    media->play();
    setState (State::playing);
}

void PreviewPlayer::pausePlaying()
{
    // Without this check a stopped player would turn into a paused one.
    if (! plays())
        return;

    media->stop();
    setState (State::paused);
}

void PreviewPlayer::stopPlaying()
{
    if (isLoaded())
        media->stop();

    setState (State::stopped);
}

void PreviewPlayer::rewind()
{
    // moveTo() clears isResting, so the flag is set after it; the position is then shown again, as
    // 0 instead of the place of the resting frame.
    moveTo (duration * preview.placeAtRest);
    isResting = isLoaded() && preview.placeAtRest > 0;
    showPosition();
}

void PreviewPlayer::moveTo (double seconds)
{
    isResting = false;

    if (isLoaded())
        media->setPosition (seconds);

    showPosition();
}

void PreviewPlayer::setState (State newState)
{
    const bool changed = std::exchange (state, newState) != newState;
    playButton.setToggleState (plays(), juce::dontSendNotification);
    playButton.setTooltip (plays() ? "Pause" : "Play");
    look.setPlayButtonSelect (plays());
    stateLabel.setText (plays() ? "Playing: " : state == State::paused ? "Pause: " : "Stop: ", juce::dontSendNotification);
    showPosition();

    // A loaded preview of unknown length needs the timer even when stopped, to ask for the length
    // again. With nothing loaded it must not run, since timerCallback() uses media unchecked.
    if (plays() || (isLoaded() && duration <= 0))
        startTimerHz (25);
    else
        stopTimer();

    if (changed)
        sendChangeMessage();
}

void PreviewPlayer::timerCallback()
{
    if (! media->isOpen())
    {
        // unloadMovie() hides the notice and clears media, so the text comes after it and the
        // callback ends here.
        unloadMovie();
        showNotice (unplayablePreview);
        return;
    }

    if (duration <= 0)
        takeDuration();

    if (positionSlider.isMouseButtonDown())
        return;

    // An unknown length is 0, which any position would reach at once; hence the test of duration.
    if (plays() && ! media->isLooping() && duration > 0 && media->getPosition() >= duration)
    {
        stopPlaying();
        rewind();
    }

    showPosition();
}

// A stream's length and size are known only after a while.
void PreviewPlayer::takeDuration()
{
    duration = media->getDuration();

    if (duration > 0)
    {
        positionSlider.setRange (0, duration);
        resized();

        // A rewind() before the length was known went to 0. With 8 seconds and placeAtRest 0.5 it
        // now goes to second 4.
        if (isResting)
            rewind();
    }

    // The same state again, to let the timer stop when the length is known and nothing plays.
    setState (state);
}

void PreviewPlayer::showPosition()
{
    const auto position = getPosition();

    if (! positionSlider.isMouseButtonDown() || ! isLoaded())    // an empty player has no other place
        positionSlider.setValue (position, juce::dontSendNotification);

    const bool isDownloadedMovie = fileNameLabel.getText().endsWithIgnoreCase (".mov");    // nothing else goes by its file's name
    // 2.5 seconds show as 00:02:15 for a downloaded movie and as 00:02:30 for anything else.
    playingTimeLabel.setText (inParts (position, isDownloadedMovie ? 30 : 60), juce::dontSendNotification);
    totalTimeLabel.setText (inParts (duration, isDownloadedMovie ? 30 : 60), juce::dontSendNotification);
}

void PreviewPlayer::applyVolume()
{
    if (isLoaded())
        media->setVolume (muteButton.getToggleState() ? 0.0f : (float) volumeSlider.getValue());
}

void PreviewPlayer::volumeEnableControl (bool hasSound)
{
    muteButton.setEnabled (hasSound);
    volumeSlider.setEnabled (hasSound);
}

void PreviewPlayer::globalMenuEvents (int playerCommand, const Invocation& invocation)
{
    // A command can come for the key going down and again for its release; taking both would pause
    // and start again with one press.
    const bool keyWasReleased = invocation.invocationMethod == Invocation::fromKeyPress && ! invocation.isKeyDown;

    if (! isLoaded() || keyWasReleased)
        return;

    if (playerCommand == ePlayPause)
    {
        plays() ? pausePlaying() : startPlaying();
    }
    else if (playerCommand == eShowFirstFrame || playerCommand == eShowLastFrame)
    {
        // stopPlaying() may rewind in a derived player, so the move comes after it. moveTo() also
        // ends the rest, so playing goes on from the chosen frame.
        stopPlaying();
        moveTo (playerCommand == eShowFirstFrame ? 0 : duration);
    }
}
