/*
 * Puts a range and a value inside it on a three-thumb slider. The attribute keeps the low end in
 * x, the high end in y and the value in z; moving one thumb writes all three back.
 */
#include <korvane3/remixer/effects/attributes/KvMinMaxThreeDAttributeComponent.h>

// The range that stands in the attribute now is what the slider offers.
KvMinMaxThreeDAttributeComponent::KvMinMaxThreeDAttributeComponent (Attribute& a) : AttributeRow (a)
{
    slider.setMinimum (a.value.x);
    slider.setMaximum (a.value.y);
    slider.ShouldSendMessageOnDragging (true);
    slider.addChangeListener (this);
    addControl (slider);
    KvMinMaxThreeDAttributeComponent::loadDataFromEngine();
}

void KvMinMaxThreeDAttributeComponent::loadDataFromEngine()
{
    // The ends go in silently and before the value, so that it is placed between its own ends.
    slider.SetMinValue (attribute.value.x, juce::dontSendNotification);
    slider.SetMaxValue (attribute.value.y, juce::dontSendNotification);

    if (slider.getValue() != attribute.value.z)
        slider.setValue (attribute.value.z);
}

void KvMinMaxThreeDAttributeComponent::changeListenerCallback (juce::ChangeBroadcaster*)
{
    setValue ({ slider.GetMinValue(), slider.GetMaxValue(), slider.getValue() });
}

void KvMinMaxThreeDAttributeComponent::placeControls (juce::Rectangle<int> column)
{
    nameLabel.setCentrePosition (nameLabel.getBounds().getCentreX(), getHeight() / 2);
    placeSlider (slider, column.withSizeKeepingCentre (column.getWidth(), 24));
}
