#include <korvane3/remixer/effects/attributes/KvOverlayAttributeComponent.h>

KvOverlayAttributeComponent::KvOverlayAttributeComponent (Attribute& a) : AttributeRow (a), picker (a.value.colour, true)
{
    foldButton.onClick = [this] { tellHeightChanged(); };
    addAndMakeVisible (foldButton);

    for (auto* box : { &overlayBox, &colorizeBox })
    {
        box->setButtonText ({});
        box->onClick = [this] { write(); };
    }

    opacity.setDelta (a.step);

    if (a.minimum)
        opacity.setMinimum (a.minimum->x);

    if (a.maximum)
        opacity.setMaximum (a.maximum->x);

    opacity.ShouldSendMessageOnDragging (true);
    opacity.addChangeListener (this);
    picker.addChangeListener (this);

    addControl (overlayBox);
    addControl (opacity);
    addAndMakeVisible (opacityLabel);

    if (hasColour())
    {
        addControl (colorizeBox);
        addControl (picker);
        addAndMakeVisible (colorizeLabel);
    }

    KvOverlayAttributeComponent::loadDataFromEngine();
    KvOverlayAttributeComponent::setControlsEnabled (true);
}

static constexpr int rowStep = AttributeRow::rowHeight + 1;

int KvOverlayAttributeComponent::getComponentHeight() const
{
    return rowHeight + (foldButton.isOpen() ? (hasColour() ? 2 : 1) * rowStep : 0);
}

void KvOverlayAttributeComponent::setControlsEnabled (bool shouldBe)
{
    AttributeRow::setControlsEnabled (shouldBe);

    for (juce::Component* detail : std::initializer_list<juce::Component*> { &opacity, &colorizeBox, &picker })
        detail->setEnabled (canBeEdited() && overlayBox.getToggleState());
}

void KvOverlayAttributeComponent::loadDataFromEngine()
{
    const auto& value = attribute.value;
    overlayBox.setToggleState (value.flag, juce::dontSendNotification);
    colorizeBox.setToggleState (value.colorize, juce::dontSendNotification);
    picker.setColour (value.colour);

    if (opacity.getValue() != value.x)
        opacity.setValue (value.x);
}

void KvOverlayAttributeComponent::write()
{
    auto value = attribute.value;
    value.flag = overlayBox.getToggleState();
    value.colorize = colorizeBox.getToggleState();
    value.colour = picker.getColour();
    value.x = opacity.getValue();
    setValue (value);
}

// Whoever picks a colour wants to see it.
void KvOverlayAttributeComponent::changeListenerCallback (juce::ChangeBroadcaster* source)
{
    if (source == &picker)
        colorizeBox.setToggleState (true, juce::dontSendNotification);

    write();
}

void KvOverlayAttributeComponent::paint (juce::Graphics& g)
{
    AttributeRow::paint (g);

    for (int y = rowHeight; y < getHeight(); y += rowStep)
        g.fillRect (0, y, getWidth(), 1);
}

void KvOverlayAttributeComponent::placeControls (juce::Rectangle<int> column)
{
    constexpr int arrow = 10, box = 14, gap = 3;
    const int boxLeft = startPosition + arrow + gap, textLeft = boxLeft + box + gap, middle = getWidth() / 2;

    foldButton.setBounds (startPosition, 0, arrow, rowHeight);
    overlayBox.setBounds (boxLeft, 2, box, box);
    nameLabel.setBounds (textLeft, 2, juce::jmax (0, middle - textLeft), controlHeight);

    auto placeDetail = [&, y = 2] (juce::Component& label, juce::Component& control, int width) mutable
    {
        y += rowStep;
        label.setBounds (textLeft + box + gap, y, juce::jmax (0, middle - textLeft - box - gap), controlHeight);
        control.setBounds (column.getX(), y, width, controlHeight);
    };

    if (hasColour())
    {
        placeDetail (colorizeLabel, picker, KvColorPicker::width);
        colorizeBox.setBounds (textLeft, picker.getY(), box, box);
    }

    placeDetail (opacityLabel, opacity, column.getWidth());
    opacity.setLabelWidth (juce::roundToInt (column.getWidth() * 0.4));
}
