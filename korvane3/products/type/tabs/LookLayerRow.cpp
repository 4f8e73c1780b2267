/*
 * Shows one layer as a panel with a header strip of its own, 34 pixels high, above what
 * KvLayerComponent contributes. Refresh copies the layer's state into the widgets, and the
 * widgets' callbacks write changes back into the layer or pass them on as messages. Whether the
 * panel is folded is read from layerToggleButton, which calculateHeight and paintOverChildren both
 * consult. Refresh, resized and the two paint methods run the base version first, then set, place
 * or draw what belongs to the strip.
 */
#include <korvane3/products/type/tabs/LookLayerRow.h>
#include <korvane3/remixer/layers/LayerPanelList.h>
#include <motionstage/scene/Layer.h>
#include <widgetry/skin/SkinDrawing.h>

static constexpr int rowHeight = 34;
static const juce::Rectangle thumbnailPlace { 60, 4, 38, 26 };

LYLayerComponent::LYLayerComponent (Composition& composition, Layer& shown) : KvLayerComponent (composition, shown)
{
    headerTop = rowHeight;
    SetElementModeTabVisible (false);
    layerNameLabel.onTextChange = [this] { rename(); };
    layerToggleButton.onClick = [this] { fold(); };
    layerOnOffButton.setImages ({ "Led_off.png"_skin }, { "Led_on.png"_skin });
    layerOnOffButton.onClick = [this]
    {
        getLayer().visible = layerOnOffButton.getToggleState();
        Refresh();
        notifyTarget (SettingsMessage::effectChanged);
    };

    alternatesCombo.onChange = [this] { alternateChosen(); };

    for (auto* part : std::initializer_list<juce::Component*> { &layerToggleButton, &layerOnOffButton, &layerNameLabel, &alternatesCombo })
        addAndMakeVisible (part);

    // The class is named because a virtual call in a constructor can't reach a derived override
    // anyway. getThumbnail is still empty here, so the picture appears with the first refresh
    // after the owner has set it.
    LYLayerComponent::Refresh();
}

void LYLayerComponent::Refresh()
{
    KvLayerComponent::Refresh();
    const int number = getLayer().GetNumberOfEffects();
    layerToggleButton.setImages ({ number > 0 ? "arrow_effectsNormal.png"_skin : "arrow_normal.png"_skin },
                                 { number > 0 ? "arrow_effectsDown.png"_skin : "arrow_down.png"_skin });
    layerToggleButton.setTooltip (number > 0 ? juce::String (number) + " Effect(s) applied" : juce::String());
    layerOnOffButton.setToggleState (getLayer().visible, juce::dontSendNotification);
    layerNameLabel.setText (getLayer().name, juce::dontSendNotification);
    // Emptied and filled again without notification, or onChange would run alternateChosen and a
    // mere refresh could switch the layer.
    alternatesCombo.clear (juce::dontSendNotification);

    for (const auto* layer : getAlternates().layers)
    {
        // Ids start at 1 because a juce::ComboBox reserves 0 for "nothing selected", and "-"
        // stands in since it takes no empty text. Entries keep the order of the layers, so that
        // alternateChosen can use the index for both.
        alternatesCombo.addItem (layer->name.isNotEmpty() ? layer->name : juce::String ("-"), alternatesCombo.getNumItems() + 1);

        // Compared by address, as two alternates may have the same name.
        if (layer == &getLayer())
            alternatesCombo.setSelectedItemIndex (alternatesCombo.getNumItems() - 1, juce::dontSendNotification);
    }

    layerThumbImage = getThumbnail != nullptr ? getThumbnail() : juce::Image();
}

void LYLayerComponent::alternateChosen()
{
    const auto& layers = getAlternates().layers;

    // The index is -1 when nothing is selected, and the list is read afresh and may be shorter
    // than when the box was filled; the range check covers both.
    if (const int chosen = alternatesCombo.getSelectedItemIndex(); juce::isPositiveAndBelow (chosen, (int) layers.size()))
        if (auto* list = getCompositionComponent())
            list->ShowAlternate (*this, *layers[(size_t) chosen]);
}

void LYLayerComponent::rename()
{
    // Blank or unchanged names send no message. With the name "Title", typing "  Title " changes
    // nothing in the layer.
    if (const auto name = layerNameLabel.getText().trim(); name.isNotEmpty() && name != getLayer().name)
    {
        getLayer().name = name;
        notifyTarget (SettingsMessage::layerEdited);
    }

    // Runs in either case, so that the label drops a rejected text or surplus spaces. It is
    // silent, or onTextChange would call rename again.
    layerNameLabel.setText (getLayer().name, juce::dontSendNotification);
}

// The toggle state must have changed before this runs; it just announces that calculateHeight now
// gives another result.
void LYLayerComponent::fold()                { notifyTarget (SettingsMessage::panelHeightChanged); }

int LYLayerComponent::calculateHeight()
{
    return rowHeight + (layerToggleButton.getToggleState() ? KvLayerComponent::calculateHeight() : 0);
}

void LYLayerComponent::resized()
{
    KvLayerComponent::resized();
    layerToggleButton.setBounds (10, (rowHeight - 10) / 2, 10, 10);
    layerOnOffButton.setBounds (32, (rowHeight - 16) / 2, 16, 16);
    // The thumbnail ends at 98, so the name starts at 106. In a panel 300 wide it gets 300 - 98 -
    // 20 = 182 pixels and ends 12 before the edge; 25 is the least in a narrow one.
    layerNameLabel.setBounds (thumbnailPlace.getRight() + 8, 8, std::max (25, getWidth() - thumbnailPlace.getRight() - 20), 18);

    alternatesCombo.setBounds (layerNameLabel.getBounds().withWidth (getWidth() * 35 / 100));

    for (auto* part : std::initializer_list<juce::Component*> { &layerToggleButton, &layerOnOffButton })
        part->setVisible (true);

    // One layer shows its name, two or more show the box in the same place. Since this is decided
    // here and not in Refresh, resized has to run when the number of alternates passes that limit.
    const bool hasAlternates = getAlternates().layers.size() > 1;
    layerNameLabel.setVisible (! hasAlternates);
    alternatesCombo.setVisible (hasAlternates);
}

void LYLayerComponent::paint (juce::Graphics& g)
{
    KvLayerComponent::paint (g);
    const SkinStrip normal { "volume_tab_start_big_nor.png"_skin, "volume_tab_big_tile_nor.png"_skin, "volume_tab_end_big_nor.png"_skin },
                    selected { "volume_tab_start_big_over.png"_skin, "volume_tab_big_tile_over.png"_skin,
                               "volume_tab_end_big_over.png"_skin };
    (getLayer().selected ? selected : normal).drawAcross (g, getLocalBounds().withHeight (rowHeight));

    g.setColour (juce::Colour (26, 26, 26));
    g.fillRect (thumbnailPlace);
    g.setOpacity (1);
    // One pixel less on each side keeps a dark frame. A null image draws nothing and leaves the
    // dark rectangle.
    g.drawImage (layerThumbImage, thumbnailPlace.reduced (1).toFloat(), juce::RectanglePlacement::centred);
}

void LYLayerComponent::paintOverChildren (juce::Graphics& g)
{
    KvLayerComponent::paintOverChildren (g);

    if (! getLayer().selected || ! layerToggleButton.getToggleState())
        return;

    // The frame starts 2 pixels above the lower edge of the strip, so that the two join. With a
    // calculated height of 134 it has its top at 32 and a height of 102, and ends at 134.
    const auto open = getLocalBounds().withTop (rowHeight - 2).withHeight (calculateHeight() - rowHeight + 2);
    g.setColour (SkinSelector::getSkinInstance().getBatchItemBorderSelectedColour());

    for (const auto& side : { open.withWidth (2), open.withLeft (open.getRight() - 2), open.withTop (open.getBottom() - 2) })
        g.fillRect (side);
}

//---- Mouse

void LYLayerComponent::mouseMove (const juce::MouseEvent& e)
{
    setMouseCursor (e.y < rowHeight ? juce::MouseCursor::PointingHandCursor : juce::MouseCursor::NormalCursor);
}

void LYLayerComponent::mouseDoubleClick (const juce::MouseEvent& e)
{
    if (e.y >= rowHeight)
        return;

    // The label is as wide as the row allows, so the target is cut to the text plus 5 pixels. A
    // double click to the right of a short name thus folds the panel instead of opening the
    // editor.
    const int nameWidth = std::max (25, layerNameLabel.getFont().getStringWidth (layerNameLabel.getText()) + 5);

    if (layerNameLabel.isVisible() && layerNameLabel.getBounds().withWidth (nameWidth).contains (e.getPosition()))
        return layerNameLabel.showEditor();

    // Set silently, so that the direct call of fold() is the one message.
    layerToggleButton.setToggleState (! layerToggleButton.getToggleState(), juce::dontSendNotification);
    fold();
}
