// How the library browsers show each product until the user changes it.
#pragma once

#include <korvane3/preferences/GeneralPreferences.h>

void setBrowserDefaults (GeneralPreferences&);

int getNumberOfColumn (const juce::String& storedName);    // by which other versions know it; one that they lack has a higher one
