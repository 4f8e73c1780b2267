/*
 * Draws the two strips and turns the mouse into a place in the song, without knowing the player.
 * Position and play state come in through SetXPos and show. A click or drag goes out through
 * onMove as a fraction, and the play button's onClick is left for the owner to set.
 */
#include <korvane3/products/songs/SongTimeline.h>
#include <widgetry/skin/SkinSelector.h>

static void paintWells (juce::Graphics& g, juce::Rectangle<int> strip, std::initializer_list<juce::Rectangle<int>> wells)
{
    g.setColour (SkinSelector::getSkinInstance().getVideoPlayerInBorderColour());
    g.fillRect (strip.reduced (1));
    g.setColour (juce::Colours::black);

    for (const auto& well : wells)
        g.fillRect (well);
}

//---- Timeline

void TimeLineBarComp::SetXPos (int x)
{
    // Skips the repaint while the head stays on its pixel, as the owner calls this from a timer.
    if (std::exchange (head, x) != x)
        repaint();
}

void TimeLineBarComp::mouseDown (const juce::MouseEvent& event)
{
    // With a width of 412 the waveforms take 400, so a click at 206 gives 0.5. One in the overhang
    // gives 0 or 1, and a strip without width doesn't divide by zero.
    onMove (juce::jlimit (0.0, 1.0, (double) (event.x - overhang) / std::max (1, getWidth() - 2 * overhang)));
}

void TimeLineBarComp::paint (juce::Graphics& g)
{
    const auto colour = SkinSelector::getSkinInstance().getLhmButtonsOnColour();
    const auto track = getLocalBounds().withSizeKeepingCentre (getWidth() - 2 * overhang, 10);
    paintWells (g, getLocalBounds(), { getLocalBounds().reduced (2) });
    g.setColour (colour.withAlpha (0.5f));
    g.drawRect (track);
    g.fillRect (track.withWidth (head).reduced (0, 4));

    const juce::Image picture = "PlayHead.png"_skin;
    g.setOpacity (1);
    g.drawImageAt (picture, overhang + head - picture.getWidth() / 2, (getHeight() - picture.getHeight()) / 2);
}

//---- Time and play button

PlayerControlComp::PlayerControlComp() : Component ("PlayerControlComp")
{
    playPause.setImages ({ "Play_Ov.png"_skin }, { "Stop_Over.png"_skin });
    playPause.setWantsKeyboardFocus (false);
    playPause.setMouseClickGrabsKeyboardFocus (false);
    addAndMakeVisible (playPause);
    addAndMakeVisible (time);
}

void PlayerControlComp::resized()
{
    // The button goes first, since the well of the time ends at its left edge.
    playPause.setBounds (getLocalBounds().removeFromRight (38).reduced (3));
    time.setBounds (getWellOfTime().withSizeKeepingCentre (RUiTimeDisplayComp::width, RUiTimeDisplayComp::height));
}

void PlayerControlComp::show (double seconds, bool isPlaying)
{
    playPause.setToggleState (isPlaying, juce::dontSendNotification);
    time.SetCurrentTime (seconds * 1000);
}

void PlayerControlComp::paint (juce::Graphics& g)
{
    paintWells (g, getLocalBounds(), { getWellOfTime(), playPause.getBounds().expanded (1) });
}
