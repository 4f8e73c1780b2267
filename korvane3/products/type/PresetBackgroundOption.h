// Options of a preset, as a group on a page. This one chooses what lies behind the picture by which the preset is shown. Nothing in the
// program calls this.
#pragma once

#include <kit/colours/RGBColorPickerButton.h>
#include <widgetry/text/SkinCaption.h>

class LYPresetComp : public juce::Component
{
public:
    virtual int GetComponentHeight() const = 0;
};

class BackGroundOptionComp : public LYPresetComp
{
public:
    BackGroundOptionComp (juce::Colour custom, int option);    // as a preset has them

    int GetComponentHeight() const override    { return 91; }

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    SkinCaption setBackground { "Set Background", SkinColour::PlayerTextColour },
        chooseColour { "Choose Color", SkinColour::PlayerTextColour };
    juce::ComboBox background { "BackGroundCombo" };
    RGBColorPickerButton picker { juce::Colour (127, 127, 127) };
};
