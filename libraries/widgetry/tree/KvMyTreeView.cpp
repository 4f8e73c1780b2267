#include <widgetry/tree/KvMyTreeView.h>
#include <widgetry/skin/SkinDrawing.h>

using Item = KvMyTreeViewItem;

// The scrolled area with the rows.
class KvMyTreeView::ContentComponent : public juce::Component
{
public:
    explicit ContentComponent (KvMyTreeView& v) : view (v)    { setWantsKeyboardFocus (false); }

    void paint (juce::Graphics& g) override
    {
        const auto clip = g.getClipBounds();

        if (view.rootItem != nullptr)
            for (auto* item = view.rootItem->findItemAt (clip.getY()); item != nullptr && item->y < clip.getBottom(); item = item->getNextVisibleItem())
                paintRow (g, *item);
    }

    void mouseDown (const juce::MouseEvent& e) override
    {
        auto* item = findItem (e);

        if (item == nullptr || isLeftOf (*item, e))
            return;

        // To select a row may rebuild the tree.
        const juce::WeakReference<Item> pressed (item);
        const juce::ScopedValueSetter<bool> byMouse (Item::selectingByMouse, true);
        const auto event = relativeTo (*item, e);

        if (rowPressed != nullptr)
            rowPressed();

        if (pressed != nullptr)
            pressed->setSelected (true, true);

        if (pressed != nullptr)
            pressed->itemClicked (event);
    }

    void mouseUp (const juce::MouseEvent& e) override
    {
        if (auto* item = findItem (e); item != nullptr && e.mouseWasClicked() && isOverBox (*item, e))
            item->setOpen (! item->isOpen());
    }

    void mouseDoubleClick (const juce::MouseEvent& e) override
    {
        if (auto* item = findItem (e); item != nullptr && e.getNumberOfClicks() != 3 && ! isLeftOf (*item, e))
            item->itemDoubleClicked (relativeTo (*item, e));
    }

    void mouseEnter (const juce::MouseEvent& e) override    { setHovered (findItem (e), e); }
    void mouseMove (const juce::MouseEvent& e) override     { setHovered (findItem (e), e); }
    void mouseExit (const juce::MouseEvent& e) override     { setHovered (nullptr, e); }

private:
    Item* findItem (const juce::MouseEvent& e) const
    {
        view.updateLayout();
        return view.rootItem != nullptr && view.isEnabled() ? view.rootItem->findItemAt (e.y) : nullptr;
    }

    bool isLeftOf (const Item& item, const juce::MouseEvent& e) const     { return e.x < view.getPlaceOf (item).getX(); }
    bool isOverBox (const Item& item, const juce::MouseEvent& e) const    { return isLeftOf (item, e) && e.x >= view.getPlaceOf (item).getX() - view.indentWidth; }

    juce::MouseEvent relativeTo (const Item& item, const juce::MouseEvent& e) const
    {
        return e.withNewPosition (e.position - view.getPlaceOf (item).getPosition().toFloat());
    }

    void setHovered (Item* item, const juce::MouseEvent& e)
    {
        const bool overBox = item != nullptr && isOverBox (*item, e);

        if (item != hovered || overBox != isBoxHovered)
        {
            hovered = item;
            isBoxHovered = overBox;
            repaint();
        }
    }

    void paintRow (juce::Graphics& g, Item& item)
    {
        const auto place = view.getPlaceOf (item);

        if (item.itemHeight == 0)
            return;

        if (view.indentWidth > 0)
            paintLines (g, item);

        if (view.indentWidth > 0 && item.mightContainSubItems())
            view.getLookAndFeel().drawTreeviewPlusMinusBox (g, place.withX (place.getX() - view.indentWidth).withWidth (view.indentWidth).toFloat(),
                                                            view.backgroundColour, item.isOpen(), hovered == &item && isBoxHovered);

        {
            const juce::Graphics::ScopedSaveState saved (g);
            g.reduceClipRegion (place);
            g.setOrigin (place.getPosition());

            if (! g.isClipEmpty())
                item.paintItem (g, place.getWidth(), place.getHeight());
        }

        if (hovered == &item && ! item.isSelected())
        {
            g.setColour (juce::Colours::white.withAlpha (0.05f));
            g.fillRect (place);
        }
    }

    // Each level has a column; in it, dotted lines lead from a row to those below it.
    void paintLines (juce::Graphics& g, const Item& item)
    {
        const auto step = (float) view.indentWidth, top = (float) item.y, middle = top + (float) item.itemHeight * 0.5f;
        const float dots[] = { 1.0f, 2.0f };
        const auto draw = [&] (float x1, float y1, float x2, float y2) { g.drawDashedLine ({ x1, y1, x2, y2 }, dots, 2); };
        float x = (float) view.getPlaceOf (item).getX() - step * 1.5f;
        g.setColour (view.findColour (juce::TreeView::linesColourId));

        for (auto* i = &item; i->parentItem != nullptr && x > 0; i = i->parentItem, x -= step)
        {
            if (! i->parentItem->drawLinesInside)
                continue;

            if (! i->isLastOfSiblings())
                draw (x, top, x, top + (float) item.itemHeight);
            else if (i == &item)
                draw (x, top, x, middle);

            if (i == &item)
                draw (x, middle, x + step * (item.mightContainSubItems() ? 0.5f : 1.3f), middle);
        }
    }

    KvMyTreeView& view;
    juce::WeakReference<Item> hovered;
    bool isBoxHovered = false;
};

KvMyTreeView::KvMyTreeView() : content (std::make_unique<ContentComponent> (*this))
{
    viewport.setViewedComponent (content.get(), false);
    viewport.setWantsKeyboardFocus (false);
    addAndMakeVisible (viewport);
    setWantsKeyboardFocus (true);
}

KvMyTreeView::~KvMyTreeView()    { setRootItem (nullptr); }

//---- What it shows

void KvMyTreeView::setRootItem (Item* newRoot)
{
    if (newRoot == rootItem)
        return;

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
    needsLayout = true;
    triggerAsyncUpdate();
    repaint();
}

void KvMyTreeView::updateLayout()
{
    if (! std::exchange (needsLayout, false))
        return;

    int width = 0, height = 0;

    if (rootItem != nullptr)
    {
        const int neededWidth = rootItem->updatePositions (rootItemVisible ? 0 : -rootItem->getItemHeight());
        height = rootItem->getBottom();
        width = juce::jmax (neededWidth, getWidth() - (height > getHeight() ? viewport.getScrollBarThickness() : 0));
    }

    content->setSize (width, height);
    placeComponents();
}

juce::Rectangle<int> KvMyTreeView::getPlaceOf (const Item& item) const
{
    const int x = juce::jmax (0, item.getIndentX() - (rootItemVisible ? 0 : indentWidth));
    return { x, item.y, item.getItemWidth() >= 0 ? item.getItemWidth() : juce::jmax (0, content->getWidth() - x), item.itemHeight };
}

void KvMyTreeView::placeComponents()
{
    const auto area = viewport.getViewArea();
    std::set<juce::Component*> inView;

    if (rootItem != nullptr)
    {
        for (auto* item = rootItem->findItemAt (area.getY()); item != nullptr && item->y < area.getBottom(); item = item->getNextVisibleItem())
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
    for (juce::WeakReference<Item> item (getSelectedItem (0)); item != nullptr; item = getSelectedItem (0))
        item->setSelected (false, false);
}

std::vector<Item*> KvMyTreeView::getVisibleRows() const
{
    std::vector<Item*> rows;

    for (auto* item = rootItem; item != nullptr; item = item->getNextVisibleItem())
        if (item->getItemHeight() > 0 && (item != rootItem || rootItemVisible))
            rows.push_back (item);

    return rows;
}

void KvMyTreeView::moveSelectedRow (int delta)
{
    const auto rows = getVisibleRows();

    if (rows.empty())
        return;

    const int last = (int) rows.size() - 1, current = (int) (std::find (rows.begin(), rows.end(), getSelectedItem (0)) - rows.begin());
    const int start = current <= last ? current : delta > 0 ? -1 : 0;
    const juce::WeakReference<Item> target (rows[(std::size_t) juce::jlimit (0, last, start + juce::jlimit (-last - 1, last + 1, delta))]);
    target->setSelected (true, true);
    scrollToKeepItemVisible (target);
}

void KvMyTreeView::scrollToKeepItemVisible (Item* item)
{
    if (item == nullptr || item->ownerView != this)
        return;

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
            selected->setOpen (! selected->isOpen());
    }
    else if (key.isKeyCode (KeyPress::leftKey))
    {
        auto* parent = selected != nullptr ? selected->parentItem : nullptr;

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
    updateLayout();

    if (state.hasAttribute ("scrollPos"))
        viewport.setViewPosition (viewport.getViewPositionX(), state.getIntAttribute ("scrollPos"));
}
