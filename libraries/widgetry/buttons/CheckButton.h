// A check box or radio button for dialogs. Return belongs to their default button, so only the space bar switches it.
#pragma once

#include <toolkit/toolkit.h>

struct CheckButton : juce::ToggleButton
{
    using ToggleButton::ToggleButton;
    bool keyPressed (const juce::KeyPress&) override    { return false; }
};

// Of tool bars, and of forms with fields: its caption stands closer to it.
struct FormCheckButton : CheckButton
{
    using CheckButton::CheckButton;
};
