// Puts free bytes behind the last entry of a container, in place of those that are there: the package's information document.
#pragma once

#include <toolkit/toolkit.h>

struct QFFUserDataCreator
{
    static constexpr size_t largest = 1 << 20;    // it is read with each look at the package, and has some lines

    // False, with nothing changed, when the file is no readable container, or the document is larger than that.
    static bool AddUserData (const juce::File& container, std::unique_ptr<juce::InputStream> userData);
};
