// Opens the wizard of a product line for the selected item. The wizard works on a copy, which its last page hands to the batch list.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

namespace WzrdManager
{
    void showWizardDialog();

    // The copy with all its settings; null, once the user knows why, when no wizard can work on the selected item.
    std::unique_ptr<KvBatchItemDS> initialiseWizardItem();
}
