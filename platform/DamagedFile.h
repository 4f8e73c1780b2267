// A file of the user's that can't be read: what is written next would take its place.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    juce::File nameOfDamaged (const juce::File&);    // that nothing has yet
    void setAside (const juce::File&);               // keeps it under that name. The log says which

    // What tells the user of them, on whichever thread finds one; of those that were set aside before at once. The main program and the
    // download manager have it.
    void onSetAside (std::function<void (const juce::File& file, const juce::File& kept)>);
}
