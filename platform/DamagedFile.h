// A file of the user's that can't be read: what is written next would take its place.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    juce::File nameOfDamaged (const juce::File&);    // that nothing has yet
    void setAside (const juce::File&);               // keeps it under that name, and the log says which
}
