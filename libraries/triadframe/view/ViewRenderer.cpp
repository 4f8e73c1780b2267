/*
 * Shows a tree of rows below fixed header rows and stands between them and the controller. Updates
 * come in through UpdateObserver, which refreshes, scrolls to or rebuilds rows; clicks, keys and
 * widget messages go out to the controller. Removed items and released holders are set aside for
 * an async update, as one of their own callbacks may still be running. After releaseRows there is
 * neither controller nor root item, so methods test for them.
 */
#include <triadframe/view/ViewRenderer.h>

ViewRenderer::ViewRenderer (Combination* main, Combination* compositeLayerRow, Controller& c, MvcViewType type) : viewType (type),
    controller (&c)
{
    tree.setRootItemVisible (false);
    tree.setKeepsRoomForScrollBar (true);
    addAndMakeVisible (tree);

    if (main != nullptr)
    {
        mainRow = main->shared_from_this();
        rootItem = std::make_unique<MVCTreeItem> (*main, *this);
        tree.setRootItem (rootItem.get());
    }

    // Just the children of this row get holders; the row itself is not shown.
    if (compositeLayerRow != nullptr)
        for (auto& row : compositeLayerRow->GetCombinationList())
            addAndMakeVisible (*headerHolders.emplace_back (std::make_unique<CombinationHolderComp> (*row, this)));

    RecreateTreeView();
}

ViewRenderer::~ViewRenderer()
{
    if (controller != nullptr)
        controller->DetachViewObserver (*this);

    // The tree has just a plain pointer to the root item, so it must let go before the item is
    // destroyed.
    tree.setRootItem (nullptr);
}

void ViewRenderer::releaseRows()
{
    // Cleared first, so that nothing done below can reach the controller, and the destructor won't
    // detach from it.
    controller = nullptr;
    mainRow = nullptr;
    tree.setRootItem (nullptr);
    droppedItems.push_back (std::move (rootItem));

    // The exchange empties headerHolders before the first holder is removed, so code called
    // meanwhile finds none of them.
    for (auto& holder : std::exchange (headerHolders, {}))
    {
        removeChildComponent (holder.get());
        droppedHolders.push_back (std::move (holder));
    }

    triggerAsyncUpdate();
    juce::NullCheckedInvocation::invoke (onRowsReleased);
}

//---- Showing the rows

void ViewRenderer::UpdateObserver (const K4UIActionInfo& update)
{
    if (update.rowUpdate == ActionForUI::refreshRow)
        for (const auto id : update.rowIds)
            RefreshCombination (id);
    else if (update.rowUpdate == ActionForUI::showRow)
        for (const auto id : update.rowIds)
            showRow (id);
    else if (update.rowUpdate != ActionForUI::nothing)
        RecreateTreeView();
}

void ViewRenderer::RefreshCombination (juce::int64 rowId)
{
    // Header rows have no tree item of their own, so they are looked up first. An id found in
    // neither place is ignored.
    for (auto& holder : headerHolders)
        if (holder->GetCombination().GetCombinationUniqueId() == rowId)
            return holder->UpdateWidgetsFromData();

    if (auto* item = rootItem != nullptr ? rootItem->GetItem (rowId) : nullptr)
        item->UpdateUI();
}

void ViewRenderer::showRow (juce::int64 rowId)
{
    auto* item = rootItem != nullptr ? rootItem->GetItem (rowId) : nullptr;

    if (item == nullptr)
        return;

    tree.scrollToKeepItemVisible (item);

    // All of it may be part of a longer panel.
    if (auto* panel = findParentComponentOfClass<juce::Viewport>(); panel != nullptr && panel->getViewedComponent() != nullptr)
    {
        const auto row = panel->getViewedComponent()->getLocalArea (&tree, tree.getPlaceInView (*item));
        const auto view = panel->getViewArea();
        // Scrolls no further than needed. With a view of height 100 at 0, a row from 130 to 150
        // gives y = 50; with the view at 200 it gives 130. For a row higher than the view the top
        // wins.
        const int y = std::min (row.getY(), std::max (view.getY(), row.getBottom() - view.getHeight()));
        panel->setViewPosition (view.getX(), y);
    }
}

void ViewRenderer::RecreateTreeView()
{
    for (auto& holder : headerHolders)
        holder->UpdateWidgetsFromData();

    if (rootItem == nullptr)
        return;

    // Keys go on working when the row that had them is gone.
    const bool hadFocus = hasKeyboardFocus (true);
    rootItem->addItems (droppedItems);
    tree.itemsChanged();

    // The focus may have gone with a removed row. A component that isn't showing can't take it.
    if (hadFocus && ! hasKeyboardFocus (true) && isShowing())
        tree.grabKeyboardFocus();

    if (! droppedItems.empty())
        triggerAsyncUpdate();

    // lastHeight is updated before the call, so a callback that leads back here with the same
    // height doesn't start another.
    if (const int height = getNeededHeight(); std::exchange (lastHeight, height) != height)
        juce::NullCheckedInvocation::invoke (onHeightChange);
}

int ViewRenderer::getNeededHeight() const
{
    int height = mainRow != nullptr ? mainRow->GetTotalHeight() : 0;

    for (auto& holder : headerHolders)
        height += holder->GetCombination().GetHeight();

    return height;
}

CombinationHolderComp* ViewRenderer::getHolderOf (const Combination& row)
{
    for (auto& holder : headerHolders)
        if (&holder->GetCombination() == &row)
            return holder.get();

    auto* item = rootItem != nullptr ? rootItem->GetItem (row.GetCombinationUniqueId()) : nullptr;
    // The cast holds because MVCTreeItem makes no other kind of component.
    return item != nullptr ? static_cast<CombinationHolderComp*> (item->getItemComponent()) : nullptr;
}

void ViewRenderer::resized()
{
    auto area = getLocalBounds();

    for (auto& holder : headerHolders)
        holder->setBounds (area.removeFromTop (holder->GetCombination().GetHeight()));

    tree.setBounds (area);
}

//---- From the rows

bool ViewRenderer::DoActionForWidget (K4TimeLineUIMessage message)
{
    // The message is a copy, so stamping it leaves the sender's as it was.
    message.viewType = viewType;
    return controller != nullptr && controller->PerformActionForWidget (message);
}

void ViewRenderer::PerformUIOperation (const CombinationInfo& operation)
{
    if (controller != nullptr)
        controller->PerformUIOperation (operation);
}

// Delete that was meant for a control must neither take its row away nor anything that the window would delete.
bool ViewRenderer::keyPressedOn (Combination& row, const juce::KeyPress& key, bool hasFocusItself)
{
    if (key == juce::KeyPress::deleteKey && ! hasFocusItself && hasKeyboardFocus (true))
        return true;

    return controller != nullptr && controller->PerformKeyPressedAction (key, row);
}

void ViewRenderer::takeKeys (bool withDelete)
{
    // Must be read before the tree grabs the focus below, or it would always be true from then on.
    const bool hadThem = tree.hasKeyboardFocus (false);    // a step was undone, and no control was used

    if (! hasKeyboardFocus (true))
        tree.grabKeyboardFocus();

    // Without withDelete, the tree goes on taking Delete only if it had the keys itself and took
    // it already.
    tree.takesDelete = withDelete || (hadThem && tree.takesDelete);
}

void ViewRenderer::rowClicked (const Combination& row)
{
    tree.takesDelete = true;
    // A row without an item in the tree leaves nothing selected.
    tree.clearSelectedItems();

    if (auto* item = rootItem != nullptr ? rootItem->GetItem (row.GetCombinationUniqueId()) : nullptr)
        item->setSelected (true, false);
}

void ViewRenderer::setOpen (Combination& row, bool open)
{
    if (controller == nullptr)
        return;

    // A key may have led here through itemOpennessChanged. With the flag off, items that open or
    // get selected during the update aren't taken for ones reached by key; the old value returns
    // at the end.
    const juce::ScopedValueSetter<bool> byRows (takesKey, false);
    row.SetOpenState (open);
    row.followAll();
    controller->PerformActionOnUI ({ ActionForUI::expandOrCollapse, { row.GetCombinationUniqueId() } });
}

bool ViewRenderer::Tree::keyPressed (const juce::KeyPress& key)
{
    // The controller is asked first, and just while the tree itself has the focus. Keys it leaves,
    // if pressed without modifiers, move through the tree with takesKey set, which is how the
    // items know to report back.
    if (view.mainRow != nullptr && hasKeyboardFocus (false) && view.keyPressedOn (*view.mainRow, key, takesDelete))
        return true;

    const juce::ScopedValueSetter<bool> byKey (view.takesKey, true);
    const bool isUsed = ! key.getModifiers().isAnyModifierKeyDown() && MVCTreeView::keyPressed (key);
    takesDelete = takesDelete || isUsed;    // for the row that was reached
    return isUsed;
}

void ViewRenderer::Tree::focusLost (FocusChangeType cause)
{
    // Back to the normal state, so that a limit set by takeKeys doesn't last beyond this focus.
    takesDelete = true;
    MVCTreeView::focusLost (cause);
}
