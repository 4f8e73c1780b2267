/*
 * Joins the song's choice, the player and the rows. A handler writes the user's wish into the
 * choice, refreshTracks carries it from there to the player and the rows, and onChoice then tells
 * the owner. After a change made elsewhere, refreshTracks alone is enough. A timer asks the player
 * for its position 30 times a second and moves the time, the head and the bar.
 */
#include <korvane3/products/songs/SongTracks.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int stripHeight = 30, rowsTop = stripHeight + 3, rowPitch = LhmTrackComponent::height + LhmTrackComponent::gap;

// It never becomes narrower again, or else the waveforms would jump to and fro from song to song.
static int& widestNames()
{
    static int width = 131;
    return width;
}

LhmLayerViewComp::LhmLayerViewComp (KvPlayer& o, LFLACPlayer& p, KvBatchItemDS& item) : choice (item), owner (o), player (p)
{
    int& nameWidth = widestNames();
    const auto& song = choice.song;
    // The head follows at once instead of at the next tick.
    const auto moveTo = [this] (double fraction) { onMove (fraction * player.getDuration()); timerCallback(); };
    const auto changed = [this] { refreshTracks(); onChoice(); };

    // Rows keep the name width that they are made with, so all names are measured first.
    for (const auto& track : song.tracks)
        nameWidth = std::max (nameWidth, LhmTrackComponent::getNameWidth (track));

    for (int i = 0; i < choice.getNumRows(); ++i)
    {
        auto& row = *rows.emplace_back (std::make_unique<LhmTrackComponent> (song.tracks[(size_t) i],
                                                                             song.GetTrackIndexsForTrack (i).front(), nameWidth));
        row.onSwitch = [this, i, changed] (bool on)        { choice.setOn (i, on); changed(); };
        row.onTakeChosen = [this, i, changed] (int take)   { choice.setTake (i, take); changed(); owner.startPlaying(); };
        row.onClick = [this, i]                            { SetHighlightedStackID (i); };
        row.waveform.onClick = moveTo;
        stack.addAndMakeVisible (row);
    }

    // Unlike a click on a waveform, one on the timeline also starts playing.
    timeline.onMove = [this, moveTo] (double fraction)     { moveTo (fraction); owner.startPlaying(); };
    controls.playPause.onClick = [this]                    { owner.isMoviePlaying() ? owner.pausePlaying() : owner.startPlaying(); };
    // The bar lies above the waveforms and would otherwise take their clicks.
    positionBar.setInterceptsMouseClicks (false, false);

    for (auto* part : std::initializer_list<juce::Component*> { &controls, &timeline, &view, &positionBar })
        addAndMakeVisible (part);

    view.setScrollBarsShown (true, false);
    view.setViewedComponent (&stack, false);
    refreshTracks();
    startTimerHz (30);
}

void LhmLayerViewComp::refreshTracks()
{
    for (int i = 0; i < (int) rows.size(); ++i)
    {
        const int chosen = choice.getTake (i);

        // At most one take of a row is enabled. With takes 4, 5 and 6 and 5 chosen, a row that is
        // on enables 5 alone, and one that is off enables none.
        for (const int take : choice.song.GetTrackIndexsForTrack (i))
            player.EnableTake (take, choice.isOn (i) && take == chosen);

        rows[(size_t) i]->show (choice.isOn (i), chosen);
        player.showWaveform (chosen, rows[(size_t) i]->waveform, choice.song.getTakeName (chosen) == "Blank");
    }
}

// Marks show whose takes change with those of this row.
void LhmLayerViewComp::SetHighlightedStackID (int row)
{
    const auto& tracks = choice.song.tracks;
    const auto hasTakes = [&] (size_t i) { return tracks[i].trackNames.size() > 1; };
    bool isLinked = false;

    for (size_t i = 0; i < rows.size(); ++i)
    {
        // Links count rows from 1: if row 2 is highlighted, another row with several takes is
        // marked if its links contain 3.
        const bool goesWithIt = (int) i != row && hasTakes ((size_t) row) && hasTakes (i)
                             && std::count (tracks[i].links.begin(), tracks[i].links.end(), row + 1) > 0;
        isLinked = isLinked || goesWithIt;
        rows[i]->mark (false, goesWithIt);
    }

    // Comes last, since the row itself is marked as linked only if another one was found.
    rows[(size_t) row]->mark (true, isLinked);
}

//---- Layout

int LhmLayerViewComp::getNeededHeight() const    { return rowsTop + (int) rows.size() * rowPitch; }

void LhmLayerViewComp::resized()
{
    view.setBounds (getLocalBounds().withTrimmedTop (rowsTop));
    const int allRows = (int) rows.size() * rowPitch;
    // The view must have its height by now, as that tells whether a scroll bar takes width from
    // the rows.
    stack.setSize (getWidth() - (allRows > view.getHeight() ? view.getScrollBarThickness() : 0), allRows);

    for (int i = 0; i < (int) rows.size(); ++i)
        rows[(size_t) i]->setBounds (0, i * rowPitch, stack.getWidth(), LhmTrackComponent::height);

    // Follows the first waveform, so the rows must be laid out before. The controls then take the
    // space up to the timeline.
    if (! rows.empty())
        timeline.setBounds (rows.front()->waveform.getBounds().withY (0).withHeight (stripHeight).expanded (TimeLineBarComp::overhang, 0));

    controls.setBounds (0, 0, timeline.getX(), stripHeight);
    timerCallback();
}

void LhmLayerViewComp::timerCallback()
{
    const auto position = player.getPosition(), duration = player.getDuration();
    // In a timeline of 812 the waveforms have 800, so second 60 of 240 gives 200. While the
    // duration is 0, the head stays at the start.
    const int x = duration > 0 ? juce::roundToInt ((timeline.getWidth() - 2 * TimeLineBarComp::overhang) * position / duration) : 0;
    controls.show (position, owner.isMoviePlaying());
    timeline.SetXPos (x);
    positionBar.setVisible (position > 0);
    positionBar.setBounds (timeline.getX() + TimeLineBarComp::overhang + x, stripHeight, 1,
                           std::min (getHeight(), getNeededHeight() - LhmTrackComponent::gap) - stripHeight);
}

void LhmLayerViewComp::PositionBar::paint (juce::Graphics& g)    { g.fillAll (SkinSelector::getSkinInstance().getLhmPositionBarColour()); }
