// The document of a settings file. From one that was damaged the user gets back what the program wrote there last, and paths lead to where
// his places are now, if it was written with those that it had then (see PlacesOfUser).
#pragma once

#include <toolkit/toolkit.h>

// Null: there is none, and a damaged one is set aside. `homeBefore` is the home for which it was written, where it says so.
std::unique_ptr<juce::XmlElement> readSettingsDocument (const juce::File&, juce::String* homeBefore = nullptr);
