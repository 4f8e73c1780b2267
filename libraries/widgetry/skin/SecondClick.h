// Many click twice on any entry or button. The first click closes the menu or the dialog, and the second one would change what lies below
// it, or answer the next question, which comes in the same place.
#pragma once

#include <toolkit/toolkit.h>

namespace SecondClick
{
    void swallowAfter (juce::Component& menu);             // from the moment in which a click closes it
    void swallowBelow (const juce::Component& dialog);     // that closes now
    void swallowOn (juce::Component& dialog);              // that comes now
}
