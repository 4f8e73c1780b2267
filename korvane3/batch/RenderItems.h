// Renders items and shows what came of it. What would keep them from being rendered is told first.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

// Takes the items out of the list. The answer has those that are written; they are gone by then.
std::set<const KvBatchItemDS*> renderItems (KvBatchItems&, bool areOfBatchList);
