// Edits a range of numbers, and the one inside it that random choices start from.
#pragma once

#include <korvane3/remixer/effects/attributes/AttributeRow.h>
#include <widgetry/values/KvDraggableSlider.h>

class KvMinMaxThreeDAttributeComponent : public AttributeRow, juce::ChangeListener
{
public:
    explicit KvMinMaxThreeDAttributeComponent (Attribute&);

    int getComponentHeight() const override    { return 29; }
    void loadDataFromEngine() override;

private:
    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void placeControls (juce::Rectangle<int>) override;

    KvDraggableSlider slider { "Slider", 0, juce::Slider::ThreeValueHorizontal };
};
