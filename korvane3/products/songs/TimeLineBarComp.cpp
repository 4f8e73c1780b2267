/*
 * Draws the bar that shows how far a song has played, and next to it the running time with the
 * play button. A click on the bar becomes a fraction from 0 to 1 for onMove, and the head itself
 * doesn't move until SetXPos is called with a new place. Both components draw their frame with
 * paintWells, and ask for a repaint when the value they show differs from the last one.
 */
#include <korvane3/products/songs/TimeLineBarComp.h>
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
    // The new place is stored and compared with the old one in a single step, so a repeated call
    // with the same pixel costs no repaint.
    if (std::exchange (head, x) != x)
        repaint();
}

void TimeLineBarComp::mouseDown (const juce::MouseEvent& event)
{
    // The track starts and ends overhang pixels inside the component, and a click in these margins
    // counts as 0 or 1. With a width of 220 and an overhang of 10, x = 60 gives 50 / 200 = 0.25.
    // The divisor stays at least 1 when the component is narrower than its margins.
    onMove (juce::jlimit (0.0, 1.0, (double) (event.x - overhang) / std::max (1, getWidth() - 2 * overhang)));
}

void TimeLineBarComp::paint (juce::Graphics& g)
{
    const auto colour = SkinSelector::getSkinInstance().getLhmButtonsOnColour();
    const auto track = getLocalBounds().withSizeKeepingCentre (getWidth() - 2 * overhang, 10);
    paintWells (g, getLocalBounds(), { getLocalBounds().reduced (2) });
    g.setColour (colour.withAlpha (0.5f));
    g.drawRect (track);
    // The head is counted from the left end of the track, so it serves as a width here. Of the 10
    // pixels of height 2 remain.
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
}

juce::String PlayerControlComp::getTimeText (double seconds)
{
    // The small addend keeps a product that lies just under a whole number from losing a
    // hundredth: 0.29 * 100 is slightly less than 29. 75.5 seconds make 7550, shown as 01:15:50.
    const auto hundredths = (int) (seconds * 100 + 1.0e-6);
    return juce::String::formatted ("%.2d:%.2d:%.2d", hundredths / 6000, hundredths / 100 % 60, hundredths % 100);
}

void PlayerControlComp::show (double seconds, bool isPlaying)
{
    playPause.setToggleState (isPlaying, juce::dontSendNotification);

    if (const auto text = getTimeText (seconds); std::exchange (time, text) != text)
        repaint();
}

void PlayerControlComp::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const auto display = getLocalBounds().reduced (2).withRight (playPause.getX() - 2);
    paintWells (g, getLocalBounds(), { display, playPause.getBounds().expanded (1) });
    g.setColour (skin.getPlayerPlayingTimeColour());
    g.setFont (skin.getFont (15));
    // The left edge comes from the width of a fixed text, so the time doesn't jump sideways while
    // its digits change.
    g.drawText (time, display.withTrimmedLeft ((display.getWidth() - g.getCurrentFont().getStringWidth ("00:00:00")) / 2), juce::Justification::centredLeft);
}
