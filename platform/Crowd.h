// In a shared folder one file can have hundreds of thousands of names, which somebody has laid there within seconds. To look into each would
// keep the program busy for minutes.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    // Of very many files, those of other users count only up to a number that no library has.
    void leaveOutCrowd (std::vector<juce::File>&);
}
