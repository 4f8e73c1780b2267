// Puts free bytes behind the last entry of a container, in place of those that are there: the package's information document.
#pragma once

#include <toolkit/toolkit.h>

struct QFFUserDataCreator
{
    // False, with nothing changed, when the file is no readable container.
    static bool AddUserData (const juce::File& container, std::unique_ptr<juce::InputStream> userData);
};
