// Reads an effect from a file. One that this program doesn't know, such as that of a plug-in that was removed, draws nothing and is
// written back as it was, so that it works again once the plug-in is there.
#pragma once

#include <motionstage/effects/Effect.h>

std::unique_ptr<Effect> readEffect (const juce::XmlElement&);       // null for what is no effect

// Those that are added to a layer, or to a text, which has some already. Of too many, those that are off are left out first.
std::vector<std::unique_ptr<Effect>> readEffects (const juce::XmlElement& list, int present = 0);

// The text of a document with effects. Looks of strangers can have so many unknown ones that nobody could read it again: then only their
// names are left of them.
juce::String textToReadAgain (juce::XmlElement);
