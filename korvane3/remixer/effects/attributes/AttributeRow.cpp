#include <korvane3/remixer/effects/attributes/AttributeRow.h>
#include <widgetry/values/KvDraggableSlider.h>

AttributeRow::AttributeRow (Attribute& a) : KvAttributeComponent (a), nameLabel (a.name)
{
    setInterceptsMouseClicks (false, true);
    addAndMakeVisible (nameLabel);
    addChildComponent (note);
    note.setInterceptsMouseClicks (true, false);    // for its tip
}

void AttributeRow::addControl (juce::Component& control)
{
    controls.push_back (&control);
    addAndMakeVisible (control);
    control.setEnabled (canBeEdited());
}

void AttributeRow::setControlsEnabled (bool shouldBe)
{
    KvAttributeComponent::setControlsEnabled (shouldBe);

    for (auto* control : controls)
        control->setEnabled (canBeEdited());
}

void AttributeRow::setNote (const juce::String& text, const juce::String& tip)
{
    note.setText (text, juce::dontSendNotification);
    note.setTooltip (tip);
    note.setVisible (text.isNotEmpty());
}

void AttributeRow::placeSlider (KvDraggableSlider& slider, juce::Rectangle<int> area)
{
    slider.setBounds (area);
    slider.setLabelWidth (juce::roundToInt (area.getWidth() * 0.4));
}

void AttributeRow::paint (juce::Graphics& g)
{
    g.setColour (SkinSelector::getSkinInstance().getLinesDrawnColour());
    g.fillRect (getWidth() / 2, 0, 1, getHeight());
}

void AttributeRow::resized()
{
    constexpr int roomOfTickBox = 18;
    const int left = controlsLeft (getWidth());
    nameLabel.setBounds (startPosition, 2, juce::jmax (0, getWidth() / 2 - startPosition), controlHeight);
    note.setBounds (getLocalBounds().withTrimmedLeft (left + roomOfTickBox).withHeight (rowHeight));
    placeControls (getLocalBounds().withTrimmedLeft (left).withTrimmedRight (5));
}
