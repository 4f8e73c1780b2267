/*
 * Shows an attribute as a row with a box that switches it on, an opacity and, for ATTR_EDGE alone,
 * a colour with its own box. loadDataFromEngine() takes the attribute's value into the controls,
 * and write() collects the controls into a value again after a click or a change. The overlay box
 * also decides whether the other controls can be used.
 */
#include <korvane3/remixer/effects/attributes/KvOverlayAttributeComponent.h>

KvOverlayAttributeComponent::KvOverlayAttributeComponent (Attribute& a) : FoldingAttributeRow (a, true), picker (a.value.colour, true)
{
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

    // For other types the picker and its box aren't added to the row, but they are still loaded
    // and written back with the rest.
    if (a.type == ATTR_EDGE)
    {
        addDetail ("Colorize", picker, KvColorPicker::width);
        addControl (colorizeBox);
    }

    addDetail ("Opacity", opacity);
    KvOverlayAttributeComponent::loadDataFromEngine();
    KvOverlayAttributeComponent::setControlsEnabled (true);
}

void KvOverlayAttributeComponent::setControlsEnabled (bool shouldBe)
{
    AttributeRow::setControlsEnabled (shouldBe);

    // The details can be used only while the row can be edited and the overlay box is on.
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
    // Starts from a copy, so that fields without a control here, such as y, keep what they had.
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
    // Silent, because a click message would call write() a second time.
    if (source == &picker)
        colorizeBox.setToggleState (true, juce::dontSendNotification);

    write();
}

void KvOverlayAttributeComponent::placeControls (juce::Rectangle<int> column)
{
    constexpr int box = 14;
    // Must come first: the lines below move what the base class has placed. The overlay box takes
    // the label's left edge, and the label gives way by the box and the gap while its right edge
    // stays.
    FoldingAttributeRow::placeControls (column);
    overlayBox.setBounds (nameLabel.getX(), 2, box, box);
    nameLabel.setBounds (nameLabel.getBounds().withLeft (overlayBox.getRight() + gap));
    colorizeBox.setBounds (nameLabel.getX(), picker.getY(), box, box);
    placeSlider (opacity, opacity.getBounds());
}
