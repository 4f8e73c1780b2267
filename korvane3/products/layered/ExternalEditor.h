// Opens pictures in a program that the user edits them with.
#pragma once

#include <toolkit/toolkit.h>

// Asks for the disc until the file is found there, or the user gives up. Without an editor it is the preferred one; the first time he
// chooses that.
void openInExternalEditor (const std::function<juce::File()>& findFile, const juce::String& disc, const juce::File& editor = {});
