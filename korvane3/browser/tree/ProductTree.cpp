/*
 * Lets the arrow keys walk through the outer tree and the trees nested in its sections as if they
 * were one. A key press is checked first for a way into an open section, then for a way out of the
 * section that holds this view, and otherwise goes to the base class. Both crossings end in
 * enter(), called on the view that owns the target row, so that focus and selection move together.
 */
#include <korvane3/browser/tree/ProductTree.h>
#include <korvane3/browser/tree/TreeSection.h>
#include <widgetry/lists/EmptyScrollBar.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int scrollBarWidth = 13;

KvVolumeTreeView::KvVolumeTreeView()
{
    getViewport().setScrollBarThickness (scrollBarWidth);
    lookAndFeelChanged();
}

void KvVolumeTreeView::lookAndFeelChanged()
{
    setBackgroundColour (SkinSelector::getSkinInstance().getProductPanelBackgroundColour());
    KvMyTreeView::lookAndFeelChanged();
}

void KvVolumeTreeView::SetScrollBarToDraw (bool draw)
{
    drawsScrollBar = draw;
    repaint();
}

void KvVolumeTreeView::paintOverChildren (juce::Graphics& g)
{
    KvMyTreeView::paintOverChildren (g);

    if (drawsScrollBar && ! getViewport().getVerticalScrollBar().isVisible())
        drawEmptyScrollBar (g, getLocalBounds().removeFromRight (scrollBarWidth));
}

//---- Keys

void KvVolumeTreeView::enter (KvMyTreeViewItem& row)
{
    // JUCE asserts when a component that isn't showing asks for the focus; the row is then just
    // selected.
    if (isShowing())
        grabKeyboardFocus();

    row.setSelected (true, true);
}

static KvVolumeTreeView& treeOf (KvMyTreeViewItem& row)    { return static_cast<KvVolumeTreeView&> (*row.getOwnerView()); }

static KvMyTreeViewItem* getLastShown (KvMyTreeViewItem* row)
{
    // A closed or empty row ends the walk, so this is the lowest row that can be reached without
    // opening anything.
    while (row->isOpen() && row->getNumSubItems() > 0)
        row = row->getSubItem (row->getNumSubItems() - 1);

    return row;
}

bool KvVolumeTreeView::keyPressed (const juce::KeyPress& key)
{
    using juce::KeyPress;
    auto* selected = getSelectedItem (0);
    auto* product = dynamic_cast<KvProductTreeItem*> (selected);
    auto* inside = product != nullptr && product->isOpen() && product->getSection() != nullptr
                       ? product->getSection()->GetRootItem()->getSubItem (0) : nullptr;

    if (inside != nullptr && (key == KeyPress::downKey || key == KeyPress::rightKey))
    {
        treeOf (*inside).enter (*inside);
        return true;
    }

    auto* section = dynamic_cast<MainGroupTreeItemComp*> (getParentComponent());

    if (section == nullptr || selected == nullptr)
        return KvMyTreeView::keyPressed (key);

    auto& heading = section->getRow();
    const bool leadsUp = (key == KeyPress::upKey && selected == getRootItem()->getSubItem (0))
                          || (key == KeyPress::leftKey && selected->getParentItem() == getRootItem() && ! selected->isOpen());
    const bool leadsOn = key == KeyPress::downKey && selected == getLastShown (getRootItem()) && ! heading.isLastOfSiblings();

    if (! leadsUp && ! leadsOn)
        return KvMyTreeView::keyPressed (key);

    treeOf (heading).enter (heading);

    // The heading was selected first because the step to its next sibling starts from there.
    if (leadsOn)
        treeOf (heading).moveSelectedRow (1);

    return true;
}
