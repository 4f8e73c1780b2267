// Edits a parameter that is switched on and off and has an opacity, and perhaps a colour to be tinted with.
#pragma once

#include <kit/colours/ColourPicker.h>
#include <korvane3/remixer/effects/attributes/FoldingAttributeRow.h>
#include <widgetry/values/KvDraggableSlider.h>

class KvOverlayAttributeComponent : public FoldingAttributeRow, juce::ChangeListener
{
public:
    explicit KvOverlayAttributeComponent (Attribute&);

    void setControlsEnabled (bool) override;
    void loadDataFromEngine() override;

private:
    void write();
    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void placeControls (juce::Rectangle<int>) override;

    juce::ToggleButton overlayBox { "enableAttribute" }, colorizeBox { "enableColourize" };
    KvColorPicker picker;
    KvDraggableSlider opacity { "Slider", 0, juce::Slider::LinearHorizontal };
};
