/*
 * Keeps the tree's items in step with the rows they stand for, and tells the view which rows the
 * keys opened or selected. addItems works down from the root: it reuses the items of rows that
 * stay, hands the others to the caller and refreshes the holders already made.
 */
#include <triadframe/view/MVCTreeItem.h>
#include <triadframe/view/ViewRenderer.h>

MVCTreeItem::MVCTreeItem (Combination& r, ViewRenderer& v) : row (r.shared_from_this()), view (v) {}

std::unique_ptr<juce::Component> MVCTreeItem::createItemComponent()
{
    auto made = std::make_unique<CombinationHolderComp> (*row, &view);
    holder = made.get();
    return made;
}

void MVCTreeItem::addItems (Dropped& dropped)
{
    const auto& children = row->GetCombinationList();

    // Backwards, as each removal shifts the items behind it.
    for (int i = getNumSubItems(); --i >= 0;)
        if (subItem (i).row->GetParentCombination() != row.get())
            dropped.push_back (removeSubItem (i));

    for (int i = 0; i < (int) children.size(); ++i)
    {
        // Items before i already match the children. With items A, C and children C, A, the item
        // of C is found at 1 and moved to 0; A is then in place.
        int from = i;

        while (from < getNumSubItems() && subItem (from).row != children[(size_t) i])
            ++from;

        if (from == getNumSubItems())
            addSubItem (std::make_unique<MVCTreeItem> (*children[(size_t) i], view), i);
        else if (from != i)
            addSubItem (removeSubItem (from), i);

        subItem (i).addItems (dropped);
    }

    setOpen (row->showsChildren());
    UpdateUI();
}

MVCTreeItem* MVCTreeItem::GetItem (juce::int64 rowId)
{
    if (row->GetCombinationUniqueId() == rowId)
        return this;

    for (int i = 0; i < getNumSubItems(); ++i)
        if (auto* found = subItem (i).GetItem (rowId))
            return found;

    return nullptr;
}

void MVCTreeItem::UpdateUI()
{
    if (holder != nullptr)
        holder->UpdateWidgetsFromData();
}

// The keys of the tree open, close and select items; the rows must learn of it.
void MVCTreeItem::itemOpennessChanged (bool isNowOpen)
{
    if (view.isTakingKey() && isNowOpen != row->showsChildren())
        view.setOpen (*row, isNowOpen);
}

void MVCTreeItem::itemSelectionChanged (bool isNowSelected)
{
    const bool isReached = isNowSelected && view.isTakingKey();

    // A row not yet seen has no holder to highlight or select, so one is asked for first.
    if (isReached)
        getItemComponent();

    if (holder != nullptr)
        holder->setHighlighted (isReached);

    if (isReached)
        holder->select ({}, false);
}
