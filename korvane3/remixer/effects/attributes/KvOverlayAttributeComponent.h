// Edits a parameter that is switched on and off and has an opacity, and perhaps a colour to be tinted with. The rows below its
// name fold away.
#pragma once

#include <kit/colours/KvColorPicker.h>
#include <korvane3/remixer/effects/PanelButtons.h>
#include <korvane3/remixer/effects/attributes/AttributeRow.h>
#include <widgetry/values/KvDraggableSlider.h>

class KvOverlayAttributeComponent : public AttributeRow, juce::ChangeListener
{
public:
    explicit KvOverlayAttributeComponent (Attribute&);

    int getComponentHeight() const override;
    void setControlsEnabled (bool) override;
    void loadDataFromEngine() override;

    void paint (juce::Graphics&) override;

private:
    bool hasColour() const    { return attribute.type == ATTR_EDGE; }
    void write();
    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void placeControls (juce::Rectangle<int>) override;

    FoldButton foldButton { "toggleAttributes" };
    juce::ToggleButton overlayBox { "enableAttribute" }, colorizeBox { "enableColourize" };
    SkinCaption colorizeLabel { "Colorize" }, opacityLabel { "Opacity" };
    KvColorPicker picker;
    KvDraggableSlider opacity { "Slider", 0, juce::Slider::LinearHorizontal };
};
