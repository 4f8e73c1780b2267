/*
 * Fills the grid with cells made by the data source and answers what the program asks about the
 * selection. startLoading() empties the grid, counts the cells, makes the first screenful at once
 * and leaves the rest to a timer; finishLoading() then restores the selection. Between the ticks,
 * nextCell and cellsToMake hold the progress, and haltPreviousLoading() resets them. Positions in
 * the list and in the matrix differ by page.getStart(), which must be added or taken off wherever
 * one becomes the other.
 */
#include <korvane3/browser/grid/KvThumbnailViewport.h>
#include <korvane3/browser/grid/KvThumbnailPreviewCell.h>
#include <korvane3/browser/grid/KvThumbnailViewController.h>
#include <korvane3/catalog/SearchThread.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacade.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/KvGuiManager.h>
#include <widgetry/skin/SkinSelector.h>

static KvDataModel& model()       { return *KvDataModel::getInstance(); }
static KvStateManager& state()    { return *KvStateManager::getInstance(); }

KvThumbnailViewport::KvThumbnailViewport()
{
    setScrollBarThickness (13);
    setScrollBarsShown (true, false);
    setSingleStepSizes (16, 40);    // a step of the wheel: most of a row
    matrix.setAllowMultipleSelection (true);
    matrix.setAlignment (CellGrid::left);
    setViewedComponent (&matrix, false);
}

KvThumbnailViewport::~KvThumbnailViewport()    { haltPreviousLoading(); }

void KvThumbnailViewport::paint (juce::Graphics& g)    { g.fillAll (SkinSelector::getSkinInstance().getBrowserPanelBackgroundColour()); }

//---- Loading

int KvThumbnailViewport::countCells()
{
    constexpr int folders = 2;

    if (dataSource == nullptr)
        return 0;

    const int numFolders = dataSource->getNumOfFolder(), numItems = dataSource->getNumOfItems();
    // Where there are no folders, the folder view falls back to the items.
    showsFolders = state().GetBrowserViewItem() == folders && numFolders > 0;
    // The part of the page that the list really has: page 40 to 60 of a list of 50 gives 10 cells,
    // a page behind its end gives none, and the default page gives the whole list.
    return page.getIntersectionWith ({ 0, showsFolders ? numFolders : numItems }).getLength();
}

void KvThumbnailViewport::layOutCells()
{
    ListSettings settings;
    settings.cellWidth = 164;
    settings.cellHeight = 144;
    settings.interCellSpacingX = 11;
    settings.interCellSpacingY = 8;

    // Sizes set by the browser go before the facade's. The width passed leaves out the scroll bar,
    // whether it shows or not.
    if (getCellSizes != nullptr)
        settings = getCellSizes (getWidth() - getScrollBarThickness());
    else if (auto* facade = model().getCurrentFacade())
        facade->setCellSettings (settings);

    matrix.setSettings (settings);
}

void KvThumbnailViewport::resized()
{
    Viewport::resized();

    // Of the two kinds of sizes, only these are computed from the width.
    if (getCellSizes != nullptr)
        layOutCells();
}

void KvThumbnailViewport::startLoading()
{
    // Must come before the counting, as it sets cellsToMake to zero.
    haltPreviousLoading();
    cellsToMake = countCells();
    setViewPosition (0, 0);

    layOutCells();

    const auto& sizes = matrix.getSettings();
    // Rounded up generously, as the view must be full at once: 700 x 500 with cells of 164 x 144
    // gives 5 columns and 5 rows, so 25 cells. The spacing is left out, which errs towards too
    // many.
    const int columns = getWidth() / sizes.cellWidth + 1, rows = getHeight() / sizes.cellHeight + 2;
    addCells (columns * rows);
    startTimer (10);    // a timer that is due again after its own work is called again at once, before any input
}

void KvThumbnailViewport::timerCallback()
{
    // The end is reached on a tick of its own, even for an empty list, so the status bar is set
    // then too.
    if (nextCell < cellsToMake)
        addCells (1);
    else
        finishLoading();
}

// As many as a moment allows.
void KvThumbnailViewport::addCells (int atLeast)
{
    constexpr double milliseconds = 4;
    const auto end = juce::Time::getMillisecondCounterHiRes() + milliseconds;

    // Makes the number asked for however long that takes, then goes on until the 4 ms are over.
    // With at least one cell for each tick, loading advances even if a single cell takes longer.
    for (const int needed = nextCell + atLeast; nextCell < cellsToMake && (nextCell < needed || juce::Time::getMillisecondCounterHiRes() < end); ++nextCell)
    {
        const int place = page.getStart() + nextCell;

        // Where the source gives no cell the place is passed over, and nextCell moves on, so
        // loading still ends.
        if (auto cell = showsFolders ? dataSource->getThumbnailFolderPreviewCell (place) : dataSource->getThumbnailPreviewCell (place))
            matrix.addCell (std::move (cell));
    }
}

void KvThumbnailViewport::finishLoading()
{
    stopTimer();
    const auto* first = showsFolders || dataSource == nullptr ? nullptr : dataSource->getDataForItem (0);
    // The ".." entry has a cell but is not counted as an item: 31 cells are reported as 30.
    const bool leadsOut = first != nullptr && first->productData->getItemID() == "..";
    KvGuiManager::getInstance()->statusBar.setNumItemstoDisplay (cellsToMake - (leadsOut ? 1 : 0));

    // A change of the view keeps the selection.
    if (matrix.getSelectedCell().empty())
    {
        std::vector<int> cells;

        // The model holds positions in the list, the matrix wants those on the page: with page 40
        // to 60, index 43 selects cell 3, and index 12 is left out.
        for (const int index : model().getIndexNumbers())
            if (page.contains (index))
                cells.push_back (index - page.getStart());

        matrix.selectCellsWithIndices (cells);
    }

    if (state().isSearchOn())
        SearchThread::getInstance()->startThread();
}

void KvThumbnailViewport::haltPreviousLoading()
{
    stopTimer();
    inPlacePlayer.stop();
    cellsToMake = nextCell = 0;

    // This may be called from a cell's own handler, which goes on after it.
    auto cells = matrix.removeAllCells (true);
    // Appended, not assigned: cells from an earlier call may still be waiting here, and one of
    // them may be running its handler.
    std::move (cells.begin(), cells.end(), std::back_inserter (removedCells));

    if (! removedCells.empty())
        juce::MessageManager::callAsync ([grid = SafePointer<KvThumbnailViewport> (this)]
        {
            // The grid may be deleted before the message arrives. Its cells then went with it.
            if (grid != nullptr)
                grid->removedCells.clear();
        });
}

void KvThumbnailViewport::itemChanged (int index)
{
    // An index off the page, or one whose cell is not made yet, is passed over. Such a cell reads
    // its item when it comes into view.
    if (const int place = index - page.getStart(); juce::isPositiveAndBelow (place, matrix.getNumCells()))
        if (auto* cell = dynamic_cast<KvThumbnailPreviewCell*> (&matrix.getCell (place)))
            cell->itemChanged();
}

void KvThumbnailViewport::removeQuicktime()
{
    // The last of the list is the cell selected last.
    if (! matrix.getSelectedCell().empty())
        matrix.getSelectedCell().back()->removeQTComponent();
}

//---- What the program asks of the items

int KvThumbnailViewport::getNumOfItems()
{
    // The play list goes first; without one, the folder list is counted.
    const auto* items = model().getPlayItemsList();
    return items != nullptr ? items->size() : (int) model().getFolderItemsList().size();
}

KvBatchItemDS* KvThumbnailViewport::getDataForItem (int row)    { return dataSource != nullptr ? dataSource->getDataForItem (row) : nullptr; }

juce::SparseSet<int> KvThumbnailViewport::getSelectedItemsIndices()
{
    juce::SparseSet<int> rows;

    for (const int index : matrix.getSelectedIndices())
        rows.addRange (juce::Range<int>::withStartAndLength (page.getStart() + index, 1));

    return rows;
}

std::vector<KvBatchItemDS*> KvThumbnailViewport::getSelectedItemsData()
{
    std::vector<KvBatchItemDS*> items;

    // A folder's cell adds its whole content and ".." adds nothing, so the result can be longer or
    // shorter than getNumSelectedItems().
    for (auto* selected : matrix.getSelectedCell())
        if (auto* cell = dynamic_cast<KvThumbnailPreviewCell*> (selected))
            for (auto* item : cell->getItems())
                items.push_back (item);

    return items;
}

void KvThumbnailViewport::selectAllItems()    { matrix.selectAll(); }

void KvThumbnailViewport::deselectAllItems()
{
    matrix.deselectAll();
    model().clearIndex();
}

void KvThumbnailViewport::clearBrowser()
{
    // With -1 the call waits without limit, so the search has ended before cells and lists are
    // taken away.
    SearchThread::getInstance()->stopThread (-1);
    auto& gui = *KvGuiManager::getInstance();
    gui.statusBar.setNumItemstoDisplay (0);

    if (auto* player = KvGuiManager::getPanel<KvThumbnailViewController>().getPlayer())
    {
        player->stopPlaying();
        player->unloadMovie();
    }

    haltPreviousLoading();
    repaint();    // the hint that is written over an empty page is larger than the cells that went
    state().setBrowserHaveItems (false);

    // While a search is on and the selection is made by the program, the lists stay and only the
    // cells go.
    if (! (state().isSearchOn() && state().programmaticSelection))
    {
        model().setPlayItemsList (nullptr);
        model().setFolderItemsList ({});
    }
}

void KvThumbnailViewport::DeleteSelectedCells (bool allowEmpty)
{
    // Deleted by a later message, as the call may come from a handler of one of these cells. The
    // shared pointer makes the lambda copyable, as callAsync() needs, and keeps the cells
    // independent of the grid's own life.
    auto cells = std::make_shared<ComponentMatrix::Cells> (matrix.removeSelectedCells (allowEmpty));
    juce::MessageManager::callAsync ([cells] { cells->clear(); });
}
