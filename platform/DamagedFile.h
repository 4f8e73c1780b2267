// A file of the user's that can't be read: what is written next would take its place.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    void setAside (const juce::File&);    // keeps it under another name, and the log says which
}
