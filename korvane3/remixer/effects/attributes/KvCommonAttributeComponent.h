// Edits a parameter with one usual control: a number, a choice, a colour, or on and off. Any other kind shows its name alone.
#pragma once

#include <korvane3/remixer/effects/attributes/AttributeRow.h>

class KvCommonAttributeComponent : public AttributeRow, juce::ChangeListener
{
public:
    explicit KvCommonAttributeComponent (Attribute&);

    int getComponentHeight() const override;
    void loadDataFromEngine() override;

private:
    struct Control
    {
        std::unique_ptr<juce::Component> component;
        std::function<void (const KeyValueObj&)> show;          // without telling anybody
        std::function<KeyValueObj()> value;
        int width = 0, height = AttributeRow::controlHeight;    // without a width it fills the column
    };

    Control makeControl();
    Control makeNumber();
    Control makeChoice();
    Control makeTickBox();
    Control makeColour();

    bool isDial() const    { return attribute.type == ATTR_SLIDER && attribute.units == AttributeUnits::degrees; }
    void changeListenerCallback (juce::ChangeBroadcaster*) override    { setValue (control.value()); }
    void placeControls (juce::Rectangle<int>) override;

    Control control;
};
