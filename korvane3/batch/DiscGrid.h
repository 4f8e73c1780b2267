// The discs that the items of the batch list need, each with the number of its items.
#pragma once

#include <korvane3/batch/DiscCell.h>
#include <widgetry/grid/ComponentMatrix.h>

class DiscGrid : public ComponentMatrix
{
public:
    void show (const std::vector<KvBatchItemDS*>&);
    void selectDisc (const juce::String& discId);                           // alone
    std::vector<KvBatchItemDS*> getSelected (std::vector<KvBatchItemDS*>) const;    // of these items those on selected discs

    std::function<void()> onSelectionChange;
};
