// Edits a point, or two numbers that can be kept in proportion.
#pragma once

#include <korvane3/remixer/effects/NumberPair.h>
#include <korvane3/remixer/effects/attributes/AttributeRow.h>

class KvPositionAttributeComponent : public AttributeRow, juce::ChangeListener
{
public:
    explicit KvPositionAttributeComponent (Attribute&);

    void loadDataFromEngine() override;

private:
    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void placeControls (juce::Rectangle<int> column) override    { numbers.setBounds (column.withTrimmedTop (2)); }

    NumberPair numbers;
};
