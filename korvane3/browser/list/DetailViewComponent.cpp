/*
 * Shows the items of a data source, or its folders if it has no items, as a list under sortable
 * column headings. displayItemList takes over source, columns and player, sorts the rows and
 * selects again what was selected before. The selection is mirrored as row numbers in the data
 * model, so whatever reorders the rows must remember the selected items by pointer and find their
 * rows afterwards. Clicks and keys end in play or show, which hand an item to the player. The
 * column layout is kept in the preferences for each product line.
 */
#include <korvane3/browser/list/DetailViewComponent.h>
#include <korvane3/browser/ItemMenu.h>
#include <korvane3/browser/list/BrowserUtilities.h>
#include <korvane3/catalog/Listings.h>
#include <korvane3/catalog/SearchThread.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacade.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/KvGuiManager.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <platform/desktop/Documents.h>

static KvDataModel& dataModel()    { return *KvDataModel::getInstance(); }
static KvStateManager& state()     { return *KvStateManager::getInstance(); }

// The header is made here and used by reference, but the last line gives it to the list box, which
// deletes it. Nothing else may delete it or put another header in its place while the reference is
// in use.
DetailViewComponent::DetailViewComponent() : JuceSimpleListBox ("Data Browser"), header (*new KvDBListHeader())
{
    constexpr int headerHeight = 21, rowHeight = 16;
    setRowHeight (rowHeight);
    setMultipleSelectionEnabled (true);
    header.setSize (100, headerHeight);
    header.setStretchToFitActive (true);
    header.addListener (this);
    header.getTextWidth = [this] (auto& column) { return getTextWidth (column); };
    ListBox::setHeaderComponent (std::unique_ptr<juce::Component> (&header));
}

// The list box deletes the header only after this body, so it can still be reached here. Without
// these calls header and player would keep a pointer to a list that is gone.
DetailViewComponent::~DetailViewComponent()
{
    header.removeListener (this);

    if (player != nullptr)
        player->removeChangeListener (this);
}

//---- What it shows

void DetailViewComponent::displayItemList (KvThumbnailViewDataSource& newSource, const std::vector<HeaderInfo>& columns, KvPlayer* newPlayer)
{
    // Removed before the new one is added: if both are the same player, the other order would
    // leave the list without its messages.
    if (player != nullptr)
        player->removeChangeListener (this);

    if (newPlayer != nullptr)
        newPlayer->addChangeListener (this);

    player = newPlayer;
    playing = nullptr;
    source = &newSource;
    const int numItems = newSource.getNumOfItems(), numFolders = newSource.getNumOfFolder();
    // A source with neither items nor folders counts as showing folders, with no rows.
    showsFolders = numItems == 0;
    numRows = showsFolders ? numFolders : numItems;

    const auto wanted = std::vector<int> (dataModel().getIndexNumbers());
    std::vector<KvBatchItemDS*> selected;

    // The numbers belong to the order before sorting. They become item pointers here, because
    // after sort() the same number can mean another item.
    for (const int row : wanted)
        if (auto* item = newSource.getDataForItem (row))
            selected.push_back (item);

    // Comes before sort(), which asks the header for the sorted column.
    restoreColumns (columns);
    // Emptied before updateContent, which would otherwise cut off selected rows beyond the new end
    // and report that as a change by the user.
    setSelectedRows ({}, juce::dontSendNotification);
    updateContent();
    scrollToEnsureRowIsOnscreen (0);
    sort();
    selectRowsOf (selected);

    // The exchange stands first in the condition, so the request is used up even when nothing is
    // selected or there is no player.
    if (std::exchange (state().detailedViewSwitchPending, false) && ! selected.empty() && player != nullptr)
        player->playItem (selected.front());

    // The entry ".." is a way up and isn't counted as an item.
    KvGuiManager::getInstance()->statusBar.setNumItemstoDisplay (numRows - (isParentEntry (0) ? 1 : 0));

    if (state().isSearchOn())
        SearchThread::getInstance()->startThread();
}

// Reorders the data model's own list, not a copy, so callers must have their selected items as
// pointers before. Without a sorted column the order stays, but the songs are lit anew in any
// case, since that depends on which rows are neighbours.
void DetailViewComponent::sort()
{
    const auto [column, forwards] = header.getCurrentlySortedColumn();

    if (auto* items = dataModel().getPlayItemsList(); items != nullptr && column.isNotEmpty() && ! showsFolders)
        BrowserUtilities::sortOnColumnClicked (*items, column, forwards);

    lightSongs();
}

void DetailViewComponent::lightSongs()
{
    litRows.assign ((size_t) numRows, false);

    for (int row = 1; row < numRows && ! showsFolders; ++row)
    {
        const auto &data = *getDataForItem (row)->productData, &previous = *getDataForItem (row - 1)->productData;
        // The light changes with each new song name and stays within the same one, so that
        // neighbouring songs can be told apart. Names A, A, B, B, C give dark, dark, lit, lit,
        // dark. The first row is always dark, and so is any row of another kind of product.
        litRows[(size_t) row] = isMultitrackSongLine (data.productType) && litRows[(size_t) row - 1] != (data.getItemName() != previous.getItemName());
    }
}

void DetailViewComponent::tableSortOrderChanged (juce::TableHeaderComponent*)
{
    // Stored before the return below, so that the layout is also kept while folders are shown.
    storeColumns();

    if (showsFolders || source == nullptr)
        return;

    // Taken before sort(), after which the selected row numbers would stand for other items.
    const auto selected = getSelectedItemsData();
    sort();
    selectRowsOf (selected);
    updateContent();
    repaint();
}

void DetailViewComponent::selectRowsOf (const std::vector<KvBatchItemDS*>& items)
{
    if (showsFolders)
        return;

    const std::unordered_set<KvBatchItemDS*> wanted (items.begin(), items.end());
    juce::SparseSet<int> rows;
    // setSelectedRows below sends no notification, so selectedRowsChanged doesn't run and the
    // model's numbers must be replaced by hand.
    dataModel().clearIndex();

    for (int row = 0; row < numRows; ++row)
    {
        if (wanted.count (getDataForItem (row)) > 0)
        {
            // The end of the range is exclusive: row 4 is added as 4 to 5.
            rows.addRange ({ row, row + 1 });
            dataModel().setIndexNumbers (row);
        }
    }

    setSelectedRows (rows, juce::dontSendNotification);

    if (! rows.isEmpty())
        scrollToEnsureRowIsOnscreen (rows[0]);
}

bool DetailViewComponent::isParentEntry (int row)
{
    const auto* item = getDataForItem (row);
    return item != nullptr && item->productData != nullptr && item->productData->getItemID() == "..";
}

//---- Columns

void DetailViewComponent::restoreColumns (const std::vector<HeaderInfo>& columns)
{
    header.setColumns (columns);

    // The exchange sets the new line and compares the old one with it, so the stored layout is
    // read only when the product line changes. From here on storeColumns writes to the record of
    // the new line.
    if (const auto inView = dataModel().getCurrentViewedProduct(); std::exchange (line, inView) != inView)
        header.restoreLayout (KvUserPreferences::getInstance()->GetHeaderOnProductType (line));
}

void DetailViewComponent::storeColumns()
{
    // Without a product line there is no record to write to.
    if (line != kNoProductType)
        KvUserPreferences::getInstance()->GetHeaderOnProductType (line) = header.getLayout();
}

void DetailViewComponent::resized()
{
    // The list box lays out its viewport first, since the columns are fitted to the width that is
    // visible in it. The minimum content width then follows the columns, and the list scrolls
    // sideways where they need more room.
    ListBox::resized();
    header.resizeAllColumnsToFit (getVisibleContentWidth());
    setMinimumContentWidth (header.getTotalWidth());
}

void DetailViewComponent::tableColumnsResized (juce::TableHeaderComponent*)
{
    setMinimumContentWidth (header.getTotalWidth());
    storeColumns();
    repaint();
}

void DetailViewComponent::tableColumnsChanged (juce::TableHeaderComponent*)
{
    resized();
    storeColumns();
}

void DetailViewComponent::ResizeToFit (juce::TableHeaderComponent*, int id)     { header.fit (id); }

//---- What the user does

void DetailViewComponent::play (int row)
{
    auto* item = getDataForItem (row);

    if (item == nullptr || player == nullptr || isParentEntry (row))
        return;

    // The old movie is stopped and unloaded before the next one is handed over. playing marks the
    // row that getStateImage draws with the player's state.
    player->stopPlaying();
    player->unloadMovie();
    playing = item;
    player->playItem (item);
    player->startPlaying();
    repaint();
}

// Without automatic playing the item is loaded but not started, so the user sees it and starts it
// himself.
void DetailViewComponent::show (int row)
{
    if (KvUserPreferences::getInstance()->general().autoPlay)
        return play (row);

    if (auto* item = getDataForItem (row); item != nullptr && player != nullptr && ! isParentEntry (row))
    {
        player->stopPlaying();
        player->unloadMovie();
        playing = item;
        player->playItem (item);
    }
}

bool DetailViewComponent::keyPressed (const juce::KeyPress& key)
{
    // The list box reports a changed selection during this call, and selectedRowsChanged then
    // knows that a key caused it. The old value comes back when the call ends.
    const juce::ScopedValueSetter<bool> byKey (selectsByKey, true);
    return JuceSimpleListBox::keyPressed (key);
}

void DetailViewComponent::selectedRowsChanged (int lastRow)
{
    const auto rows = getSelectedRows();
    dataModel().clearIndex();

    for (int i = 0; i < rows.size(); ++i)
        dataModel().setIndexNumbers (rows[i]);

    // Clicks are left to listBoxItemClicked, or an item would be loaded twice. A selection of
    // several rows loads nothing.
    if (selectsByKey && rows.size() == 1)
        show (lastRow);
}

void DetailViewComponent::listBoxItemClicked (int row, const juce::MouseEvent& e)
{
    const int number = getNumSelectedRows();

    if (number > 1)
        juce::Logger::writeToLog ("User Selected " + juce::String (number) + " Files ");

    if (e.mods.isPopupMenu())
    {
        if (! isParentEntry (row))
            showItemMenu (getDataForItem (row), number, "DetailViewComponent");
    }
    else if (useSwitchAt (row, e.getPosition()))
    {
        // useSwitchAt has already worked the switch. With Command or Shift held the click was
        // meant for the selection, so nothing is played.
        if (! e.mods.isCommandDown() && ! e.mods.isShiftDown())
            play (row);
    }
    else if (const auto document = getDocumentAt (row, e.getPosition()); document != juce::File())
    {
        desktop::openDocument (document);
    }
    else if (number == 1 && isRowSelected (row) && e.getNumberOfClicks() == 1)
    {
        // The second click of a double click has a count of 2 and doesn't load the item again
        // before listBoxItemDoubleClicked.
        show (row);
    }
}

void DetailViewComponent::listBoxItemDoubleClicked (int row, const juce::MouseEvent& e)
{
    auto* facade = dataModel().getCurrentFacade();

    if (e.mods.isPopupMenu() || facade == nullptr || source == nullptr)
        return;

    if (showsFolders)
    {
        if (const auto* folder = source->getFolder (row))
            facade->openFolder (folderDataJuceStr (*folder));
    }
    else if (auto* item = getDataForItem (row); item != nullptr && ! facade->openItem (*item))
    {
        // Reached when the facade didn't open the item itself.
        play (row);
    }
}

void DetailViewComponent::spaceBarKeyPressed (int)
{
    if (player != nullptr && player->isMovieStopped() && ! getSelectedRows().isEmpty())
        play (getSelectedRows()[0]);
}

//---- Drags

juce::var DetailViewComponent::getDragSourceDescription (const juce::SparseSet<int>& rows)
{
    // An empty var tells the list box not to start a drag. The entry ".." can't be dragged alone,
    // but doesn't prevent a drag together with others.
    return rows.size() == 1 && isParentEntry (rows[0]) ? juce::var() : juce::var (dragDescription);
}

juce::ScaledImage DetailViewComponent::createSnapshotOfRows (const juce::SparseSet<int>& rows, int& x, int& y)
{
    const auto* first = getDataForItem (rows[0]);
    // Without "..", which can only be the first of the rows as they are in ascending order. With
    // fewer than two items left, the list box draws its usual picture.
    const int number = rows.size() - (isParentEntry (rows[0]) ? 1 : 0);

    if (first == nullptr || number < 2)
        return JuceSimpleListBox::createSnapshotOfRows (rows, x, y);

    const auto mouse = getMouseXYRelative();
    x = mouse.x;
    y = mouse.y;
    return makeDragImage (*getDataForItem (rows[rows.size() - 1]), number);
}

std::vector<KvBatchItemDS*> DetailViewComponent::getSelectedItemsData()
{
    std::vector<KvBatchItemDS*> items;
    const auto rows = getSelectedRows();

    if (! showsFolders)
    {
        for (int i = 0; i < rows.size(); ++i)
            if (auto* item = getDataForItem (rows[i]))
                items.push_back (item);

        return items;
    }

    auto content = std::make_unique<KvBatchItems>();

    for (int i = 0; i < rows.size(); ++i)
    {
        if (auto list = KorvaneDB::getContentsOnFolderSet (dataModel().getCurrentViewedProduct(), dataModel().getCurrentViewedVolume(), dataModel().getActiveVolumeVersion(),
                                                           dataModel().getActiveCategory(), source->getFolder (rows[i])->name))
        {
            // The pointers are copied to content, which owns them from now on. The list must then
            // let go of them without deleting, or the items would be deleted twice.
            content->addArray (*list);
            list->clearQuick (false);
        }
    }

    // The items returned for folders belong to folderContent. They live until the next call that
    // collects folders, so callers must not keep the pointers longer.
    folderContent = std::move (content);
    return { folderContent->begin(), folderContent->end() };
}

//---- For the whole list

void DetailViewComponent::deselectAllItems()
{
    deselectAllRows();
    // deselectAllRows reports a change only if a row was selected. Numbers the model still had
    // without one are removed here.
    dataModel().clearIndex();
}

void DetailViewComponent::clearBrowser()
{
    // Waits without a time limit until the search has ended, before the lists below are taken
    // away.
    SearchThread::getInstance()->stopThread (-1);
    KvGuiManager::getInstance()->statusBar.setNumItemstoDisplay (0);

    if (player != nullptr)
    {
        player->stopPlaying();
        player->unloadMovie();
        player->clearAll();
    }

    playing = nullptr;
    // Set before updateContent, which asks for the number of rows and removes those beyond it.
    numRows = 0;
    setSelectedRows ({}, juce::dontSendNotification);
    updateContent();
    repaint();    // a hint is written over the empty page
    state().setBrowserHaveItems (false);

    // While a search is on and the selection is made by the program, the model keeps its lists.
    if (! (state().isSearchOn() && state().programmaticSelection))
    {
        dataModel().setPlayItemsList (nullptr);
        dataModel().setFolderItemsList ({});
    }
}
