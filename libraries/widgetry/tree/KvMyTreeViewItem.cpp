/*
 * A row and the branch below it, which it owns, while parent and view are plain pointers that
 * insertion and removal keep right. Changes to the structure or openness report to the view, which
 * later has the positions computed from the root down. Searching by height and stepping to the
 * next row rely on these positions and on which rows are open. Openness and selection call the
 * item back once the new state is stored, and such a call may change the tree.
 */
#include <widgetry/tree/KvMyTreeView.h>

// A root that is deleted takes itself out of its view, which would otherwise keep a dangling
// pointer. The sub-items still exist here, so they are told as well.
KvMyTreeViewItem::~KvMyTreeViewItem()
{
    if (ownerView != nullptr && ownerView->getRootItem() == this)
        ownerView->setRootItem (nullptr);
}

juce::Component* KvMyTreeViewItem::getItemComponent()
{
    // Made when the row first comes into view, and kept from then on, even while the row is out of
    // sight.
    if (component == nullptr)
        component = createItemComponent();

    return component.get();
}

int KvMyTreeViewItem::getIndentX() const
{
    // The root counts as one level, which leaves a column for its own box: with an indent of 16 it
    // starts at 16 and its sub-items at 32.
    int levels = 1;

    for (auto* p = parentItem; p != nullptr; p = p->parentItem)
        ++levels;

    return ownerView != nullptr ? levels * ownerView->getIndentWidth() : 0;
}

void KvMyTreeViewItem::paintUnderMouse (juce::Graphics& g, int, int)    { g.fillAll (juce::Colours::white.withAlpha (0.05f)); }

void KvMyTreeViewItem::itemDoubleClicked (const juce::MouseEvent&)
{
    if (mightContainSubItems())
        setOpen (! isOpen());
}

//---- The rows below it

void KvMyTreeViewItem::insert (std::unique_ptr<KvMyTreeViewItem> item, int index)
{
    auto& added = *item;
    added.parentItem = this;
    // Before the question whether it is open, which may depend on the view's default.
    added.setOwnerView (ownerView);
    // An index out of range, such as -1, appends.
    subItems.insert (juce::isPositiveAndBelow (index, getNumSubItems()) ? subItems.begin() + index : subItems.end(), std::move (item));
    treeHasChanged();

    // An item that is open by default never went through setOpen, so it is told here and can make
    // its sub-items.
    if (added.isOpen())
        added.itemOpennessChanged (true);
}

std::unique_ptr<KvMyTreeViewItem> KvMyTreeViewItem::removeSubItem (int index)
{
    if (! juce::isPositiveAndBelow (index, getNumSubItems()))
        return nullptr;

    // Ownership goes to the caller; if he drops the result, the branch is deleted.
    auto removed = std::move (subItems[(std::size_t) index]);
    subItems.erase (subItems.begin() + index);
    removed->parentItem = nullptr;
    removed->setOwnerView (nullptr);
    treeHasChanged();
    return removed;
}

void KvMyTreeViewItem::clearSubItems()
{
    const auto removed = std::move (subItems);     // so that nobody finds them while they go
    subItems.clear();
    treeHasChanged();
}

KvMyTreeViewItem* KvMyTreeViewItem::getSubItem (int index) const
{
    return juce::isPositiveAndBelow (index, getNumSubItems()) ? subItems[(std::size_t) index].get() : nullptr;
}

KvMyTreeViewItem& KvMyTreeViewItem::getTopLevelItem()
{
    auto* item = this;

    while (item->parentItem != nullptr)
        item = item->parentItem;

    return *item;
}

bool KvMyTreeViewItem::isLastOfSiblings() const    { return parentItem == nullptr || parentItem->subItems.back().get() == this; }

void KvMyTreeViewItem::treeHasChanged()
{
    if (ownerView != nullptr)
        ownerView->itemsChanged();
}

void KvMyTreeViewItem::setOwnerView (KvMyTreeView* view)
{
    visit ([=] (KvMyTreeViewItem& item)
    {
        item.ownerView = view;

        // The component stays with its item for a later view, but must leave the content of this
        // one.
        if (view == nullptr && item.component != nullptr && item.component->getParentComponent() != nullptr)
            item.component->getParentComponent()->removeChildComponent (item.component.get());
    });
}

void KvMyTreeViewItem::visit (const std::function<void (KvMyTreeViewItem&)>& visitor)
{
    visitor (*this);

    for (auto& item : subItems)
        item->visit (visitor);
}

//---- State

bool KvMyTreeViewItem::isOpen() const    { return openness.value_or (ownerView != nullptr && ownerView->areItemsOpenByDefault()); }

void KvMyTreeViewItem::setOpen (bool shouldBeOpen)
{
    // A row that already has the wanted state by default stays undecided, and goes on following
    // the default.
    if (isOpen() == shouldBeOpen)
        return;

    openness = shouldBeOpen;
    treeHasChanged();
    itemOpennessChanged (shouldBeOpen);
}

// What is told of a change may rebuild the tree, so every item is held weakly.
void KvMyTreeViewItem::setSelected (bool shouldBeSelected, bool deselectOtherItemsFirst)
{
    const juce::WeakReference<KvMyTreeViewItem> stillThere (this);

    if (deselectOtherItemsFirst)
    {
        // This one too: a click on the selected row selects it anew.
        std::vector<juce::WeakReference<KvMyTreeViewItem>> before;
        // Gathered first and deselected afterwards, since a callback that changes the sub-items
        // during the visit would break the loop over them.
        getTopLevelItem().visit ([&] (KvMyTreeViewItem& item)
        {
            if (item.selected)
                before.emplace_back (&item);
        });

        for (auto& item : before)
            if (item != nullptr)
                item->setSelected (false, false);
    }

    // Without deselecting the others first, selecting a selected row does nothing. With it, the
    // row was deselected above and is told twice, first false and then true.
    if (stillThere == nullptr || selected == shouldBeSelected)
        return;

    selected = shouldBeSelected;

    if (ownerView != nullptr)
        ownerView->repaint();

    itemSelectionChanged (shouldBeSelected);
}

std::unique_ptr<juce::XmlElement> KvMyTreeViewItem::createXmlOpenness() const
{
    // A row that follows the default or has no name isn't recorded, and neither is the branch
    // below it.
    if (! openness || getUniqueName().isEmpty())
        return nullptr;

    auto xml = std::make_unique<juce::XmlElement> (*openness ? "OPEN" : "CLOSED");
    xml->setAttribute ("id", getUniqueName());

    if (*openness)
        for (auto& item : subItems)
            if (auto inner = item->createXmlOpenness())
                xml->addChildElement (inner.release());

    return xml;
}

void KvMyTreeViewItem::restoreFromXml (const juce::XmlElement& xml)
{
    if (xml.hasTagName ("CLOSED"))
        return setOpen (false);

    if (! xml.hasTagName ("OPEN"))
        return;

    // Opened before the search, because an item may make its sub-items only when told that it
    // opens.
    setOpen (true);

    for (auto* inner : xml.getChildIterator())
    {
        const auto id = inner->getStringAttribute ("id");
        const auto found = std::find_if (subItems.begin(), subItems.end(), [&] (auto& item) { return item->getUniqueName() == id; });

        // Rows that were saved but no longer exist are passed over.
        if (found != subItems.end())
            (*found)->restoreFromXml (*inner);
    }
}

//---- Layout

int KvMyTreeViewItem::updatePositions (int top)
{
    // With rows of 20, an open item at 0 puts two closed sub-items at 20 and 40 and gets a total
    // height of 60. Below a closed item the old positions remain, so they count only where every
    // parent is open.
    y = top;
    itemHeight = totalHeight = getItemHeight();
    int width = getItemWidth() < 0 ? 0 : getIndentX() + getItemWidth();

    if (isOpen())
    {
        for (auto& item : subItems)
        {
            width = juce::jmax (width, item->updatePositions (y + totalHeight));
            totalHeight += item->totalHeight;
        }
    }

    return width;
}

KvMyTreeViewItem* KvMyTreeViewItem::findItemAt (int yToFind)
{
    if (yToFind < y || yToFind >= getBottom())
        return nullptr;

    if (yToFind < y + itemHeight)
        return this;

    // The sub-items lie in order without gaps, so the first that ends below the position holds it.
    // One without height is passed over.
    const auto found = std::find_if (subItems.begin(), subItems.end(), [=] (auto& item) { return yToFind < item->getBottom(); });
    return found != subItems.end() ? (*found)->findItemAt (yToFind) : nullptr;
}

KvMyTreeViewItem* KvMyTreeViewItem::getNextVisibleItem() const
{
    if (isOpen() && ! subItems.empty())
        return subItems.front().get();

    // At the end of a branch, climbs until an ancestor has a next sibling: after the last sub-item
    // of the first row comes the second row. At the root there is none, and the result is null.
    for (auto* item = this; item->parentItem != nullptr; item = item->parentItem)
    {
        auto& siblings = item->parentItem->subItems;
        const auto next = std::find_if (siblings.begin(), siblings.end(), [=] (auto& sibling) { return sibling.get() == item; }) + 1;

        if (next != siblings.end())
            return next->get();
    }

    return nullptr;
}
