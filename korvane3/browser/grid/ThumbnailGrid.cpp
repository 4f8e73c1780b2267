/*
 * Fills a grid with cells from its data source and turns what the user does there into a
 * selection, an opened folder or a playing clip. startLoading() takes the old cells away, gives
 * the base class a count and a function that makes one cell, then puts back the selection that the
 * data model holds. Later changes of the selection go the other way, into the data model. When the
 * source has its own items, the data model's selection, the status bar and the shared player are
 * left alone.
 */
#include <korvane3/browser/grid/ThumbnailGrid.h>
#include <korvane3/browser/grid/ItemCell.h>
#include <korvane3/browser/grid/SelectionAndPlayer.h>
#include <korvane3/catalog/SearchHitDetails.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacade.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/CardPanels.h>

static KvDataModel& model()                       { return *KvDataModel::getInstance(); }
static KvStateManager& state()                    { return *KvStateManager::getInstance(); }
static KvThumbnailViewController& controller()    { return KvGuiManager::getPanel<KvThumbnailViewController>(); }

// In the other view the cells play by themselves.
static bool showsWithPlayer()
{
    constexpr int thumbnails = 2;
    return state().getViewType() == thumbnails;
}

KvThumbnailViewport::KvThumbnailViewport()
{
    onSelectionChanged = [this] { selectionChanged(); };
    onChosen = [this] (int index, Choice how) { openOrPlay (index, how); };

    // Cells count from the start of the page, the data source from the start of the list: with
    // getFirstItem() at 50, cell 3 asks about item 53.
    getComponentMatrix().isLeftOutOfAll = [this] (int cell)    // what leads out of a folder
    {
        return ! showsFolders && dataSource != nullptr && dataSource->isParentEntry (getFirstItem() + cell);
    };

    onDeleteKey = [this]
    {
        // With none or several selected the key does nothing, and so it does if the one item has
        // no cell, or a cell of another type.
        if (const auto selected = getSelection(); selected.size() == 1)
            if (auto* cell = dynamic_cast<KvThumbnailPreviewCell*> (findCell (selected.front())))
                cell->deleteKeyPressed();
    };
}

// The base class holds the cells and is destroyed after inPlacePlayer, so the cells are cleared
// while that still exists.
KvThumbnailViewport::~KvThumbnailViewport()    { haltPreviousLoading(); }

//---- Loading

static ListSettings getSizesOfLineInView()
{
    ListSettings settings;
    settings.cellWidth = 164;
    settings.cellHeight = 144;
    settings.interCellSpacingX = 11;
    settings.interCellSpacingY = 8;

    // The sizes above stand if there is no facade, or for whatever it leaves unchanged.
    if (auto* facade = model().getCurrentFacade())
        facade->setCellSettings (settings);

    return settings;
}

void KvThumbnailViewport::startLoading()
{
    constexpr int folders = 2;
    // This comes before the test for a source, so that a grid whose source is gone ends up empty.
    haltPreviousLoading();

    if (dataSource == nullptr)
        return;

    // The source is counted before it is asked for single items, as it answers from the list that
    // it counted last.
    const int numFolders = dataSource->getNumOfFolder(), numItems = dataSource->getNumOfItems();
    // A folder view without folders falls back to the items.
    showsFolders = state().GetBrowserViewItem() == folders && numFolders > 0;
    selectsSeveral = dataSource->allowsSeveral();
    getComponentMatrix().setAllowMultipleSelection (selectsSeveral);

    if (getCellSizes == nullptr)
        getComponentMatrix().setSettings (getSizesOfLineInView());

    setItems (showsFolders ? numFolders : numItems, [this] (int index) -> std::unique_ptr<MatrixCell>
    {
        // By the time a cell is asked for, the source may be gone or the data model may hold
        // another list. The index would then mean a different item, so no cell is made.
        if (dataSource == nullptr || (! hasOwnItems() && dataSource->getItems() != model().getPlayItemsList()))    // replaced since
            return {};

        // An item that still lacks its details is given to the search thread first. Its cell is
        // made below without a check that they have arrived.
        if (const auto* item = showsFolders ? nullptr : dataSource->getDataForItem (index); item != nullptr && item->productData != nullptr
             && ! item->productData->detailsLoaded)
            SearchThread::getInstance()->completeFirst (*item);

        return showsFolders ? dataSource->getThumbnailFolderPreviewCell (index) : dataSource->getThumbnailPreviewCell (index);
    });

    if (hasOwnItems())
        return;

    // The entry that leads out of a folder is not counted: 21 cells with that entry first are
    // reported as 20. If item 0 has no cell here, nothing is taken off.
    KvGuiManager::getInstance()->statusBar.setNumItemstoDisplay (getComponentMatrix().getNumCells() - (findCell (0) != nullptr
                                                                                                        && dataSource->isParentEntry (0)
                                                                                                            ? 1 : 0));

    // A change of the view keeps the selection, but for what leads out of a folder.
    auto selected = model().getIndexNumbers();
    std::erase_if (selected, [this] (int index) { return dataSource->isParentEntry (index); });
    selectItems (selected);

    if (state().isSearchOn())
        SearchThread::getInstance()->startThread();
}

void KvThumbnailViewport::haltPreviousLoading()
{
    // The clip may be playing in one of the cells, so it stops before they go.
    inPlacePlayer.stop();
    clearItems();
}

//---- What the user does

void KvThumbnailViewport::selectionChanged()
{
    if (hasOwnItems())
        return;

    model().replaceIndexNumbers (getSelection());

    if (getNumSelectedItems() > 1)
        inPlacePlayer.stop();

    // Only an empty selection clears the shared player. What a new selection shows is decided in
    // openOrPlay().
    if (auto* player = controller().getPlayer(); player != nullptr && getNumSelectedItems() == 0)
    {
        player->stopPlaying();
        player->unloadMovie();
    }
}

bool KvThumbnailViewport::open (int index)
{
    // Folder cells open by the path of their folder. Otherwise the source decides whether the
    // entry at this index can be opened.
    if (auto* inView = model().getCurrentFacade(); showsFolders && inView != nullptr)
    {
        inView->openFolder (folderDataJuceStr (*dataSource->getFolder (index)));
        return true;
    }

    return dataSource->openItem (index);
}

void KvThumbnailViewport::openOrPlay (int index, Choice how)
{
    const bool isTwice = how == Choice::byDoubleClick || how == Choice::byReturnKey;

    // The order matters: a double click or the return key first tries to open the entry, and only
    // what does not open goes on to be played. A single click or an arrow key never opens
    // anything.
    if (dataSource == nullptr || hasOwnItems() || (isTwice && open (index)) || showsFolders || dataSource->isParentEntry (index))
        return;

    const auto line = model().getCurrentViewedProduct();
    auto* cell = dynamic_cast<KvThumbnailPreviewCell*> (findCell (index));

    // The shared player takes the item if the view has one, or if the line asks for it. An arrow
    // key in the other view, on a line without shownByArrowKey or neverPlays, reaches neither
    // branch and only moves the selection.
    if (const auto& traits = ProductLine::of (line).browse; showsWithPlayer() || traits.neverPlays
         || (how == Choice::byArrowKey && traits.shownByArrowKey))
    {
        // A double click, the return key and a choice made anew force playing. For the rest the
        // user's preference counts.
        controller().setCurrentItem (getDataForItem (index), isTwice || how == Choice::anew);

        if (auto* player = controller().getPlayer(); player != nullptr && how == Choice::byDoubleClick)
            player->ItemDoubleClicked();
    }
    // Layered pictures are left out: their page shows them.
    else if (cell != nullptr && how != Choice::byArrowKey && how != Choice::byDoubleClick && kindOf (line) != ItemKind::layeredPicture)
        cell->playInPlace (how == Choice::anew);
}

//---- What the program asks of the items

int KvThumbnailViewport::getNumOfItems()
{
    // Without a list of items the folders are counted.
    const auto* items = hasOwnItems() ? dataSource->getItems() : model().getPlayItemsList();
    return items != nullptr ? items->size() : (int) model().getFolderItemsList().size();
}

KvBatchItemDS* KvThumbnailViewport::getDataForItem (int row)
{
    return dataSource != nullptr ? dataSource->getDataForItem (row) : nullptr;
}

juce::SparseSet<int> KvThumbnailViewport::getSelectedItemsIndices()
{
    auto selected = getSelection();
    std::sort (selected.begin(), selected.end());
    juce::SparseSet<int> rows;

    // Neighbours join up: indexes 3, 4 and 7 become the ranges 3 to 5 and 7 to 8, ends excluded.
    for (const int index : selected)
        rows.addRange ({ index, index + 1 });

    return rows;
}

std::vector<KvBatchItemDS*> KvThumbnailViewport::getSelectedItemsData()
{
    return dataSource != nullptr ? dataSource->getItemsToAdd (getSelection(), showsFolders) : std::vector<KvBatchItemDS*>();
}

void KvThumbnailViewport::selectAllItems()
{
    if (! selectsSeveral)
        return;

    getComponentMatrix().selectAll();
}

void KvThumbnailViewport::deselectAllItems()
{
    getComponentMatrix().deselectAll();

    if (! hasOwnItems())
        model().clearIndex();
}

void KvThumbnailViewport::clearBrowser()
{
    if (hasOwnItems())
        return haltPreviousLoading();

    // -1 waits without a limit, so the search has ended before the lists are dropped below.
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

    // During a search with a selection made by the program the lists stay, and only the cells and
    // the clip go.
    if (! (state().isSearchOn() && state().programmaticSelection))
    {
        model().setPlayItemsList (nullptr);
        model().setFolderItemsList ({});
    }
}
