/*
 * Arranges the tool bar, filters and items of a browser, works out which range of the list is on
 * the page, and passes range and sizes to a borrowed grid. Changes of filter, tab or folder end in
 * FilterSelectionChanged(), which derived classes carry out. Where a place in the list is to be
 * restored, it is given a function to call once the items are listed. Turning a page needs no new
 * list: showPage() sets the range and the grid loads again. The grid can go away with its page, so
 * the pointer is tested before use.
 */
#include <korvane3/browser/library/BrowserFrame.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/frame/ItemsInView.h>
#include <widgetry/grid/ThumbnailViewDialog.h>

static constexpr int barWidth = 4;

static KvDataModel& model()    { return *KvDataModel::getInstance(); }

K4BaseBrowserController::K4BaseBrowserController()
{
    // The filters may be 100 to 320 pixels wide and start at 220. The entry for the items depends
    // on the window's width, so resized() sets it.
    columns.setItemLayout (0, 100, 320, 220);
    columns.setItemLayout (1, barWidth, barWidth, barWidth);

    for (auto* part : std::initializer_list<juce::Component*> { &toolBar, &filterPanel, &columnBar, &holder })
        addAndMakeVisible (part);

    toolBar.onFilterPanelToggled = [this] { resized(); };
    toolBar.onModeChosen = [this] { filterPanel.SetMode (toolBar.GetMode()); };
    toolBar.onSpeedChosen = [this] { applySpeed(); };
    toolBar.onToggled = [this] { applyToggle(); };
    toolBar.onCustomize = [this] { customize(); };
    // The position kept for the toggle belongs to the list as it was before this filter, so it is
    // dropped.
    filterPanel.onChange = [this] { toggledFrom.reset(); FilterSelectionChanged(); };

    holder.tabs.onTabChosen = [this]
    {
        if (auto* line = getLine())
            line->SetProductSpecificCurrentIndex (GetCurrentTabIndex());

        filterPanel.repaint();    // some filters may be for one tab only
        FilterSelectionChanged();
    };

    holder.pages.onPageChosen = [this] (int) { turnPage(); };
    // The old number would mean other items: index 60 is on page 3 with 25 a page, but on page 1
    // with 100. turnPage() reads the number that showPage (1) has set.
    holder.pages.onItemsPerPageChosen = [this] { showPage (1); turnPage(); };
    holder.bottomBar.previewType.onChange = [this]
    {
        for (int i = 0; grid != nullptr && i < grid->getNumOfItems(); ++i)
            grid->itemChanged (i);
    };
    holder.bottomBar.size.onValueChange = [this]
    {
        getThumbnailView().size = getThumbnailView().shownSize = juce::roundToInt (holder.bottomBar.size.getValue());
        applySizes();
    };
}

K4BaseBrowserController::~K4BaseBrowserController()
{
    // The grid is the page's and may outlive this frame. Without the function, startLoading() uses
    // the sizes of the line in view again.
    if (grid != nullptr)
        grid->getCellSizes = nullptr;
}

K4BaseProductBrowserController* K4BaseBrowserController::GetProductSpecBrowserController (ProductTypes type)
{
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (type != kNoProductType ? type : model().getCurrentViewedProduct());
    return facade != nullptr ? facade->getBrowserController() : nullptr;
}

//---- Items

void K4BaseBrowserController::showItems (KvThumbnailViewport& newGrid, juce::Component& gridOrList)
{
    if (grid != nullptr && grid != &newGrid)
        grid->getCellSizes = nullptr;

    grid = &newGrid;
    holder.AddListBox (gridOrList, &gridOrList == grid);
    refresh (getLine());
    showPage (holder.pages.GetCurrentPageNumber());
    applySizes();
}

void K4BaseBrowserController::loadFilters (K4BaseProductBrowserController& line, bool isSameVolume)
{
    filterPanel.load (line, isSameVolume);

    // Kept positions and the chosen tab mean nothing in another volume, so both start afresh.
    // Within the same volume they stay.
    if (! isSameVolume)
    {
        LoadBrowser (nullptr);
        forgetScrollPositions();
        tabs = line.getTabs();
        holder.tabs.UpdateTabbedComponent (tabs);
        line.SetProductSpecificCurrentIndex (0);
    }

    refresh (&line);
}

void K4BaseBrowserController::refresh (K4BaseProductBrowserController* line)
{
    // The toggle has one parent at a time. If the holder has not taken it, it goes back to the
    // tool bar, without being made visible there.
    holder.showToggle (line != nullptr && line->hasToggleAboveItems() ? &toolBar.toggle : nullptr);

    if (toolBar.toggle.getParentComponent() == nullptr)
        toolBar.addChildComponent (toolBar.toggle);

    toolBar.RefreshToolBar (line, filterPanel.GetMode(), filterPanel.hasFilters(), holder.showsThumbnails());
    holder.setWayUp (line != nullptr ? line->getWayUp() : nullptr, line != nullptr && line->hasSizeBar());

    if (line != nullptr)
        holder.background = line->getBackground();

    if (grid != nullptr)
        grid->background = holder.background;

    holder.bottomBar.setVisible (line != nullptr && line->hasSizeBar() && holder.showsThumbnails());
    holder.bottomBar.previewType.setVisible (line != nullptr && line->hasPreviewTypes());
    holder.resized();
    resized();
}

void K4BaseBrowserController::showPage (int number)
{
    const auto* items = getItems();
    const auto* tab = getTab();
    const int numItems = items != nullptr ? items->size() : 0, perPage = holder.pages.getItemsPerPage();
    holder.setMessage (numItems == 0 && tab != nullptr ? tab->nothingHere : juce::String());

    // Rounded up, so that a last page that is partly filled counts: 101 items at 50 a page give
    // (101 + 49) / 50 = 3 pages. With 0 per page, all items are on one.
    holder.pages.UpdatePageComponent (perPage > 0 ? (numItems + perPage - 1) / perPage : 1, number);
    // The number is read back from the page control instead of taken from the argument. Page 3 at
    // 50 a page is the range 100 to 150, which is not cut to the end of the list.
    page = perPage > 0 ? juce::Range<int>::withStartAndLength ((holder.pages.GetCurrentPageNumber() - 1) * perPage, perPage)
                       : RUiBrowserListBox::allItems;

    if (grid != nullptr)
        grid->setPage (page);
}

void K4BaseBrowserController::turnPage()
{
    showPage (holder.pages.GetCurrentPageNumber());
    quietActivePlayer();

    if (grid != nullptr)
    {
        // startLoading() selects again what the data model holds, so the old page's selection has
        // to be cleared first.
        grid->deselectAllItems();
        grid->startLoading();
    }
}

//---- Folders

K4BaseBrowserController::Position K4BaseBrowserController::getPosition() const
{
    return grid != nullptr ? Position { grid->getViewPositionY(), grid->getSelection() } : Position();
}

void K4BaseBrowserController::listAnewAt (const Position& position)
{
    // The items may be found only later, so the position is copied into the function, and the grid
    // is tested again when that runs.
    FilterSelectionChanged ([this, position]
    {
        if (grid != nullptr)
        {
            grid->selectItems (position.selection);
            grid->setViewPosition (0, position.scrolled);
        }
    });
}

void K4BaseBrowserController::folderOpened()
{
    // The position must be taken before the list changes. Each open folder adds one, so two levels
    // down there are two.
    openedFrom.push_back (getPosition());
    toggledFrom.reset();
    FilterSelectionChanged();
}

void K4BaseBrowserController::folderLeft()
{
    // Takes back the position from which this folder was opened. If none was kept, the list starts
    // at the top with nothing selected.
    const auto before = openedFrom.empty() ? Position() : openedFrom.back();
    openedFrom.resize (openedFrom.empty() ? 0 : openedFrom.size() - 1);
    toggledFrom.reset();
    listAnewAt (before);
}

void K4BaseBrowserController::foldersShownAgain()    { listAnewAt (std::exchange (toggledFrom, std::nullopt).value_or (Position())); }

//---- Tool bar

// The clip that was played has the old speed, so it must be chosen anew.
void K4BaseBrowserController::applySpeed()
{
    if (auto* player = getActivePlayer())
    {
        player->stopPlaying();
        player->unloadMovie();
    }

    if (auto* items = getItemsInView())
        items->deselectAllItems();

    if (auto *line = getLine(); line != nullptr && getItems() != nullptr)
        line->ChangeProdSpecificDefaultSpeedOption (*getItems(), toolBar.getSpeed());

    holder.repaint();
}

void K4BaseBrowserController::applyToggle()
{
    quietActivePlayer();
    auto* line = getLine();

    if (line == nullptr || getItems() == nullptr)
        return;

    // The first click that lists anew keeps the present position, say 300 pixels down, and starts
    // at the top. The second takes the 300 back and empties toggledFrom, so a third begins again
    // like the first. If the line needs no new list, a repaint is enough.
    if (line->BrowserControlMatteButtonClick (*getItems(), toolBar.GetMatteButtonState()))
        listAnewAt (std::exchange (toggledFrom, toggledFrom ? std::nullopt : std::optional (getPosition())).value_or (Position()));
    else
        holder.repaint();
}

//---- Sizes

void K4BaseBrowserController::applySizes()
{
    const auto& view = getThumbnailView();
    // A notification would run onValueChange, which calls this method again.
    holder.bottomBar.size.setValue (view.size, juce::dontSendNotification);
    holder.bottomBar.size.setEnabled (view.sizeFixed);

    if (grid == nullptr)
        return;

    grid->setView (view, getLine() != nullptr ? getLine()->getCellRatioType() : eSD);
}

void K4BaseBrowserController::customize()
{
    quietActivePlayer();

    // If the dialog returns no settings, the stored ones stay as they are.
    if (const auto changed = RUiBrowserCustomizationDialog::show (getThumbnailView(),
                                                                  getLine() == nullptr || getLine()->offersIconsOnMouseOver()))
    {
        getThumbnailView() = *changed;
        applySizes();
    }
}

//---- Layout

void K4BaseBrowserController::LoadBrowser (juce::Component* other)
{
    if (otherBrowser != nullptr)
        removeChildComponent (otherBrowser);

    otherBrowser = other;

    if (other != nullptr)
    {
        quietActivePlayer();
        addAndMakeVisible (other);
    }

    resized();
}

void K4BaseBrowserController::resized()
{
    auto area = getLocalBounds();
    const bool showsOwn = otherBrowser == nullptr;

    // Beside another browser all four parts are hidden. Otherwise this shows the tool bar and the
    // holder, while the filters and their bar are settled below.
    for (auto* part : std::initializer_list<juce::Component*> { &toolBar, &filterPanel, &columnBar, &holder })
        part->setVisible (showsOwn && (part->isVisible() || part == &toolBar || part == &holder));

    if (! showsOwn)
        return otherBrowser->setBounds (area);

    toolBar.setBounds (area.removeFromTop (K4ToolbarComponent::height));

    const auto* tab = getTab();
    // The filters need the button pressed, something to list, and a tab that does not hide them.
    const bool hasFilters = toolBar.GetFilterButtonState() && filterPanel.hasFilters() && ! (tab != nullptr && tab->hidesFilters);
    filterPanel.setVisible (hasFilters);
    columnBar.setVisible (hasFilters);

    if (hasFilters)
    {
        // The filters keep their width, and the items take the rest.
        constexpr int leastItems = 200;
        double least = 0, most = 0, width = 0;
        columns.getItemLayout (0, least, most, width);
        // In an area 1000 wide with filters of 220, the items prefer 1000 - 4 - 220 = 776. At 400
        // wide only 176 would be left, so the least width of 200 is used. The -1 is a proportion
        // and allows them up to the full width.
        columns.setItemLayout (2, leastItems, -1, juce::jmax ((double) leastItems, area.getWidth() - barWidth - width));

        juce::Component* parts[] { &filterPanel, &columnBar, &holder };
        columns.layOutComponents (parts, 3, area.getX(), area.getY(), area.getWidth(), area.getHeight(), false, true);
    }
    else
    {
        holder.setBounds (area);
    }
}
