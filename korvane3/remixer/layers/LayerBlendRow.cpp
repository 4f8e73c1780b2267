/*
 * Fills the mode menu with the engine's names as users read them, and hands the user's choices out
 * through onBlendMode and onOpacity. Both are called unchecked, so they must be set before anyone
 * uses the row. In the other direction, show() brings a layer's values into the controls.
 */
#include <korvane3/remixer/layers/LayerBlendRow.h>
#include <korvane3/remixer/layers/LayerPanel.h>

LayerBlendRow::LayerBlendRow()
{
    auto names = Layer::GetAllBlendModeNames();
    KvLayerComponent::ConvertToKorvane3BlendNames (names);

    for (int i = 0; i < names.size(); ++i)
    {
        if (names[i] == KvLayerComponent::GetStringForMode (BlendSilhouetteAlpha))
            mode.addSeparator();

        // Ids count from 1, because a ComboBox keeps 0 for "nothing selected".
        mode.addItem (names[i], i + 1);
    }

    mode.onChange = [this] { onBlendMode (KvLayerComponent::GetModeForString (mode.getText())); };

    opacity.setMinimum (0);
    opacity.setMaximum (100);
    opacity.sendChangeMessageOnMouseUpOnly (true);
    opacity.addChangeListener (this);

    for (auto* child : std::initializer_list<juce::Component*> { &modeCaption, &mode, &opacityCaption, &opacity })
        addAndMakeVisible (child);
}

void LayerBlendRow::show (BlendMode newMode, int newOpacity)
{
    opacity.setValue (newOpacity);

    // Not by their names: those of stored compositions differ from those of menus.
    for (int i = 0; i < mode.getNumItems(); ++i)
        if (KvLayerComponent::GetModeForString (mode.getItemText (i)) == newMode)
            return mode.setSelectedItemIndex (i, juce::dontSendNotification);

    // No item stands for this mode, so its name appears as mere text.
    mode.setText (KvLayerComponent::GetStringForMode (newMode), juce::dontSendNotification);
}

void LayerBlendRow::paint (juce::Graphics& g)    { g.fillAll (SkinSelector::getSkinInstance().getEffectsMainHeadingBgColour()); }

void LayerBlendRow::resized()
{
    const int width = getWidth();
    const bool isNarrow = width <= 245;
    // A narrow row gives each part its share, up to a limit: at a width of 150 the mode caption
    // gets 30, at 200 it gets 32 instead of 40.
    const auto part = [&] (double share, int most) { return isNarrow ? std::min ((int) (width * share), most) : most; };

    auto row = getLocalBounds().withTrimmedTop (2).withHeight (15);
    row.removeFromLeft (2);
    modeCaption.setBounds (row.removeFromLeft (part (0.2, 32)));
    row.removeFromLeft (2);
    mode.setBounds (row.removeFromLeft (isNarrow ? part (0.35, 65) : width / 4));

    // The opacity starts 90 from the right edge whatever the mode took; in a wide row 45 + 40
    // leave 5 free.
    row.setLeft (width - 90);
    opacityCaption.setBounds (row.removeFromLeft (part (0.22, 45)));
    opacity.setBounds (row.removeFromLeft (part (0.2, 40)));
}
