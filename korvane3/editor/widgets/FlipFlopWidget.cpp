#include <korvane3/editor/widgets/FlipFlopWidget.h>
#include <korvane3/remixer/effects/attributes/AttributeRow.h>

static constexpr auto randomType = "Random";

FlipFlopWidget::FlipFlopWidget (Attribute& a, int heightOfSwatches) : EffectWidget (a), swatchHeight (heightOfSwatches)
{
    orderBox.addItemList ({ "Per Word", "Per Glyph" }, (int) EnumFlipFlopOrder::perWord);
    orderBox.onChange = [this] { change ([this] { effect.setFlipFlopOrder ((EnumFlipFlopOrder) orderBox.getSelectedId()); }); };
    typeBox.setInputRestriction (0, "123456789");
    typeBox.onChange = [this] { change ([this] { chooseType(); }); };
    seedSlider.setMinimum (0);
    seedSlider.setMaximum (100);
    seedSlider.setDelta (1);
    seedSlider.getLabel().setNumOfDecimalPlaces (0);
    seedSlider.addChangeListener (this);

    addLine ("Randomize", seedSlider);
    addLine ("Flip Flop Type", typeBox);
    addLine ("Flip Flop Order", orderBox);
}

void FlipFlopWidget::addSwatch (juce::Component& swatch)    { addAndMakeVisible (swatches.emplace_back (&swatch)); }

void FlipFlopWidget::addLine (const juce::String& caption, juce::Component& control)
{
    addAndMakeVisible (*lines.emplace (lines.begin(), std::make_unique<SkinCaption> (caption), &control)->first);
    addAndMakeVisible (control);
}

void FlipFlopWidget::addItem (juce::PopupMenu& menu, const juce::String& caption, bool isPossible, std::function<void()> run)
{
    menu.addItem (caption, isPossible, false, [stillThere = SafePointer (this), run] { if (stillThere != nullptr) run(); });
}

//---- The order

void FlipFlopWidget::loadDataFromEngine()
{
    auto types = FlipFlopEffect::getDefaultFlipFlopTypeArr();
    types.add ({});
    types.addArray (effect.getUserDefFlipFlopTypeArr());
    types.addArray (juce::StringArray { "", randomType });

    if (std::exchange (shownTypes, types) != types)
    {
        typeBox.clear (juce::dontSendNotification);

        for (int i = 0; i < types.size(); ++i)
            types[i].isEmpty() ? typeBox.addSeparator() : typeBox.addItem (types[i], i + 1);
    }

    typeBox.setText (effect.isEffectRandomized() ? randomType : effect.getFlipFlopType(), juce::dontSendNotification);
    orderBox.setSelectedId ((int) effect.getFlipFlopOrder(), juce::dontSendNotification);
    seedSlider.setValue (effect.GetFlipFlopTypeRandVal());
    seedSlider.setEnabled (effect.isEffectRandomized());
    repaint();
}

void FlipFlopWidget::chooseType()
{
    const auto type = typeBox.getText();

    if (type.isEmpty())
        return;

    effect.SetEffectRandomized (type == randomType);

    if (type == randomType)
        effect.RandFlipFlopType (effect.GetFlipFlopTypeRandVal());
    else if (shownTypes.contains (type))
        effect.setFlipFlopType (type);
    else
        effect.updUserDefFlipFlopTypeArr (type);
}

void FlipFlopWidget::changeListenerCallback (juce::ChangeBroadcaster*)    { change ([this] { effect.RandFlipFlopType ((int) seedSlider.getValue()); }); }

//---- Layout

int FlipFlopWidget::getComponentHeight() const    { return getGridHeight() + lineHeight * (int) lines.size() - 1; }

void FlipFlopWidget::resized()
{
    const int step = (getWidth() - 3 * gap) / 3;

    for (int i = 0; auto* swatch : swatches)
    {
        swatch->setBounds (2 * gap + step * (i % 3), gap + (swatchHeight + gap) * (i / 3), step - gap, swatchHeight);
        ++i;
    }

    for (int y = getGridHeight() + 2; auto& [caption, control] : lines)
    {
        const int left = AttributeRow::controlsLeft (getWidth());
        caption->setBounds (startPosition, y, getWidth() / 2 - startPosition, AttributeRow::controlHeight);
        control->setBounds (left, y, getWidth() - left - gap, AttributeRow::controlHeight);
        y += lineHeight;
    }
}

void FlipFlopWidget::paint (juce::Graphics& g)
{
    g.setColour (wellColour);
    g.fillRect (gap + 1, 0, getWidth() - gap - 2, getGridHeight());
    g.setColour (SkinSelector::getSkinInstance().getLinesDrawnColour());
    g.fillRect (getWidth() / 2, getGridHeight(), 1, getHeight());

    for (auto& line : lines)
        g.fillRect (gap, line.second->getY() - 3, getWidth(), 1);
}

void FlipFlopWidget::paintOverChildren (juce::Graphics& g)
{
    g.setFont (SkinSelector::getSkinInstance().getFont (11));

    for (int i = 0; auto* swatch : swatches)
    {
        const auto text = isEmpty (i) ? juce::String ("NONE") : juce::String (i + 1);
        const auto tag = swatch->getBounds().removeFromBottom (14).removeFromLeft (g.getCurrentFont().getStringWidth (text) + 8);
        g.setColour (juce::Colour (62, 68, 82));
        g.fillRect (tag);
        g.setColour (juce::Colours::white);
        g.drawText (text, tag, juce::Justification::centred);
        ++i;
    }
}
