#pragma once

#include <toolkit/toolkit.h>

// For a text that the user didn't write, and is to read: as much of it as a window shows at once. The end says that there is more.
juce::String asMuchAsCanBeShown (const juce::String&);
