// What every view of the browser offers that shows items: grid, detailed list, list of songs. Rows count from 0.
#pragma once

#include <toolkit/toolkit.h>

class KvBatchItemDS;

// Items of which the user selects some, in the browser or in the batch list.
class SelectableItems
{
public:
    virtual ~SelectableItems() = default;

    virtual int getNumOfItems() = 0;
    virtual int getNumSelectedItems() = 0;
    virtual void selectAllItems() = 0;
    virtual void deselectAllItems() = 0;
};

class KvItemPreview : public SelectableItems
{
public:
    virtual KvBatchItemDS* getDataForItem (int row) = 0;                  // null: no such item
    virtual std::vector<KvBatchItemDS*> getDataForAllItems() = 0;         // the view's own, as in all lists here

    virtual juce::SparseSet<int> getSelectedItemsIndices() = 0;
    virtual std::vector<KvBatchItemDS*> getSelectedItemsData() = 0;

    virtual void clearBrowser() = 0;
};
