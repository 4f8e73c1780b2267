// Renders items and shows what came of it. What would keep them from being rendered is told first.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

// Takes the items out of the list. True: all of them are written.
bool renderItems (KvBatchItems&, bool areOfBatchList);
