// A session that ends leaves no time for the question whether to save the batch list, and a crash none at all. So the list is put by at
// the end, and some seconds after each change, and the next start has it in the panel again, as unsaved as it was. It stays on the drive
// until the user has saved it or given it up.
#pragma once

#include <toolkit/toolkit.h>

void rescueBatchList();          // while the window still stands
void forgetRescuedBatchList();   // the list in the panel was saved, or another one took its place
void forgetRescuedBatchListOf (unsigned changes);    // the same, unless it has more of them by now. KvStateManager counts them
void renewRescuedBatchList();    // its items are others now, though the user has nothing new to save
void leaveBatchList();           // the user ends the program: what he didn't save now he doesn't want
bool isInPanelAndPutByIn (const juce::File&);
