// A session that ends leaves no time for the question whether to save the batch list. The list is put by, and the next start has it
// in the panel again, as unsaved as it was.
#pragma once

void rescueBatchList();    // while the window still stands
