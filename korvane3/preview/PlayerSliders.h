// The sliders of players. Players set their callbacks; a PlayerLookAndFeel draws them.
#pragma once

#include <toolkit/toolkit.h>

class PlayerSlider : public juce::Slider
{
public:
    explicit PlayerSlider (const juce::String& name) : Slider (LinearHorizontal, NoTextBox)
    {
        setName (name);
        setScrollWheelEnabled (false);
        setMouseCursor (juce::MouseCursor::PointingHandCursor);
    }
};

class VolumeSlider : public PlayerSlider
{
public:
    VolumeSlider() : PlayerSlider ("Volume")
    {
        setRange (0, 1);
        setValue (0.5, juce::dontSendNotification);
    }
};
