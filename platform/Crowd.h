// In a shared folder one file can have hundreds of thousands of names, which somebody has laid there within seconds. To look into each would
// keep the program busy for minutes.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    // A file of his that others can write may have got further names from them.
    bool isNamedByUser (const juce::File&);

    // Of very many files, those of other users count only up to a number that no library has, and each of theirs under a few names. Who has
    // laid thousands there keeps out none of those who have few.
    void leaveOutCrowd (std::vector<juce::File>&, size_t mostOfOthers = 20000);
}
