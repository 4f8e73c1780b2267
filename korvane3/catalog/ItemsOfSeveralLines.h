// What concerns the items of several product lines at once.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/ProductTabInfo.h>

namespace KvFacadeUtils
{
    // By line, then in the order of the catalog: volumes by number, items by disc. What the catalog doesn't know goes last.
    void sortBatchItems (KvBatchItems&);

    // The items that match the text of the browser's search box, in a node of the tree or else in what is in view; null without a
    // text. A line that can't show the result itself has it shown as one of the user's lists.
    std::unique_ptr<KvBatchItems> getItemsHavingKeywords (const juce::String& text, const ProductTabInfo* = nullptr);
}
