// Edits a stop of a gradient: its colour, and whether the colour goes on evenly to the next stop.
#pragma once

#include <kit/colours/ColourPicker.h>
#include <korvane3/remixer/effects/attributes/AttributeRow.h>

class ColorSwatchAttributeComp : public AttributeRow, juce::ChangeListener
{
public:
    explicit ColorSwatchAttributeComp (Attribute&);

    void loadDataFromEngine() override;

private:
    void changeListenerCallback (juce::ChangeBroadcaster*) override    { write(); }
    void write()    { setValue ({ swatch.getColour(), solidBandToggle.getToggleState() }); }
    void placeControls (juce::Rectangle<int>) override;

    KvColorPicker swatch;
    KvImageToggleButton solidBandToggle { "Solid Band On/Off" };
};
