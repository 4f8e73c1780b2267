// Renders items and shows what came of it. What would keep them from being rendered is told first.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

bool renderItems (KvBatchItems&, bool areOfBatchList);    // true: all of them are written
