// Exports one still at once, or prepares it for the batch list, in a dialog.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

namespace QuickExport
{
    void show (const KvBatchItemDS& listed);    // from the browser: it gets the user's defaults
    void edit (KvBatchItemDS&);                 // of the batch list
}
