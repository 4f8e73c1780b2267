// The picture of an item whose settings were changed.
#pragma once

#include <vector>

class KvBatchItemDS;

// Whether it shows earlier settings, and those can be drawn.
bool isThumbnailOutdated (KvBatchItemDS&);

// Draws it anew when it is. False: something of it takes longer than the window waits, and can come later.
bool updateThumbnail (KvBatchItemDS&, int patienceMs = 3000);

// Whether the settings give it another shape than its own, or effects.
bool isShownOtherwise (const KvBatchItemDS&);

// Of items that were never in view. The window waits for so much work in all: the others stay without one until they are seen.
void loadThumbnails (const std::vector<KvBatchItemDS*>&, double secondsOfWork);
