// Puts a file that the user works with in place, whole or not at all. False, with a line in the log, when that failed: the old
// file is then as it was.
#pragma once

#include <toolkit/toolkit.h>

bool replaceStoredFile (const juce::File&, const juce::MemoryOutputStream& contents);
