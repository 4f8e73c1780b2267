/*
 * Turns mouse positions into rows and paints the rows that the clip region touches, both with the
 * positions that the view's layout stored in the items. Left of a row's own content lie the
 * columns of its levels, the nearest of which holds the box that opens and closes it. Pressing the
 * content selects the row and then passes the click on, while the box reacts when the button is
 * released. Hovering is remembered for the box, the highlight and the tooltip.
 */
#include <widgetry/tree/KvMyTreeViewContentComponent.h>

using Item = KvMyTreeViewItem;

//---- Mouse

Item* KvMyTreeViewContentComponent::findItem (const juce::MouseEvent& e) const
{
    view.updateLayout();
    // A disabled view finds no row, which stops clicks, double clicks and hovering at once.
    return view.rootItem != nullptr && view.isEnabled() ? view.rootItem->findItemAt (e.y) : nullptr;
}

bool KvMyTreeViewContentComponent::isLeftOf (const Item& item, const juce::MouseEvent& e) const
{
    return e.x < view.getPlaceOf (item).getX();
}

bool KvMyTreeViewContentComponent::isOverBox (const Item& item, const juce::MouseEvent& e) const
{
    // The box fills one indent left of the content: with an indent of 16 and content at 48, it
    // goes from 32 to 47.
    return isLeftOf (item, e) && e.x >= view.getPlaceOf (item).getX() - view.indentWidth;
}

juce::MouseEvent KvMyTreeViewContentComponent::relativeTo (const Item& item, const juce::MouseEvent& e) const
{
    return e.withNewPosition (e.position - view.getPlaceOf (item).getPosition().toFloat());
}

void KvMyTreeViewContentComponent::mouseDown (const juce::MouseEvent& e)
{
    auto* item = findItem (e);

    if (item == nullptr || isLeftOf (*item, e))
        return;

    // To select a row may rebuild the tree.
    const juce::WeakReference<Item> pressed (item);
    // Set for as long as this method runs, so whoever is told of the selection can tell a click
    // from a key.
    const juce::ScopedValueSetter<bool> byMouse (Item::selectingByMouse, true);
    // Worked out before the selection, after which the item may be gone.
    const auto event = relativeTo (*item, e);

    item->setSelected (true, true);

    if (pressed != nullptr)
        pressed->itemClicked (event);
}

void KvMyTreeViewContentComponent::mouseUp (const juce::MouseEvent& e)
{
    // A drag that ends over a box doesn't count as a click and leaves the row as it is.
    if (auto* item = findItem (e); item != nullptr && e.mouseWasClicked() && isOverBox (*item, e))
        item->setOpen (! item->isOpen());
}

void KvMyTreeViewContentComponent::mouseDoubleClick (const juce::MouseEvent& e)
{
    // A third quick click is reported as a double click as well, and would undo what the second
    // one did.
    if (auto* item = findItem (e); item != nullptr && e.getNumberOfClicks() != 3 && ! isLeftOf (*item, e))
        item->itemDoubleClicked (relativeTo (*item, e));
}

void KvMyTreeViewContentComponent::setHovered (Item* item, const juce::MouseEvent& e)
{
    const bool overBox = item != nullptr && isOverBox (*item, e);

    // Mouse moves come in great number, so only a change of row or box is worth a repaint.
    if (item != hovered || overBox != isBoxHovered)
    {
        hovered = item;
        isBoxHovered = overBox;
        repaint();
    }
}

//---- Painting

void KvMyTreeViewContentComponent::paint (juce::Graphics& g)
{
    const auto clip = g.getClipBounds();

    if (view.rootItem != nullptr)
        for (auto* item = view.rootItem->findItemAt (clip.getY()); item != nullptr
              && item->y < clip.getBottom(); item = item->getNextVisibleItem())
            if (item->itemHeight > 0)
                paintRow (g, *item);
}

void KvMyTreeViewContentComponent::paintRow (juce::Graphics& g, Item& item)
{
    const auto place = view.getPlaceOf (item);

    if (view.indentWidth > 0)
        paintLines (g, item);

    if (view.indentWidth > 0 && item.mightContainSubItems())
        view.getLookAndFeel().drawTreeviewPlusMinusBox (g, place.translated (-view.indentWidth, 0).withWidth (view.indentWidth).toFloat(),
                                                        view.backgroundColour, item.isOpen(), hovered == &item && isBoxHovered);

    {
        // The item paints from 0, 0 and can't reach beyond its place. The state is restored for
        // the next row, whose place is again relative to the content.
        const juce::Graphics::ScopedSaveState saved (g);
        g.reduceClipRegion (place);
        g.setOrigin (place.getPosition());

        if (! g.isClipEmpty())
            item.paintItem (g, place.getWidth(), place.getHeight());

        if (hovered == &item && ! item.isSelected())
            item.paintUnderMouse (g, place.getWidth(), place.getHeight());
    }
}

// Each level has a column; in it, dotted lines lead from a row to those below it.
void KvMyTreeViewContentComponent::paintLines (juce::Graphics& g, const Item& item)
{
    const auto step = (float) view.indentWidth, top = (float) item.y, middle = top + (float) item.itemHeight * 0.5f;
    const float dots[] = { 1.0f, 2.0f };
    const auto draw = [&] (float x1, float y1, float x2, float y2) { g.drawDashedLine ({ x1, y1, x2, y2 }, dots, 2); };
    // The middle of the column left of the box: with content at 48 and an indent of 16 the box
    // starts at 32 and the line runs at 24. Each step up the tree goes one column to the left.
    float x = (float) view.getPlaceOf (item).getX() - step * 1.5f;
    g.setColour (view.findColour (juce::TreeView::linesColourId));

    for (auto* i = &item; i->parentItem != nullptr && x > 0; i = i->parentItem, x -= step)
    {
        if (! i->parentItem->drawLinesInside)
            continue;

        // A line runs through the row where the item or its ancestor in this column has a sibling
        // to come. For the last sibling it ends at the row's middle, and further down the column
        // stays empty.
        if (! i->isLastOfSiblings())
            draw (x, top, x, top + (float) item.itemHeight);
        else if (i == &item)
            draw (x, top, x, middle);

        // With a box the line ends at its left edge, 24 + 8 = 32; without one it goes on to 44.8,
        // just short of the content at 48.
        if (i == &item)
            draw (x, middle, x + step * (item.mightContainSubItems() ? 0.5f : 1.3f), middle);
    }
}
