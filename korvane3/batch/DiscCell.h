// A disc that items of the batch list need, in the view that shows what to have at hand for a render.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <widgetry/grid/MatrixCell.h>

class KvDiscItemCell : public MatrixCell
{
public:
    // With the first item that lies on the disc.
    explicit KvDiscItemCell (const KvBatchItemDS& item);

    static juce::String getDiscOf (const KvBatchItemDS&);      // empty: the item needs none
    const juce::String& getDiscId() const                      { return discId; }
    void countItem()                                           { ++numItems; }

    std::function<void()> onSelectionChange;
    void select (bool isOneOfSeveral) override                 { MatrixCell::select (isOneOfSeveral); onSelectionChange(); }
    void deselect() override                                   { MatrixCell::deselect(); onSelectionChange(); }

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override          { sendSynchronousChangeMessage ({ this, MatrixCellMessage::pressed }); }
    void mouseUp (const juce::MouseEvent&) override            { sendSynchronousChangeMessage ({ this, MatrixCellMessage::released }); }

private:
    const juce::String discId, title;
    const juce::Image picture;                                 // none: the volume came without
    int numItems = 0;
};
