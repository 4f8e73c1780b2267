// A check box of a dialog. Return belongs to the dialog's default button, so only the space bar switches it.
#pragma once

#include <toolkit/toolkit.h>

struct CheckBox : juce::ToggleButton
{
    using ToggleButton::ToggleButton;
    bool keyPressed (const juce::KeyPress&) override    { return false; }
};
