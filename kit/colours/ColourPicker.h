// A colour with its two ways to choose another: the chooser and the eye dropper. Change listeners learn of every colour that the
// user sets, with a preview also while the chooser is open.
#pragma once

#include <kit/colours/RGBColorPickerButton.h>
#include <widgetry/buttons/KvImageToggleButton.h>

class KvColorPicker : public juce::Component, public juce::ChangeBroadcaster, juce::ChangeListener
{
public:
    static constexpr int width = 46, height = 14;

    KvColorPicker (juce::Colour, bool preview);

    juce::Colour getColour() const           { return swatchButton.getColour(); }
    void setColour (juce::Colour colour)     { swatchButton.setCurrentColor (colour); }      // tells nobody

    void resized() override;

private:
    void showEyeDropper();
    void changeListenerCallback (juce::ChangeBroadcaster*) override    { sendSynchronousChangeMessage(); }

    RGBColorPickerButton swatchButton;
    KvImageToggleButton eyeDropperButton { "ColorPicker Btn" };
};
