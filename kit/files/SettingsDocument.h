// The document of a settings file. From one that was damaged the user gets back what the program wrote there last, and paths lead to where
// his places are now, if it was written with those that it had then (see PlacesOfUser).
#pragma once

#include <toolkit/toolkit.h>

std::unique_ptr<juce::XmlElement> readSettingsDocument (const juce::File&);    // null: there is none, and a damaged one is set aside
