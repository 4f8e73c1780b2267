/*
 * Groups items by the id of the disc they need, with one cell for each id, and translates between
 * selected cells and items. Items that need no disc share the cell with the empty id. Set
 * onSelectionChange before calling show: each cell gets its own copy there and calls it without a
 * test for an empty function.
 */
#include <korvane3/batch/DiscGrid.h>

static KvDiscItemCell& asDisc (MatrixCell& cell)    { return static_cast<KvDiscItemCell&> (cell); }

void DiscGrid::show (const std::vector<KvBatchItemDS*>& items)
{
    const auto old = removeAllCells (true);
    std::map<juce::String, KvDiscItemCell*> cells;
    const Addition together (*this);

    for (auto* item : items)
    {
        // A new id gives a null entry, and the reference lets the assignment below fill it within
        // the map.
        auto& cell = cells[KvDiscItemCell::getDiscOf (*item)];

        if (cell == nullptr)
        {
            cell = &addCell (std::make_unique<KvDiscItemCell> (*item));
            cell->onSelectionChange = onSelectionChange;
        }

        cell->countItem();
    }
}

// When no cell has this id the selection stays as it was, since deselectAll runs only after a
// match.
void DiscGrid::selectDisc (const juce::String& discId)
{
    for (auto& cell : getAllCells())
    {
        if (asDisc (*cell).getDiscId() == discId)
        {
            deselectAll();
            selectCell (*cell);
            scrollToCell (*cell);
            return;
        }
    }
}

// `items` is the caller's list by value; those that remain keep their order. Nothing selected
// gives an empty list.
std::vector<KvBatchItemDS*> DiscGrid::getSelected (std::vector<KvBatchItemDS*> items) const
{
    std::set<juce::String> selected;

    for (auto* cell : getSelectedCell())
        selected.insert (asDisc (*cell).getDiscId());

    std::erase_if (items, [&] (auto* item) { return selected.count (KvDiscItemCell::getDiscOf (*item)) == 0; });
    return items;
}
