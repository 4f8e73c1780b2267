// The entry ".." that heads an open folder and leads out of it. Where to is up to its line: KvFacade::openItem.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

namespace ParentEntry
{
    inline constexpr auto id = "..";

    inline bool is (const KvProductData& record)    { return record.getItemID() == id; }
    inline bool is (const KvBatchItemDS* item)      { return item != nullptr && item->productData != nullptr && is (*item->productData); }

    // With a record of the line that lists it.
    std::unique_ptr<KvBatchItemDS> make (ProductTypes line, std::unique_ptr<KvProductData>);
}
