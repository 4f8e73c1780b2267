// Many drives have the same name, above all one and its backup. The number that a drive got when it was formatted tells them apart.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    // Of the drive that holds the file. Empty: nobody knows it, as with a server's.
    juce::String numberOfDrive (const juce::File&);

    // The system's links to all drives, called by their numbers. Only tests have others.
    juce::File& linksToDrives();
}
