// The cells of the batch list. Items from the browser can be dropped onto it, and its own ones in another place.
#pragma once

#include <widgetry/grid/ComponentMatrix.h>

class KvBatchItemDS;

class BatchItemGrid : public ComponentMatrix, public juce::DragAndDropTarget, juce::Timer
{
public:
    std::function<void (const std::vector<KvBatchItemDS*>&)> onDrop;    // the items belong to the browser
    std::function<void()> onMove;
    bool isDraggedOver() const                                    { return dropIndex >= 0; }

    void paintOverChildren (juce::Graphics&) override;

    bool isInterestedInDragSource (const SourceDetails&) override;
    void itemDragEnter (const SourceDetails& details) override    { itemDragMove (details); }
    void itemDragMove (const SourceDetails&) override;
    void itemDragExit (const SourceDetails&) override;
    void itemDropped (const SourceDetails&) override;

private:
    bool isOwnDrag (const SourceDetails&) const;
    void timerCallback() override;

    int dropIndex = -1;                    // where dragged items would go; -1: nothing is dragged over the list
    bool isReordered = false;              // by the drag
};
