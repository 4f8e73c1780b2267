/*
 * Plays songs and shows a row for each track, with which the user switches tracks and takes.
 * Loading goes through playItem, which has the base class open what find has chosen and then
 * builds the rows if the player knows tracks. From then on SongChoice holds what is on, and
 * refreshTracks carries it to the player and the rows after each change. The rows, the choice and
 * the loaded player belong together: they are made after loading and dropped before unloading.
 * placeControls has to follow whatever changes the rows or the wish to see them.
 */
#include <korvane3/products/songs/LhmComponent.h>
#include <korvane3/products/songs/SongFiles.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int margin = 10, rowPitch = LhmTrackComponent::height + LhmTrackComponent::gap;

LhmComponent::LhmComponent() : KvPlayerComponent ("NormalPlayer")
{
    layeredView.setImages ({ "layeredview_off.png"_skin }, { "layeredview_on.png"_skin });
    layeredView.setTooltip ("Shows the tracks of the song");
    layeredView.onClick = [this] { layeredViewSwitched(); };
    clickTrack.setImages ({ "clicktrack_off.png"_skin }, { "clicktrack_on.png"_skin });
    clickTrack.setTooltip ("Counts in, and goes with the music");
    clickTrack.onClick = [this] { clickTrackSwitched(); };

    for (auto* button : { &layeredView, &clickTrack })
    {
        // The button flips before onClick runs, so the handlers read the new state.
        button->setClickingTogglesState (true);
        button->setWantsKeyboardFocus (false);
        button->setMouseClickGrabsKeyboardFocus (false);
        addChildComponent (button);
    }

    stack.addAndMakeVisible (positionBar);
    // The view must not delete stack, which is a member.
    view.setViewedComponent (&stack, false);
    view.setScrollBarsShown (true, false);
    addChildComponent (view);
}

//---- The song

PreviewSource LhmComponent::find (KvBatchItemDS& item)
{
    PreviewSource layered { .loops = false };

    // If the tracks aren't wanted or no layered file is found, the base class looks for the merged
    // song.
    if (wantsTracks && SongChoice::isSong (&item))
        layered.movie = findLayeredSong (dynamic_cast<const KvLayerhumProductData&> (*item.productData));

    return layered.isSomewhere() ? layered : KvPlayerComponent::find (item);
}

bool LhmComponent::playItem (KvBatchItemDS* item)
{
    const bool isLoaded = KvPlayerComponent::playItem (item);
    shown = isLoaded && SongChoice::isSong (item) ? item : nullptr;

    // A merged song sets shown but has no LFLACPlayer, so it gets the button for the tracks and no
    // rows.
    if (getSong() != nullptr && shown != nullptr)
        makeRows();

    placeControls();
    return isLoaded;
}

void LhmComponent::unloadMovie()
{
    // The callbacks of the rows use choice and the player, so the rows go first.
    rows.clear();
    choice.reset();
    KvPlayerComponent::unloadMovie();

    if (std::exchange (shown, nullptr) != nullptr)
        placeControls();
}

void LhmComponent::layeredViewSwitched()
{
    wantsTracks = layeredView.getToggleState();

    // Rows that exist are only hidden or shown; the song isn't loaded again and its tracks stay as
    // they are switched.
    if (! wantsTracks || ! rows.empty())
        return placeControls();

    // Only the merged song is installed, but its tracks may have come within reach.
    const auto& song = dynamic_cast<const KvLayerhumProductData&> (*shown->productData);

    // The button falls back to off, as there are no rows, but wantsTracks stays true and the next
    // song is looked for with its tracks.
    if (findLayeredSong (song) == juce::File())
    {
        placeControls();
        Utilities::showErrorMessageDialog (TzDialogNotification, "Please Insert " + song.productName + " " + song.getDiscIDWithProductName() + " and try again. ");
        return;
    }

    // Both have to be read before playItem, which loads the song anew, this time with its tracks.
    const auto position = getMedia()->getPosition();
    const bool wasPlaying = isMoviePlaying();
    playItem (shown);
    moveTo (position);

    if (wasPlaying)
        startPlaying();
}

void LhmComponent::makeRows()
{
    // This comes before song.tracks is read, since making the choice may first fill in the tracks
    // from the song's file.
    choice.emplace (*shown);
    const auto& song = choice->song;
    nameWidth = 0;

    for (const auto& track : song.tracks)
        nameWidth = std::max (nameWidth, LhmTrackComponent::getNameWidth (track));

    for (int i = 0; i < choice->getNumRows(); ++i)
    {
        auto& row = *rows.emplace_back (std::make_unique<LhmTrackComponent> (song.tracks[(size_t) i], song.GetTrackIndexsForTrack (i).front(), nameWidth));
        const auto changed = [this]
        {
            refreshTracks();

            if (onChoice != nullptr)
                onChoice();
        };

        // A take can move the takes of linked rows, so all rows are refreshed and not just this
        // one.
        row.onSwitch = [this, i, changed] (bool on)        { choice->setOn (i, on); changed(); };
        row.onTakeChosen = [this, i, changed] (int take)   { choice->setTake (i, take); changed(); };
        // A click at a quarter of the waveform, with a duration of 200, moves to 50.
        row.waveform.onClick = [this] (double fraction)    { moveTo (fraction * getSong()->getDuration()); };
        stack.addAndMakeVisible (row);
    }

    // Without a notification, so that clickTrackSwitched doesn't run.
    clickTrack.setToggleState (false, juce::dontSendNotification);
    // The rows were added after the bar and would cover it.
    positionBar.toFront (false);
    refreshTracks();
}

void LhmComponent::refreshTracks()
{
    auto* player = getSong();

    for (int i = 0; player != nullptr && i < (int) rows.size(); ++i)
    {
        const int chosen = choice->getTake (i);

        // Every take of the row is set, so the one heard before falls silent. With takes 4 to 6
        // and 5 chosen, only 5 is enabled, and none if the row is off.
        for (const int take : choice->song.GetTrackIndexsForTrack (i))
            player->EnableTake (take, choice->isOn (i) && take == chosen);

        rows[(size_t) i]->show (choice->isOn (i), chosen);
        rows[(size_t) i]->waveform.setDataSamples (player->getWaveform (chosen), choice->song.getTakeName (chosen) == "Blank");
    }
}

void LhmComponent::clickTrackSwitched()
{
    // The button is visible only while rows are shown, and rows exist only with an LFLACPlayer, so
    // getSong isn't null. Duration and waveforms are taken again after the switch.
    getSong()->PlayClickTrack (clickTrack.getToggleState());
    takeDuration();
    refreshTracks();
}

//---- Layout

int LhmComponent::getNeededHeight() const    { return height + (showsTracks() ? (int) rows.size() * rowPitch + 6 : 0); }

void LhmComponent::placeControls()
{
    layeredView.setVisible (shown != nullptr);
    // The button shows what is on the screen, not what the user wished for.
    layeredView.setToggleState (showsTracks(), juce::dontSendNotification);
    clickTrack.setVisible (showsTracks() && getSong()->hasClickTrack());
    view.setVisible (showsTracks());

    if (onHeightChange != nullptr)
        onHeightChange();

    // The owner may have changed the height just before, but the controls must be placed even if
    // the size stayed the same.
    resized();
}

void LhmComponent::resized()
{
    KvPlayerComponent::resized();
    layeredView.setBounds (116, 63, 130, 25);
    clickTrack.setBounds (246, 63, 130, 25);

    view.setBounds (getLocalBounds().withTrimmedTop (height).reduced (margin, 0));
    stack.setSize (view.getMaximumVisibleWidth(), std::max (1, (int) rows.size() * rowPitch));

    for (int i = 0; i < (int) rows.size(); ++i)
        rows[(size_t) i]->setBounds (0, i * rowPitch, stack.getWidth(), LhmTrackComponent::height);
}

//---- Position

LhmComponent::PositionBar::PositionBar (LhmComponent& o) : owner (o)
{
    // Clicks go through to the waveform below.
    setInterceptsMouseClicks (false, false);
    startTimerHz (25);
}

void LhmComponent::PositionBar::timerCallback()
{
    const auto* player = owner.showsTracks() ? owner.getSong() : nullptr;

    // The duration is a divisor below; without a usable one the bar stays where it is.
    if (player == nullptr || player->getDuration() <= 0)
        return;

    const auto strip = owner.rows.front()->waveform.getBounds();
    // With a strip from 200 that is 400 wide, position 30 of 120 puts the bar at 300.
    setBounds (strip.getX() + juce::roundToInt (strip.getWidth() * player->getPosition() / player->getDuration()), 0, 1, getParentHeight());
}

void LhmComponent::PositionBar::paint (juce::Graphics& g)    { g.fillAll (SkinSelector::getSkinInstance().getLhmPositionBarColour()); }
