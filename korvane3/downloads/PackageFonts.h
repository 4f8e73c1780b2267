// Fonts for the user's other programs, which come with some packages.
#pragma once

#include <toolkit/toolkit.h>

// Asks for each, unless the user wants all. Message thread.
void installFontsOf (const juce::File& package);
