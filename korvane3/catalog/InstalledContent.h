// Whether an item's preview lies where the catalog says.
#pragma once

#include <korvane3/data/KvBatchItemDS.h>

namespace Utilities
{
    // Keeps the file and how it plays in the item's record when it is there.
    bool doesContentsExists (KvBatchItemDS&);
}
