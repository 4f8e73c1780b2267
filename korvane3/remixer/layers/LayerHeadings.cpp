/*
 * Lays out the rows that head the parts of a layer's panel and passes on what the user does with
 * them. The base row has a fold button and a caption; one kind adds a menu and an optional switch,
 * the other a layer's name and visibility. Clicks and edits leave through std::function members
 * that are called unchecked, so they must be set before the row is used.
 */
#include <korvane3/remixer/layers/LayerHeadings.h>

LayerHeading::LayerHeading (const juce::String& name, SkinColour text, int left) : fold (name), caption (name, text), arrowLeft (left)
{
    setInterceptsMouseClicks (false, true);
    addAndMakeVisible (fold);
    addAndMakeVisible (caption);
    fold.onClick = [this] { onToggle(); };
}

void LayerHeading::paint (juce::Graphics& g)
{
    g.fillAll (SkinSelector::getSkinInstance().getEffectsMainHeadingBgColour());
}

void LayerHeading::resized()
{
    fold.setBounds (arrowLeft - 4, 0, 18, getHeight());      // easier to hit than its arrow alone
    // Ends at the middle of the row for any arrowLeft: at a width of 300 and 20, it runs from 32
    // to 150. The middle switch starts 5 further on.
    caption.setBounds (arrowLeft + 12, 2, getWidth() / 2 - arrowLeft - 12, 15);
}

LayerMenuHeading::LayerMenuHeading (const juce::String& name, const juce::String& menuName, const juce::String& menuTooltip)
    : LayerHeading (name, SkinColour::EffectsSelectionTextColour, 20), menuButton (menuName + " Menu", menuTooltip), menuWord (menuName)
{
    addAndMakeVisible (menuButton);
    addAndMakeVisible (menuWord);
    menuWord.setTooltip (menuTooltip);
    menuWord.setButtonImages ({}, {});
    menuWord.justification = juce::Justification::centredRight;

    for (auto* button : std::initializer_list<juce::Button*> { &menuButton, &menuWord })
        button->onClick = [this] { onMenu(); };

    // Sets the first colours and font; later skin changes arrive by the same method.
    LayerMenuHeading::lookAndFeelChanged();
}

void LayerMenuHeading::setMenuEnabled (bool enabled)
{
    menuButton.setEnabled (enabled);
    menuWord.setEnabled (enabled);
}

void LayerMenuHeading::addSwitch (juce::ToggleButton& button)
{
    // Only the pointer is kept, so the switch must live as long as the row can be laid out. It
    // gets its place at the next resized().
    middleSwitch = &button;
    addAndMakeVisible (button);
}

void LayerMenuHeading::resized()
{
    LayerHeading::resized();

    if (middleSwitch != nullptr)
        middleSwitch->setBounds (getWidth() / 2 + 5, 2, 15, 15);

    // From the right: 5 free, 15 for the button, 3 free, 60 for the word. At a width of 300 these
    // are 280 to 295 and 217 to 277.
    auto area = getLocalBounds().withTrimmedRight (5);
    menuButton.setBounds (area.removeFromRight (15));
    menuWord.setBounds (area.withTrimmedRight (3).removeFromRight (60).withSizeKeepingCentre (60, 15));
}

void LayerMenuHeading::lookAndFeelChanged()
{
    const auto& skin = SkinSelector::getSkinInstance();
    const auto none = juce::Colours::transparentBlack, text = skin.getEffectsSelectionTextColour();
    menuWord.setButtonTextColours (none, text, none, text);
    menuWord.setFont (skin.getFont (12));
}

//---- The whole layer

static constexpr const char* unnamed = "Element mode";

LayerTitle::LayerTitle() : LayerHeading ("Element Mode", SkinColour::SettingsHeaderTextColour, 10)
{
    caption.setText (unnamed, juce::dontSendNotification);
    // The new name may be empty after trimming.
    caption.onTextChange = [this] { onRename (caption.getText().trim()); };

    eye.setImages ({ "Led_off.png"_skin }, { "Led_on.png"_skin });
    eye.setTooltip ("Show or Hide Layer");
    eye.onClick = [this] { onVisibility (eye.getToggleState()); };
    // Added hidden. Whether the eye is visible is also the record of whether this row names a
    // layer.
    addChildComponent (eye);
}

// Has to come before show() and resized(), which both read it from the eye.
void LayerTitle::setShowsLayer (bool shows)    { eye.setVisible (shows); }

void LayerTitle::show (const juce::String& layerName, bool isVisible, bool selected)
{
    const bool showsLayer = eye.isVisible();
    caption.setText (showsLayer && layerName.isNotEmpty() ? layerName : juce::String (unnamed), juce::dontSendNotification);
    eye.setToggleState (isVisible, juce::dontSendNotification);
    isSelected = showsLayer && selected;
    caption.setSkinColour (isSelected ? SkinColour::EffectsSelectionTextColour : SkinColour::SettingsHeaderTextColour);
    repaint();
}

void LayerTitle::editName()    { caption.showEditor(); }

void LayerTitle::paint (juce::Graphics& g)
{
    // An unselected title paints no background, so what lies behind it shows.
    if (isSelected)
        g.fillAll (SkinSelector::getSkinInstance().getProductBackgroundTextColour());
}

void LayerTitle::resized()
{
    LayerHeading::resized();
    eye.setBounds (getLocalBounds().removeFromRight (22));

    // Beside an eye the name may run past the middle, up to the eye: at a width of 300, from 22 to
    // 278.
    if (eye.isVisible())
        caption.setSize (eye.getX() - caption.getX(), caption.getHeight());
}
