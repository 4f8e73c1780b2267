// Finds readers whose work grows faster than what they are given: a document of some megabytes would hang the program.
#pragma once

#include <fuzz/Readers.h>

// Repeats each element of the reader's samples, and lengthens each value, up to 4 MB. Tells what took longer than a second and a half.
void measureGrowth (const Reader&, const juce::File& folder);
