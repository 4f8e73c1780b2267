// Edits the levels of a channel: the brightest and the darkest value that are told apart, and the gamma between them. The slider
// has the bright end on the left.
#pragma once

#include <korvane3/remixer/effects/attributes/FoldingAttributeRow.h>
#include <widgetry/values/KvDraggableLabel.h>
#include <widgetry/values/KvSlider.h>

class KvMinMaxThreeDLevelComponent : public FoldingAttributeRow, juce::ChangeListener, MessageBroadcaster<ValueChangeMessage>::Listener
{
public:
    explicit KvMinMaxThreeDLevelComponent (Attribute&);

    void loadDataFromEngine() override;

private:
    void changeListenerCallback (const ValueChangeMessage&) override;
    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void placeControls (juce::Rectangle<int>) override;

    KvSlider slider { "Levels" };
    KvDraggableLabel high { "High", 255 }, mid { "Mid", 1 }, low { "Low", 0 };
};
