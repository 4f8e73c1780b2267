/*
 * Takes drops from the browser and moves the list's own cells. While something is dragged over it,
 * dropIndex is 0 or more, which starts the marking in paintOverChildren. Leaving or dropping sets
 * it back to -1 and stops the scroll timer.
 */
#include <korvane3/batch/BatchItemCell.h>
#include <korvane3/batch/BatchItemGrid.h>
#include <korvane3/browser/grid/DraggedItems.h>
#include <widgetry/skin/SkinSelector.h>

bool BatchItemGrid::isOwnDrag (const SourceDetails& details) const
{
    // The description alone would also fit a cell of another grid, so the source has to lie within
    // this one.
    return details.description == KvBatchItemCell::dragDescription && isParentOf (details.sourceComponent);
}

bool BatchItemGrid::isInterestedInDragSource (const SourceDetails& details)
{
    return details.description == KvItemDropData::dragDescription || isOwnDrag (details);
}

void BatchItemGrid::itemDragMove (const SourceDetails& details)
{
    isReordered = isOwnDrag (details);
    dropIndex = getDropIndex (details.localPosition);
    startTimer (50);    // the list scrolls while the mouse waits at its end
    getParentComponent()->repaint();
}

void BatchItemGrid::timerCallback()
{
    auto& viewport = *getViewport();
    const auto mouse = viewport.getMouseXYRelative();

    if (viewport.autoScroll (mouse.x, mouse.y, 20, 8))
    {
        // Scrolling moves the cells under a resting mouse without a new itemDragMove, so the index
        // is worked out again.
        dropIndex = getDropIndex (getMouseXYRelative());
        repaint();
    }
}

void BatchItemGrid::itemDragExit (const SourceDetails&)
{
    dropIndex = -1;
    stopTimer();
    getParentComponent()->repaint();
}

void BatchItemGrid::itemDropped (const SourceDetails& details)
{
    // Kept first, as itemDragExit sets dropIndex to -1.
    const int index = dropIndex;
    itemDragExit (details);

    if (isOwnDrag (details))
    {
        // The whole selection moves, not just the cell under the mouse.
        if (const auto selected = getSelectedCell(); moveCells ({ selected.begin(), selected.end() }, index))
            onMove();

        return;
    }

    auto* source = dynamic_cast<KvItemDropData*> (details.sourceComponent.get());
    const auto dropped = source != nullptr ? source->getSelectedItems() : std::vector<KvBatchItemDS*>();

    if (dropped.empty())
        juce::Logger::writeToLog ("Selected Items is zero");

    onDrop (dropped);
}

void BatchItemGrid::paintOverChildren (juce::Graphics& g)
{
    ComponentMatrix::paintOverChildren (g);

    if (dropIndex < 0)
        return;

    g.setColour (SkinSelector::getSkinInstance().getBatchItemBorderSelectedColour());

    // Browser items get a frame around the visible part, since onDrop isn't given an index.
    if (isReordered)
        g.fillRect (getDropMark (dropIndex));
    else
        g.drawRect (getAreaInView().getIntersection (getLocalBounds()), 2);
}
