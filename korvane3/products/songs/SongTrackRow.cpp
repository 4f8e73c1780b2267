/*
 * Builds and paints one row, which reports the user's wishes and leaves the decision to its owner.
 * The switch and the choice of takes call onSwitch and onTakeChosen, and the owner answers with
 * show, which sets the state that paint reads back from the waveform's enabled flag. The callbacks
 * must be set before the user can reach the row.
 */
#include <korvane3/products/songs/SongTrackRow.h>
#include <korvane3/data/queries/CatalogRecords.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr const char* line = "Layerhum";    // whose folder of the skin has the pictures
// The switch ends at 37, so names begin clear of it. The link picture stands in the space beside
// the name.
static constexpr int nameStart = 45, besideName = 26;
static juce::Font getNameFont()    { return SkinSelector::getSkinInstance().getFont (13).boldened(); }

int LhmTrackComponent::getNameWidth (const TrackInfo& track)
{
    int widest = 60;

    for (const auto& take : track.trackNames)
        widest = std::max (widest, getNameFont().getStringWidth (take));

    // A widest name of 80 with several takes gives 45 + 80 + 26 + 20 = 171. The choice is then 100
    // wide: the name and 20 more.
    return nameStart + widest + besideName + (track.trackNames.size() > 1 ? 20 : 0);
}

LhmTrackComponent::LhmTrackComponent (const TrackInfo& track, int firstTake, int nameColumnWidth)
    : name (track.trackNames[0]), nameWidth (nameColumnWidth)
{
    const SkinStrip switchPictures { "stack_start_on_button.png"_skin.in (line), "stack_start_on_button.png"_skin.in (line),
                                     "stack_start_on_button.png"_skin.in (line) };
    onOffButton.setButtonImages (switchPictures, switchPictures);
    onOffButton.setFont (getNameFont());
    onOffButton.setTooltip ("Switches this track on or off");
    // The button's name holds the state, so a click while it is ON asks for off.
    onOffButton.onClick = [this] { onSwitch (onOffButton.getName() != "ON"); };
    alternatives.onChange = [this] { onTakeChosen (alternatives.getSelectedId()); };
    addAndMakeVisible (onOffButton);
    addAndMakeVisible (waveform);

    if (track.trackNames.size() > 1)
    {
        // The ids count from the first take: with 4 and three names they are 4, 5 and 6, so that a
        // selected id is the take's number in the song.
        alternatives.addItemList (track.trackNames, firstTake);
        addAndMakeVisible (alternatives);
    }

    for (auto* control : std::initializer_list<juce::Component*> { &onOffButton, &alternatives, &waveform })
    {
        control->setWantsKeyboardFocus (false);    // the space bar plays
        control->setMouseClickGrabsKeyboardFocus (false);
        // Clicks on these parts reach the row's mouseDown too, so using one of them also calls
        // onClick.
        control->addMouseListener (this, true);
    }
}

void LhmTrackComponent::show (bool isOn, int take)
{
    onOffButton.setName (isOn ? "ON" : "OFF");
    onOffButton.setButtonText (isOn ? "ON" : "OFF");
    // With a notification, onChange would report a choice that the user didn't make.
    alternatives.setSelectedId (take, juce::dontSendNotification);
    alternatives.setEnabled (isOn);
    waveform.setEnabled (isOn);
    repaint();
}

void LhmTrackComponent::mark (bool highlighted, bool linked)
{
    isHighlighted = highlighted;
    isLinked = linked;
    repaint();
}

// Drawn after the children, or else the waveform could cover the outline.
void LhmTrackComponent::paintOverChildren (juce::Graphics& g)
{
    g.setColour (SkinSelector::getSkinInstance().getLhmButtonsOnColour());

    if (isHighlighted)
        g.drawRoundedRectangle (getLocalBounds().toFloat().reduced (1), 3, 1.5f);
}

void LhmTrackComponent::resized()
{
    onOffButton.setBounds (5, 6, 32, 32);
    alternatives.setBounds (nameStart, (height - 17) / 2, nameWidth - nameStart - besideName, 17);
    waveform.setBounds (nameWidth, 0, getWidth() - nameWidth - 9, height);
}

void LhmTrackComponent::paint (juce::Graphics& g)
{
    const auto& skin = SkinSelector::getSkinInstance();
    const SkinStrip label { "stack_start_on_new.png"_skin.in (line), "stack_start_tile_on.png"_skin.in (line),
                            "stack_start_corner_on.png"_skin.in (line) };
    const SkinStrip well { "stack_tile_on.png"_skin.in (line), "stack_tile_on.png"_skin.in (line), "stack_end_on.png"_skin.in (line) };
    const float opacity = waveform.isEnabled() ? 1.0f : 0.4f;
    label.drawAcross (g, getLocalBounds().withWidth (nameWidth), opacity);
    well.drawAcross (g, getLocalBounds().withTrimmedLeft (nameWidth), opacity);

    if (isLinked)
    {
        const juce::Image link = "link_on.png"_skin;
        g.setOpacity (opacity);
        g.drawImageAt (link, nameWidth - 20, (height - link.getHeight()) / 2);
    }

    // With a single take the choice is never made visible, so the name is painted here, over a
    // shadow one pixel lower and to the right.
    if (! alternatives.isVisible())
    {
        const bool isOn = waveform.isEnabled();
        const juce::Rectangle<int> place (nameStart - 1, 0, nameWidth - nameStart - 8, height);
        g.setFont (getNameFont());
        g.setColour (isOn ? skin.getLayerhumButtonOnBgColour() : skin.getLayerhumButtonOffBgColour());
        g.drawText (name, place.translated (1, 1), juce::Justification::centredLeft);
        g.setColour (isOn ? skin.getLayerhumButtonOnColour() : skin.getLayerhumButtonOffColour());
        g.drawText (name, place, juce::Justification::centredLeft);
    }
}
