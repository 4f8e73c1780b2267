/*
 * Lays out swatches in three columns with captioned lines below them, and keeps three controls in
 * step with a flip-flop effect. Values go from the effect to the controls in loadDataFromEngine,
 * and back through change when the user picks a type, an order or a seed. A derived editor adds
 * its swatches, and may add lines of its own. The constructor here loads nothing, so the derived
 * one has to call loadDataFromEngine once its own parts exist.
 */
#include <korvane3/editor/widgets/FlipFlopWidget.h>
#include <korvane3/remixer/effects/attributes/AttributeRow.h>

static constexpr auto randomType = "Random";

FlipFlopWidget::FlipFlopWidget (Attribute& a) : EffectWidget (a)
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
    // Goes in at the front, so the constructor's lines read order, type, randomize from the top,
    // and a later one lands above them.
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
    // The empty entry becomes a separator but still uses up a number: two default types and one of
    // the user's get the ids 1, 2 and 4, and Random gets 6.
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

    // A text that the list doesn't hold is handed over as a type of the user's own, and a later
    // load then finds it among those.
    if (type == randomType)
        effect.RandFlipFlopType (effect.GetFlipFlopTypeRandVal());
    else if (shownTypes.contains (type))
        effect.setFlipFlopType (type);
    else
        effect.updUserDefFlipFlopTypeArr (type);
}

void FlipFlopWidget::changeListenerCallback (juce::ChangeBroadcaster*)
{
    change ([this] { effect.RandFlipFlopType ((int) seedSlider.getValue()); });
}

//---- Layout

int FlipFlopWidget::getComponentHeight() const    { return getSwatchesBottom() + getMiddleHeight() + lineHeight * (int) lines.size() - 1; }

void FlipFlopWidget::resized()
{
    placeLibraryLine();
    // At a width of 330 a swatch is 100 wide, and the columns start at 5, 115 and 225.
    const int width = (getWidth() - 6 * gap) / 3, height = getSwatchHeight();

    for (int i = 0; auto* swatch : swatches)
    {
        swatch->setBounds (gap + (width + 2 * gap) * (i % 3), libraryLineHeight + gap + (height + gap) * (i / 3), width, height);
        ++i;
    }

    for (int y = getSwatchesBottom() + getMiddleHeight() + 2; auto& [caption, control] : lines)
    {
        const int left = AttributeRow::controlsLeft (getWidth());
        caption->setBounds (startPosition, y, getWidth() / 2 - startPosition, AttributeRow::controlHeight);
        control->setBounds (left, y, getWidth() - left - gap, AttributeRow::controlHeight);
        y += lineHeight;
    }

    // Swatches may grow with the width. Whoever lays this out must have finished first.
    if (std::exchange (shownHeight, getComponentHeight()) != getComponentHeight())
        juce::MessageManager::callAsync ([widget = SafePointer (this)] { if (widget != nullptr) widget->tellHeightChanged(); });
}

void FlipFlopWidget::paint (juce::Graphics& g)
{
    const int linesTop = getSwatchesBottom() + getMiddleHeight();
    g.setColour (wellColour);
    g.fillRect (0, libraryLineHeight, getWidth(), linesTop - libraryLineHeight);
    g.setColour (SkinSelector::getSkinInstance().getLinesDrawnColour());
    g.fillRect (getWidth() / 2, linesTop, 1, getHeight());

    // Each rule lies 3 above its control. With three lines they fall at -1, 19 and 39 from
    // linesTop, and the height ends at 59, just where a fourth would come.
    for (auto& line : lines)
        g.fillRect (0, line.second->getY() - 3, getWidth(), 1);
}
