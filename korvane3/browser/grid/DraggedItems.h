// What can be dragged to the batch list. The source of a drag that says "Batch Item Dropped" is one.
#pragma once

#include <toolkit/toolkit.h>

class KvBatchItemDS;

class KvItemDropData
{
public:
    static constexpr auto dragDescription = "Batch Item Dropped";

    virtual ~KvItemDropData() = default;
    virtual std::vector<KvBatchItemDS*> getSelectedItems() = 0;    // the source's own: copy what is kept
};
