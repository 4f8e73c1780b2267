// A window put together from the finished images, as the program does it: the skin's preview, and a look at whether all fits.
#pragma once

#include <makeskin/Recipe.h>

juce::Image drawSampleWindow (const juce::File& skinFolder, const Palette&, const Icons&, const Scenes&);
