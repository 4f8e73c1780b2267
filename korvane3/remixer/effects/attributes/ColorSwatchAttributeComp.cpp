/*
 * Couples a colour picker and a toggle into one editor whose two controls are written together: a
 * change of either sends both through setValue, so neither part of the stored value is lost.
 * Reading goes the other way, in loadDataFromEngine.
 */
#include <korvane3/remixer/effects/attributes/ColorSwatchAttributeComp.h>

ColorSwatchAttributeComp::ColorSwatchAttributeComp (Attribute& a) : AttributeRow (a), swatch (a.value.colour, true)
{
    swatch.addChangeListener (this);
    addControl (swatch);

    solidBandToggle.setImages ({ "Solid_Fill_Off.png"_skin }, { "Solid_Fill_On.png"_skin });
    solidBandToggle.setTooltip ("Solid Color Band");
    solidBandToggle.onClick = [this] { write(); };
    addControl (solidBandToggle);
    ColorSwatchAttributeComp::loadDataFromEngine();
}

void ColorSwatchAttributeComp::loadDataFromEngine()
{
    swatch.setColour (attribute.value.colour);
    // Silent, or showing the stored flag would run onClick and write it straight back.
    solidBandToggle.setToggleState (attribute.value.flag, juce::dontSendNotification);
}

void ColorSwatchAttributeComp::placeControls (juce::Rectangle<int> column)
{
    const auto picture = solidBandToggle.getNormalImage();
    swatch.setBounds (column.removeFromLeft (KvColorPicker::width).withSizeKeepingCentre (KvColorPicker::width, KvColorPicker::height));
    column.removeFromLeft (5);
    solidBandToggle.setBounds (column.removeFromLeft (picture.getWidth()).withSizeKeepingCentre (picture.getWidth(), picture.getHeight()));
}
