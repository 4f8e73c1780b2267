/*
 * Keeps a tree of items that it doesn't own laid out as rows in a scrolled content component. A
 * change only marks the layout as outdated; it is computed once, by the asynchronous update or
 * earlier by whoever needs positions, such as painting, the mouse or scrolling to a row. Layout
 * gives the items their positions, sizes the content and then places the components of the rows in
 * view. Keys act on the first selected item, and what they call may rebuild the tree, so items
 * needed afterwards are held weakly.
 */
#include <widgetry/tree/KvMyTreeView.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/tree/KvMyTreeViewContentComponent.h>

using Item = KvMyTreeViewItem;

KvMyTreeView::KvMyTreeView() : content (std::make_unique<KvMyTreeViewContentComponent> (*this))
{
    // The viewport must not delete the content, which belongs to the unique_ptr.
    viewport.setViewedComponent (content.get(), false);
    viewport.setWantsKeyboardFocus (false);
    addAndMakeVisible (viewport);
    setWantsKeyboardFocus (true);
}

// The items outlive the view, so they must forget it, and their components must leave the content
// before it goes.
KvMyTreeView::~KvMyTreeView()    { setRootItem (nullptr); }

//---- What it shows

void KvMyTreeView::setRootItem (Item* newRoot)
{
    if (newRoot == rootItem)
        return;

    // An item tree has one view at a time: the former one lets go first, or it would keep a root
    // whose items point to this view.
    if (newRoot != nullptr && newRoot->ownerView != nullptr)
        newRoot->ownerView->setRootItem (nullptr);

    if (rootItem != nullptr)
        rootItem->setOwnerView (nullptr);

    rootItem = newRoot;

    if (rootItem != nullptr)
        rootItem->setOwnerView (this);

    reopenRoot();
    itemsChanged();
}

// So that it is told, and can make its sub-items.
void KvMyTreeView::reopenRoot()
{
    // An item ignores setOpen when it is in that state already, as it is when open by default.
    // Closing it first makes sure that opening it is reported.
    if (rootItem != nullptr && (defaultOpenness || ! rootItemVisible))
    {
        rootItem->setOpen (false);
        rootItem->setOpen (true);
    }
}

void KvMyTreeView::setRootItemVisible (bool shouldBeVisible)
{
    rootItemVisible = shouldBeVisible;
    reopenRoot();
    itemsChanged();
}

void KvMyTreeView::setDefaultOpenness (bool open)
{
    defaultOpenness = open;
    itemsChanged();
}

void KvMyTreeView::setIndentWidth (int width)
{
    indentWidth = width;
    itemsChanged();
}

void KvMyTreeView::setKeepsRoomForScrollBar (bool should)
{
    keepsRoomForScrollBar = should;
    itemsChanged();
}

void KvMyTreeView::setBackgroundColour (juce::Colour colour)
{
    backgroundColour = colour;
    setOpaque (colour.isOpaque());
    repaint();
}

void KvMyTreeView::lookAndFeelChanged()
{
    if (rootItem != nullptr)
        rootItem->visit ([] (Item& item) { item.lookAndFeelChangedForItem(); });

    itemsChanged();
}

void KvMyTreeView::paint (juce::Graphics& g)
{
    // The view paints before its children, so the rows have their positions by the time the
    // content is painted, even if the asynchronous update hasn't come yet.
    updateLayout();
    g.fillAll (backgroundColour);
}

void KvMyTreeView::paintOverChildren (juce::Graphics& g)
{
    if (! isEnabled())
        g.fillAll (backgroundColour.withMultipliedAlpha (0.6f));

    drawFocusOutline (g, *this, getLocalBounds());
}

//---- Layout

void KvMyTreeView::resized()
{
    viewport.setBounds (getLocalBounds());
    itemsChanged();
}

void KvMyTreeView::itemsChanged()
{
    // Cheap enough to call for every single change: filling in a hundred rows marks the layout a
    // hundred times and computes it once.
    needsLayout = true;
    triggerAsyncUpdate();
    repaint();
}

void KvMyTreeView::updateLayout()
{
    // The flag is cleared before the work, so a change that is reported during the layout sets it
    // again and isn't lost.
    if (! std::exchange (needsLayout, false))
        return;

    int width = 0, height = 0;

    if (rootItem != nullptr)
    {
        // A hidden root still takes part, but above the upper edge: with a height of 20 it lies at
        // -20, and its first sub-item at 0.
        const int neededWidth = rootItem->updatePositions (rootItemVisible ? 0 : -rootItem->getItemHeight());
        height = rootItem->getBottom();
        // Rows reach at least to the right edge of the view, less the scroll bar where one is
        // needed or room is kept for it. Wider rows make the content wider, and it scrolls
        // sideways.
        width = juce::jmax (neededWidth,
                            getWidth() - (keepsRoomForScrollBar || height > getHeight() ? viewport.getScrollBarThickness() : 0));
    }

    // Not beyond the new end: a position that has become wrong would bring scroll bars, and these make each other necessary.
    const auto within = [] (int position, int room, int size) { return juce::jlimit (juce::jmin (0, room - size), 0, position); };
    // The content's position is negative when scrolled. In a view 100 high, content at -250 that
    // shrinks to a height of 300 moves to -200, where its end meets the lower edge.
    content->setBounds (within (content->getX(), getWidth(), width), within (content->getY(), getHeight(), height), width, height);
    // The viewport reports only a changed visible area, but rows can move within the same area, so
    // the components are placed here in any case.
    placeComponents();
}

juce::Rectangle<int> KvMyTreeView::getPlaceOf (const Item& item) const
{
    // A hidden root gives up its level: with an indent of 16 its sub-items start at 16 instead of
    // 32. A negative item width means up to the right edge of the content.
    const int x = juce::jmax (0, item.getIndentX() - (rootItemVisible ? 0 : indentWidth));
    return { x, item.y, item.getItemWidth() >= 0 ? item.getItemWidth() : juce::jmax (0, content->getWidth() - x), item.itemHeight };
}

juce::Rectangle<int> KvMyTreeView::getPlaceInView (const Item& item) const
{
    return getLocalArea (content.get(), getPlaceOf (item));
}

void KvMyTreeView::placeComponents()
{
    const auto area = viewport.getViewArea();
    std::set<juce::Component*> inView;

    if (rootItem != nullptr)
    {
        // Starts with the row that the upper edge cuts and goes on in the order of display, so the
        // effort depends on the rows in view and not on the size of the tree.
        for (auto* item = rootItem->findItemAt (area.getY()); item != nullptr
              && item->y < area.getBottom(); item = item->getNextVisibleItem())
        {
            auto* component = item->itemHeight > 0 ? item->getItemComponent() : nullptr;

            if (component != nullptr)
            {
                content->addAndMakeVisible (component);
                component->setBounds (getPlaceOf (*item));
                inView.insert (component);
            }
        }
    }

    // One that is being dragged stays until it is let go.
    for (auto* component : content->getChildren())
        if (inView.count (component) == 0 && ! component->isMouseButtonDown (true))
            component->setVisible (false);
}

//---- Selection

std::vector<Item*> KvMyTreeView::getSelectedItems() const
{
    // In tree order, and with those in closed branches, which stay selected though no row shows
    // them.
    std::vector<Item*> selected;

    if (rootItem != nullptr)
        rootItem->visit ([&] (Item& item) { if (item.isSelected()) selected.push_back (&item); });

    return selected;
}

Item* KvMyTreeView::getSelectedItem (int index) const
{
    const auto selected = getSelectedItems();
    return juce::isPositiveAndBelow (index, (int) selected.size()) ? selected[(std::size_t) index] : nullptr;
}

void KvMyTreeView::clearSelectedItems()
{
    // Searches anew after each one, since an item that is told of its deselection may change the
    // tree.
    for (juce::WeakReference<Item> item (getSelectedItem (0)); item != nullptr; item = getSelectedItem (0))
        item->setSelected (false, false);
}

std::vector<Item*> KvMyTreeView::getVisibleRows() const
{
    std::vector<Item*> rows;
    // A row without height and the hidden root are left out, but what is below them is still added
    // if they are open.
    const std::function<void (Item&)> add = [&] (Item& item)
    {
        if (item.getItemHeight() > 0 && (&item != rootItem || rootItemVisible))
            rows.push_back (&item);

        if (item.isOpen())
            for (auto& below : item.subItems)
                add (*below);
    };

    if (rootItem != nullptr)
        add (*rootItem);

    return rows;
}

void KvMyTreeView::moveSelectedRow (int delta)
{
    const auto rows = getVisibleRows();

    if (rows.empty())
        return;

    // Without a selection, or with one in a closed branch, current is beyond last. Down then
    // starts at -1, so that one step reaches the first row, and up starts at 0.
    const int last = (int) rows.size() - 1, current = (int) (std::find (rows.begin(), rows.end(), getSelectedItem (0)) - rows.begin());
    const int start = current <= last ? current : delta > 0 ? -1 : 0;
    // The step is limited before it is added, so that no delta can overflow. With 5 rows and row 2
    // selected, End gives 2 + 5 = 7, which becomes row 4.
    const juce::WeakReference<Item> target (rows[(std::size_t) juce::jlimit (0, last, start + juce::jlimit (-last - 1, last + 1, delta))]);
    target->setSelected (true, true);
    scrollToKeepItemVisible (target);
}

void KvMyTreeView::scrollToKeepItemVisible (Item* item)
{
    if (item == nullptr || item->ownerView != this)
        return;

    // The row may be new or have moved, and its position counts only after the layout.
    updateLayout();
    const auto view = viewport.getViewArea();

    if (item->y < view.getY())
        viewport.setViewPosition (view.getX(), item->y);
    else if (item->y + item->itemHeight > view.getBottom())
        viewport.setViewPosition (view.getX(), item->y + item->itemHeight - view.getHeight());
}

bool KvMyTreeView::keyPressed (const juce::KeyPress& key)
{
    using juce::KeyPress;
    constexpr int allRows = 0x3fffffff;
    auto* selected = getSelectedItem (0);
    // One row less than fits, so that a row of the old page stays in view: a height of 200 with
    // rows of 20 gives 9. The inner limit prevents a division by zero, the outer one a page of no
    // rows.
    const int page = juce::jmax (1, getHeight() / juce::jmax (1, selected != nullptr ? selected->getItemHeight() : 20) - 1);

    if (key.isKeyCode (KeyPress::upKey))               moveSelectedRow (-1);
    else if (key.isKeyCode (KeyPress::downKey))        moveSelectedRow (1);
    else if (key.isKeyCode (KeyPress::pageUpKey))      moveSelectedRow (-page);
    else if (key.isKeyCode (KeyPress::pageDownKey))    moveSelectedRow (page);
    else if (key.isKeyCode (KeyPress::homeKey))        moveSelectedRow (-allRows);
    else if (key.isKeyCode (KeyPress::endKey))         moveSelectedRow (allRows);
    else if (key.isKeyCode (KeyPress::returnKey))
    {
        if (selected != nullptr)
            selected->returnKeyPressed();
    }
    else if (key.isKeyCode (KeyPress::leftKey))
    {
        auto* parent = selected != nullptr ? selected->parentItem : nullptr;

        // Left closes an open row first, and only from a closed one goes to the parent. A hidden
        // root is never selected this way.
        if (selected != nullptr && selected->isOpen())
        {
            selected->setOpen (false);
        }
        else if (parent != nullptr && (parent != rootItem || rootItemVisible))
        {
            const juce::WeakReference<Item> target (parent);
            parent->setSelected (true, true);
            scrollToKeepItemVisible (target);
        }
    }
    else if (key.isKeyCode (KeyPress::rightKey))
    {
        // On a row that is open already, right goes on to the next one, which is its first
        // sub-item if it has any.
        if (selected != nullptr && ! selected->isOpen())
            selected->setOpen (true);
        else if (selected != nullptr)
            moveSelectedRow (1);
    }
    else
        return false;

    return true;
}

//---- Openness

std::unique_ptr<juce::XmlElement> KvMyTreeView::getOpennessState (bool alsoIncludeScrollPosition) const
{
    auto state = rootItem != nullptr ? rootItem->createXmlOpenness() : nullptr;

    if (state != nullptr && alsoIncludeScrollPosition)
        state->setAttribute ("scrollPos", viewport.getViewPositionY());

    return state;
}

void KvMyTreeView::restoreOpennessState (const juce::XmlElement& state)
{
    if (rootItem == nullptr)
        return;

    rootItem->restoreFromXml (state);
    // The content must have the height of the reopened rows before it is scrolled, or the viewport
    // would limit the position to the old height.
    updateLayout();

    if (state.hasAttribute ("scrollPos"))
        viewport.setViewPosition (viewport.getViewPositionX(), state.getIntAttribute ("scrollPos"));
}
