// What every view of the browser offers that shows items: grid, detailed list, list of songs. Rows count from 0.
#pragma once

#include <toolkit/toolkit.h>

class KvBatchItemDS;

class KvItemPreview
{
public:
    virtual ~KvItemPreview() = default;

    virtual int getNumOfItems() = 0;
    virtual KvBatchItemDS* getDataForItem (int row) = 0;                  // null: no such item
    virtual std::vector<KvBatchItemDS*> getDataForAllItems() = 0;         // the view's own, as in all lists here

    virtual int getNumSelectedItems() = 0;
    virtual juce::SparseSet<int> getSelectedItemsIndices() = 0;
    virtual std::vector<KvBatchItemDS*> getSelectedItemsData() = 0;
    virtual void selectAllItems() = 0;
    virtual void deselectAllItems() = 0;

    virtual void clearBrowser() = 0;
    virtual void DeleteSelectedCells (bool) {}
};
