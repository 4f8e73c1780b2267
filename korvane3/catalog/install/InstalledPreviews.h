// Whether an item's preview lies where the catalog says.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

namespace Utilities
{
    // Keeps the file and how it plays in the item's record when it is there. For many items of a volume ask once where its
    // previews are installed.
    bool doesContentsExists (KvBatchItemDS&);
    bool doesContentsExists (KvBatchItemDS&, const juce::String& folder, PlayOption);

    // For items that are kept while volumes come, go or move: records and settings get the previews that are there now.
    void findPreviewsAgain (const std::vector<KvBatchItemDS*>&);

    // Set by the batch list, which knows items that it can't show before their product is installed. The others get their previews.
    inline std::function<void()> showItemsInstalledSince;
}
