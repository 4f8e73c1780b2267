// A temporary file that the user opens in another program. It goes when this one ends, but for what he has saved there.
#pragma once

#include <toolkit/toolkit.h>

// `write` fills the new file, or moves one there. No file: it couldn't.
juce::File makeFileForOtherProgram (const juce::String& name, const std::function<bool (const juce::File&)>& write);
