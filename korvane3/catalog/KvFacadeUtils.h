// What concerns the items of several product lines at once.
#pragma once

#include <korvane3/data/KvBatchItemDS.h>

namespace KvFacadeUtils
{
    // By line, then in the order of the catalog: volumes by number, items by disc. What the catalog doesn't know goes last.
    void sortBatchItems (KvBatchItems&);
}
