/*
 * Ties a draggable number and a slider together, so that a change by the user in one is copied to
 * the other and then passed on to change listeners. The copying uses setters that notify nobody,
 * which keeps the two from answering each other endlessly. The label holds the value that
 * getValue() returns; the slider may show it fitted to its range and step.
 */
#include <widgetry/values/KvDraggableSlider.h>

using juce::Slider;

KvDraggableSlider::KvDraggableSlider (const juce::String& name, double value, Slider::SliderStyle style) : label (name, value)
{
    slider.setSliderStyle (style);
    slider.setTextBoxStyle (Slider::NoTextBox, false, 0, 0);
    // The range has to stand before setValue() below, as a Slider forces its value into it.
    slider.setRange (label.getMinimum(), label.getMaximum());

    if (style == Slider::Rotary)
    {
        slider.setRotaryParameters (0, juce::MathConstants<float>::twoPi, false);
        label.setNumOfDecimalPlaces (0);
        label.setWrapsAround (true);
    }

    // The outer thumbs go to the ends first, since the middle value is held between them.
    if (slider.isThreeValue())
        slider.setMinAndMaxValues (label.getMinimum(), label.getMaximum(), juce::dontSendNotification);

    setValue (value);
    label.addChangeListener (this);
    slider.addChangeListener (this);
    addAndMakeVisible (label);
    addAndMakeVisible (slider);
}

void KvDraggableSlider::setValue (double value)
{
    label.setValue (value);
    slider.setValue (value, juce::dontSendNotification);
}

void KvDraggableSlider::setMinimum (double minimum)
{
    label.setMinimum (minimum);
    // The other end stays as it is, and a range must not be empty or reversed. To go from 0..10 to
    // 20..30, set the maximum first.
    setRange (minimum, slider.getMaximum());
}

void KvDraggableSlider::setMaximum (double maximum)
{
    label.setMaximum (maximum);
    setRange (slider.getMinimum(), maximum);
}

void KvDraggableSlider::setDelta (double d)
{
    label.setDelta (d);
    delta = d;
    setRange (slider.getMinimum(), slider.getMaximum());
}

// With a step as large as its range it would have two places only.
void KvDraggableSlider::setRange (double minimum, double maximum)
{
    // A delta of 1 in a range of 0 to 1 makes the slider move freely, while the label still steps
    // by 1.
    slider.setRange (minimum, maximum, delta < maximum - minimum ? delta : 0);
}

void KvDraggableSlider::SetMinValue (double value, juce::NotificationType notification)
{
    // The label's limit follows the outer thumb, but the slider's range stays. Change listeners of
    // this component aren't told, whatever the notification.
    label.setMinimum (value);
    slider.setMinValue (value, notification);
}

void KvDraggableSlider::SetMaxValue (double value, juce::NotificationType notification)
{
    label.setMaximum (value);
    slider.setMaxValue (value, notification);
}

void KvDraggableSlider::setLabelWidth (int width)
{
    labelWidth = width;
    resized();
}

void KvDraggableSlider::ShouldSendMessageOnDragging (bool should)
{
    tellsEveryStep = should;
    slider.ShouldSendMessageOnDragging (should);
}

void KvDraggableSlider::resized()
{
    constexpr int gap = 5, labelHeight = 15, knobSize = 29;
    const bool isRotary = slider.isRotary();
    const int sliderHeight = slider.isThreeValue() ? 16 : 10;
    auto area = getLocalBounds();
    label.setBounds (area.removeFromLeft (labelWidth).withSizeKeepingCentre (labelWidth, labelHeight));
    area.removeFromLeft (isRotary ? 2 * gap : gap);
    slider.setBounds (isRotary ? area.withSize (knobSize, knobSize)
                               : area.withSizeKeepingCentre (area.getWidth(), sliderHeight).translated (0, 2));
}

void KvDraggableSlider::changeListenerCallback (juce::ChangeBroadcaster*)
{
    slider.setValue (label.getValue(), juce::dontSendNotification);

    // Steps of a label drag arrive with the button down and are dropped here unless wanted;
    // typing, key steps and the end of a drag pass.
    if (tellsEveryStep || ! label.isMouseButtonDown())
        sendChangeMessage();
}

void KvDraggableSlider::changeListenerCallback (const ValueChangeMessage& message)
{
    // Dragging an outer thumb moves the limits of the number as well.
    if (slider.isThreeValue())
    {
        label.setMinimum (slider.getMinValue());
        label.setMaximum (slider.getMaxValue());
    }

    label.setValue (slider.getValue());

    if (message.notifyListeners)
        sendChangeMessage();
}
