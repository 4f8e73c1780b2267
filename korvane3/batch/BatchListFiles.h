// A long batch list is written while the user goes on. Whatever would lose the list, or needs its file, waits for that first.
#pragma once

#include <toolkit/toolkit.h>

bool finishSavingBatchList();    // false: it couldn't be written. The user has been told, and the list is unsaved again. Message thread
void continueBatchList (const juce::File&, juce::Time lastSeen);    // what others wrote there since isn't replaced unasked
