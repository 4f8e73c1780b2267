// Lists the updates that were found, with a tick box for the software and one for the products.
#pragma once

#include <fetchwarden/UpdateJob.h>

struct DMDialogWindow
{
    struct Row
    {
        enum Kind { software, allProducts, productLine, product } kind;
        juce::String label;
    };

    static std::vector<Row> describe (const std::vector<ItemData>& updates);

    // True for OK. The boxes set the job's choices.
    static bool CreateDMComponent (DMUpdatesDataManager&);
};
