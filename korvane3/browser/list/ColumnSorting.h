// Sorts the browser's items as their column headings ask.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

namespace BrowserUtilities
{
    // By the texts under this title, lengths and sizes by their value. Equal items keep their order, and an entry ".." its place at
    // the top.
    void sortOnColumnClicked (KvBatchItems&, const juce::String& columnTitle, bool forwards);
}
