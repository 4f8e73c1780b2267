/*
 * Shows the nodes of a CTAFilterData as rows of a tree view. Rows hold references to the nodes and
 * keep no state of their own: ticks and openness are written to the node and read from it when
 * painting or rebuilding. A click or the return key goes from the row to RUITreeView::tick(),
 * which flips the node and reports through onChange later, on the message loop. load() builds the
 * rows and has to run before there is anything to see.
 */
#include <korvane3/browser/library/FilterCategories.h>
#include <widgetry/lists/EmptyScrollBar.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int tickWidth = 15, scrollBarWidth = 13;

// The row must already be in a tree inside a RUITreeView, since neither pointer is checked.
static RUITreeView& viewOf (const KvMyTreeViewItem& row)    { return *row.getOwnerView()->findParentComponentOfClass<RUITreeView>(); }
// In a view 200 wide the arrow goes from 200 - 13 - 18 = 169 to 182, clear of the scroll bar,
// which starts at 187.
static juce::Rectangle<int> arrowIn (int rowWidth)          { return { rowWidth - scrollBarWidth - 18, 0, 13, 15 }; }

// Each level stands further in than the one before.
static int getLeftEdge (int level)
{
    // Level 0 and below stay at 8, level 1 is at 21, level 2 at 21 + 8 + 14 = 43 and level 3 at 43
    // + 8 + 21 = 72.
    int x = 8;

    for (int i = 1; i <= level; ++i)
        x += i == 1 ? 13 : 8 + 7 * i;

    return x;
}

//---- Rows

RUITreeViewItem::RUITreeViewItem (FilterTreeDataModel& f) : filter (f)
{
    for (auto& child : filter.children)
        addSubItem (std::make_unique<RUITreeViewItem> (*child));

    // The node remembers whether it was open, as itemOpennessChanged() stores it there, so rebuilt
    // rows open as their nodes say.
    setOpen (filter.isOpen);
}

FilterTreeDataModel* RUITreeViewItem::getTickedByClick() const
{
    if (filter.isLeaf())
        return &filter;

    // A category within another stands for its "All" child, but only if that child comes first;
    // without it, and at the top, the row has nothing to tick.
    return ! isTopCategory() && filter.children.front()->isForAll() ? filter.children.front().get() : nullptr;
}

void RUITreeViewItem::itemClicked (const juce::MouseEvent& e)
{
    // The arrow's area starts 4 pixels before its image and runs to the right edge. A click
    // further left does the same as the return key, so it may tick "All" without opening the
    // category.
    if (e.mods.isPopupMenu())
        viewOf (*this).showMenu (&filter);
    else if (! filter.isLeaf() && ! isTopCategory() && e.x >= arrowIn (getOwnerView()->getWidth()).getX() - 4)
        setOpen (! isOpen());
    else
        returnKeyPressed();
}

void RUITreeViewItem::returnKeyPressed()
{
    // A disabled filter takes the key without a change; it doesn't fall back to opening the row.
    if (auto* ticked = getTickedByClick(); ticked == nullptr)
        setOpen (! isOpen());
    else if (ticked->GetEnableState())
        viewOf (*this).tick (*ticked);
}

void RUITreeViewItem::paintItem (juce::Graphics& g, int width, int height)
{
    const auto& skin = SkinSelector::getSkinInstance();
    const auto* ticked = getTickedByClick();
    const bool isTicked = ticked != nullptr && ticked->isSelected;
    const float opacity = filter.GetEnableState() ? 1.0f : 0.4f;
    auto place = juce::Rectangle<int> (width, height).withTrimmedLeft (getLeftEdge (filter.GetLevel() - 2));

    if (isSelected() || isTopCategory())
    {
        g.setColour (isSelected() ? skin.getBrowserBackgroundHighlightColour() : skin.getBackgroundColour());
        g.fillRect (0, 0, width - 1, height - 1);
    }

    g.setOpacity (opacity);

    if (const juce::Image tick = "color_tick_select.png"_skin; isTicked)
        g.drawImageAt (tick, place.getX(), (height - tick.getHeight()) / 2);

    if (isTopCategory())
    {
        getOwnerView()->getLookAndFeel().drawTreeviewPlusMinusBox (g, place.withWidth (height - 3).toFloat(), {}, isOpen(), true);
        g.setOpacity (opacity);
    }
    else if (! filter.isLeaf())
    {
        const auto arrow = arrowIn (getOwnerView()->getWidth());
        g.drawImageAt (isOpen() ? "FilterPanel_Open.png"_skin : "FilterPanel_Close.png"_skin, arrow.getX(), arrow.getY());
        place.setRight (arrow.getX());
    }

    g.setFont (skin.getFont (13));
    // Setting a colour replaces the opacity set above, which therefore serves the images alone;
    // the text needs it multiplied in.
    g.setColour ((isSelected() ? skin.getBrowserSelectedTextColour() : skin.getBrowserNormalTextColour()).withMultipliedAlpha (opacity));
    g.drawText (filter.GetDisplayName(), place.withTrimmedLeft (tickWidth), juce::Justification::centredLeft);
}

void RUITreeViewItem::paintUnderMouse (juce::Graphics& g, int width, int height)
{
    g.setColour (SkinSelector::getSkinInstance().getBrowserNormalTextColour().withAlpha (0.2f));
    g.fillRect (0, 0, width, 1);
    g.fillRect (0, height - 1, width, 1);
}

//---- The tree

namespace
{
    struct Root : KvMyTreeViewItem
    {
        bool mightContainSubItems() const override    { return true; }
    };
}

RUITreeView::RUITreeView (std::shared_ptr<CTAFilterData> f) : filters (std::move (f))
{
    view.setRootItemVisible (false);
    view.setIndentWidth (0);
    view.getViewport().setScrollBarThickness (scrollBarWidth);
    view.addMouseListener (this, true);
    addAndMakeVisible (view);
}

// The view doesn't own its root, and root, declared after view, is destroyed first; the view has
// to let go of it before that.
RUITreeView::~RUITreeView()    { view.setRootItem (nullptr); }

void RUITreeView::load()
{
    // When the filter data reports no new tree, the present rows stay; only the first call builds
    // them regardless.
    if (! filters->CreateFilterTree() && root != nullptr)
        return;

    // Detached before the next line deletes the old rows, so the view doesn't point at them.
    view.setRootItem (nullptr);
    root = std::make_unique<Root>();

    if (auto* all = filters->GetFilterRootNode())
        for (auto& category : all->children)
            root->addSubItem (std::make_unique<RUITreeViewItem> (*category));

    view.setRootItem (root.get());
}

void RUITreeView::changed()
{
    view.repaint();
    // Several ticks before the message loop gets round to it end in one onChange.
    triggerAsyncUpdate();
}

void RUITreeView::handleAsyncUpdate()
{
    if (onChange != nullptr)
        onChange();
}

void RUITreeView::tick (FilterTreeDataModel& filter)
{
    filter.isSelected = ! filter.isSelected;
    changed();
}

void RUITreeView::untick (int category)
{
    if (auto* all = filters->GetFilterRootNode())
        if (auto* chosen = all->GetFilterPointer (category))
            chosen->visit ([] (auto& filter) { filter.isSelected = false; });

    changed();
}

void RUITreeView::paintOverChildren (juce::Graphics& g)
{
    if (! view.getViewport().getVerticalScrollBar().isVisible())
        drawEmptyScrollBar (g, getLocalBounds().removeFromRight (scrollBarWidth));
}

void RUITreeView::mouseDown (const juce::MouseEvent& e)
{
    // The listener on the view also gets presses on rows. If the row has just opened its own menu,
    // the flag is taken back here and no second menu follows.
    if (e.mods.isPopupMenu() && ! std::exchange (rowHasMenu, false))
        showMenu (nullptr);
}

void RUITreeView::showMenu (const FilterTreeDataModel* category)
{
    const auto* all = filters->GetFilterRootNode();
    rowHasMenu = category != nullptr;

    if (all == nullptr)
        return;

    // Climbs to the category directly below the root, so a press on a deeply nested filter resets
    // the whole top category around it.
    while (category != nullptr && category->parent != all)
        category = category->parent;

    juce::PopupMenu menu;
    // The actions keep ids, not nodes, because the menu is answered later; untick() looks the node
    // up again and copes with one that is gone.
    menu.addItem ("Reset All", [this, id = all->filterId] { untick (id); });
    menu.addItem ("Reset this category", category != nullptr, false,
                  [this, id = category != nullptr ? category->filterId : 0] { untick (id); });
    menu.showMenuAsync (juce::PopupMenu::Options().withDeletionCheck (*this));
}
