// Opens pictures in the program that the user edits them with. The first time it is asked for.
#pragma once

#include <toolkit/toolkit.h>

// Asks for the disc until the file is found there, or the user gives up.
void openInExternalEditor (const std::function<juce::File()>& findFile, const juce::String& disc);
