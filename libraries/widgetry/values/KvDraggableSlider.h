// A number and a slider for the same value. Change listeners learn of the end of each change by the user, or of every step.
#pragma once

#include <widgetry/values/KvDraggableLabel.h>
#include <widgetry/values/KvSlider.h>

class KvDraggableSlider : public juce::Component, public juce::ChangeBroadcaster, juce::ChangeListener,
    MessageBroadcaster<ValueChangeMessage>::Listener
{
public:
    // Rotary goes round without an end and shows whole numbers.
    KvDraggableSlider (const juce::String& name, double value, juce::Slider::SliderStyle);

    void setValue (double);                                   // tells nobody
    double getValue() const                                   { return label.getValue(); }
    void setMinimum (double);
    void setMaximum (double);
    void setDelta (double);
    void setLabelWidth (int width);
    void ShouldSendMessageOnDragging (bool);

    // Of three values: the outer two, between which the value stays.
    double GetMinValue() const                                { return slider.getMinValue(); }
    double GetMaxValue() const                                { return slider.getMaxValue(); }
    void SetMinValue (double, juce::NotificationType);
    void SetMaxValue (double, juce::NotificationType);

    KvDraggableLabel& getLabel()                              { return label; }     // for its decimals, prefix, font and tool tip

    void resized() override;

private:
    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void changeListenerCallback (const ValueChangeMessage&) override;
    void setRange (double minimum, double maximum);

    KvDraggableLabel label;
    KvSlider slider { "Edge Slider" };
    int labelWidth = 50;
    double delta = 0;                                         // of the slider; 0: it moves freely
    bool tellsEveryStep = false;
};
