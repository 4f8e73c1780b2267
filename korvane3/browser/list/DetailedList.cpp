/*
 * Runs a detailed list of items or folders, in which the members of a group can be folded under a
 * head. Two numberings are in use: a row is what the list box shows, a place is an index into the
 * source's items, and rows translates between them. findRows builds the rows anew and lights the
 * songs. Sorting and folding can move items to other rows, so the selection is carried across as
 * item pointers, while the data model holds it as places. Mouse and keys lead to load, which hands
 * an item to the player, and play also starts it.
 */
#include <korvane3/browser/list/DetailedList.h>
#include <korvane3/browser/ItemMenu.h>
#include <korvane3/browser/library/LineInLibraryBrowser.h>
#include <korvane3/catalog/SearchHitDetails.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <platform/desktop/Documents.h>
#include <widgetry/lists/ItemMenuPlace.h>

static KvDataModel& dataModel()    { return *KvDataModel::getInstance(); }
static KvStateManager& state()     { return *KvStateManager::getInstance(); }

DetailViewComponent::DetailViewComponent() : JuceSimpleListBox ("Data Browser"), header (*new KvDBListHeader())
{
    constexpr int rowHeight = 16;
    setRowHeight (rowHeight);
    setMultipleSelectionEnabled (true);
    header.addListener (this);
    header.getTextWidth = [this] (auto& column) { return getTextWidth (column); };
    // Asked at the time of the click, so headings sort items but not folders, whatever the list
    // shows by then.
    header.canBeSorted = [this] { return ! showsFolders; };
    // The list box owns the header from here on and deletes it after the destructor's body, which
    // can therefore still use the reference.
    ListBox::setHeaderComponent (std::unique_ptr<juce::Component> (&header));
}

// Both would otherwise go on calling a list that no longer exists.
DetailViewComponent::~DetailViewComponent()
{
    header.removeListener (this);

    if (player != nullptr)
        player->removeChangeListener (this);
}

//---- What it shows

void DetailViewComponent::displayItemList (KvThumbnailViewDataSource& newSource, const std::vector<HeaderInfo>& columns,
                                           KvPlayer* newPlayer)
{
    // Removal comes first, so that the same player passed again ends up with this list as its
    // listener.
    if (player != nullptr)
        player->removeChangeListener (this);

    if (newPlayer != nullptr)
        newPlayer->addChangeListener (this);

    player = newPlayer;
    playing = nullptr;
    source = &newSource;
    const int numItems = newSource.getNumOfItems(), numFolders = newSource.getNumOfFolder();
    constexpr int folders = 2;
    // While folders are in view, the source may still have the items that were shown before.
    showsFolders = numItems == 0 || (numFolders > 0 && state().GetBrowserViewItem() == folders);
    // A first value, which findRows replaces when items are shown. showsFolders and source must be
    // set by now, since findRows reads both.
    numRows = numFolders;
    findRows();

    const auto wanted = std::vector<int> (dataModel().getIndexNumbers());
    std::vector<KvBatchItemDS*> selected;

    // The model's numbers are places in the order before sorting. Item pointers outlast the sort
    // below.
    for (const int place : wanted)
        if (auto* item = newSource.getDataForItem (place))
            selected.push_back (item);

    // Sets line, which the check for lists below needs, and the sorted column that sort() asks
    // for.
    restoreColumns (columns);
    // Done without notification and before updateContent, which would report selected rows beyond
    // the new end as a change.
    setSelectedRows ({}, juce::dontSendNotification);
    updateContent();
    rowLeftLast = -1;    // it was another list's
    scrollToEnsureRowIsOnscreen (0);

    // Elsewhere items keep the catalog's order until the user chooses another.
    if (line == kMyLists && ! showsFolders && header.getCurrentlySortedColumn().column.isEmpty())
        header.setCurrentlySortedColumn ({ "Description" });

    // Also lights the songs again: findRows did so before restoreColumns could change isOfLibrary.
    sort();
    selectRowsOf (selected);

    // The exchange clears the request in any case. When it was set, the first selected item is
    // loaded. Otherwise the selected row is loaded and stopped, unless a movie is playing, which
    // isn't interrupted.
    if (std::exchange (state().detailedViewSwitchPending, false) && ! selected.empty() && player != nullptr)
        load (*selected.front());
    else if (! selected.empty() && player != nullptr && ! player->isMoviePlaying() && load (getSelectedRow()))
        player->stopPlaying();    // the user comes back to it: it waits for him

    showNumberOfRows();

    if (state().isSearchOn())
        SearchThread::getInstance()->startThread();
}

void DetailViewComponent::showNumberOfRows()
{
    // The entry ".." isn't counted.
    KvGuiManager::getInstance()->statusBar.setNumItemstoDisplay (numRows - (isParentEntry (0) ? 1 : 0));
}

void DetailViewComponent::findRows()
{
    auto* facade = dataModel().getCurrentFacade();
    const auto* hooks = facade != nullptr ? facade->getBrowserController() : nullptr;
    // With folders in view, rows gets no items and stays empty. Which items form a group is
    // decided by the facade's browser controller; without one, all get the same empty name.
    rows.setItems (showsFolders ? nullptr : source->getItems(),
                   [hooks] (auto& data) { return hooks != nullptr ? hooks->getFoldingGroup (data) : juce::String(); });

    // For folders the number set by displayItemList stays. It must be right before lightSongs,
    // which makes one light for each row.
    if (! showsFolders)
        numRows = rows.getNumRows();

    lightSongs();
}

// The names by which a search result is sorted are known only when it is complete, which is told by another call for the first item.
void DetailViewComponent::itemChanged (int index)
{
    // The index is a place, while repainting needs the row.
    repaintRow (rows.getRow (index));

    if (index == 0)
        header.reSortTable();
}

void DetailViewComponent::sort()
{
    if (const auto [column, forwards] = header.getCurrentlySortedColumn(); column.isNotEmpty())
        rows.sort (column, forwards);

    // Needed even when nothing was sorted, because the light of a row depends on the row above it.
    lightSongs();
}

std::vector<int> DetailViewComponent::getSelectedPlaces() const
{
    std::vector<int> places;

    for (const auto selected = getSelectedRows(); const auto& range : selected.getRanges())
        for (int row = range.getStart(); row < range.getEnd(); ++row)
            places.push_back (showsFolders ? row : rows.getPlace (row));

    return places;
}

void DetailViewComponent::lightSongs()
{
    litRows.assign ((size_t) numRows, false);

    for (int row = 1; row < numRows && ! showsFolders; ++row)
    {
        const auto &data = *getDataForItem (row)->productData, &previous = *getDataForItem (row - 1)->productData;
        // A member of a group counts as the same song as the row above, even if its name differs.
        const bool isSameSong = data.getItemName() == previous.getItemName() || rows.getHead (rows.getPlace (row)) >= 0;
        // The same song takes over the light of the row above and another song turns it round: A,
        // A, B, C give dark, dark, lit, dark. Other kinds of items and library lists stay dark.
        litRows[(size_t) row] = kindOf (data.productType) == ItemKind::song && ! isOfLibrary && litRows[(size_t) row - 1] == isSameSong;
    }
}

void DetailViewComponent::tableSortOrderChanged (juce::TableHeaderComponent*)
{
    // The layout is kept even when there is nothing to sort.
    storeColumns();

    // The header reports later than the click, and by then the list may have been cleared or
    // replaced. The source is sorted only while its items are still the model's list.
    if (showsFolders || source == nullptr || numRows == 0 || source->getItems() != dataModel().getPlayItemsList())
        return;

    std::vector<KvBatchItemDS*> selected;

    // Pointers are collected before sort(), as places and rows may mean other items after it.
    for (const int place : getSelectedPlaces())
        selected.push_back (source->getDataForItem (place));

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
    juce::SparseSet<int> found;

    // Only rows are searched, so an item folded away drops out of the selection.
    for (int row = 0; row < numRows; ++row)
        if (wanted.count (getDataForItem (row)) > 0)
            found.addRange ({ row, row + 1 });

    setSelectedRows (found, juce::dontSendNotification);
    // Nothing was notified, so the model is told here. It has to follow setSelectedRows, because
    // getSelectedPlaces reads the selection back from the list.
    dataModel().replaceIndexNumbers (getSelectedPlaces());

    if (! found.isEmpty())
        scrollToEnsureRowIsOnscreen (found[0]);
}

bool DetailViewComponent::isParentEntry (int row)
{
    const auto* item = getDataForItem (row);
    return item != nullptr && item->productData != nullptr && item->productData->getItemID() == "..";
}

//---- Columns

void DetailViewComponent::restoreColumns (const std::vector<HeaderInfo>& columns)
{
    const auto inView = dataModel().getCurrentViewedProduct();

    // With the same line and the same columns the header is left alone, and with it what the user
    // has changed.
    if (inView == line && columns == pageColumns)
        return;

    // Must come before line changes, or the old columns would be written to the record of the new
    // line.
    storeColumns();    // the header tells of changes only later
    line = inView;
    isOfLibrary = ProductLine::of (line).browse.libraryBrowser;
    pageColumns = columns;
    header.setSize (header.getWidth(), isOfLibrary ? 16 : 21);
    // The scroll bar's width is taken off whether it shows or not, as in resized(), so the columns
    // don't jump when it appears.
    header.setColumns (columns, KvUserPreferences::getInstance()->GetHeaderOnProductType (line),
                       getWidth() - getViewport()->getScrollBarThickness(),
                       isOfLibrary);
    // The header may have another height now, so the list box has to lay out its rows again.
    resized();
}

void DetailViewComponent::storeColumns()
{
    if (line == kNoProductType)
        return;

    auto& preferences = *KvUserPreferences::getInstance();
    // Writes into the preferences' own record, where entries of columns that this page doesn't
    // have are kept.
    header.writeLayout (preferences.GetHeaderOnProductType (line));

    // The songs' columns have a record of their own, with which a line starts that has no layout yet.
    static constexpr std::pair<const char*, int ColumnData::*> songColumns[]
    {
        { "Artist(s)", &ColumnData::artist }, { "Duration", &ColumnData::duration }, { "Volume", &ColumnData::volume },
            { "Keywords", &ColumnData::keywords },
        { "Disc ID", &ColumnData::discID }, { "Composer(s)", &ColumnData::composer }, { "Lyricist(s)", &ColumnData::lyricist },
        { "Publisher", &ColumnData::publisher }, { "Copyright Info", &ColumnData::copyDate }, { "Tempo/Meter", &ColumnData::tempo }
    };

    // Each listed column gets 1 if it is shown and 0 if it is hidden or not on the page. Library
    // lists are left out, as they can also show the columns of other lists.
    if (kindOf (line) == ItemKind::song && ! ProductLine::of (line).browse.libraryBrowser)
        for (const auto shown = header.getShownColumns(); const auto& [title, flag] : songColumns)
            preferences.GetColumnData().*flag = shown.contains (title) ? 1 : 0;
}

void DetailViewComponent::resized()
{
    ListBox::resized();
    // The columns are filled first, since the total width taken next depends on it.
    header.fill (getWidth() - getViewport()->getScrollBarThickness());
    setMinimumContentWidth (header.getTotalWidth());
}

void DetailViewComponent::tableColumnsResized (juce::TableHeaderComponent*)
{
    resized();
    storeColumns();
    repaint();
}

void DetailViewComponent::tableColumnsChanged (juce::TableHeaderComponent*)
{
    // Showing or hiding a column changes the width left for the others, so they are laid out
    // before the result is stored.
    resized();
    storeColumns();
}

void DetailViewComponent::ResizeToFit (juce::TableHeaderComponent*, int id)     { header.fit (id); }

//---- What the user does

KvBatchItemDS* DetailViewComponent::getItemToPlay (int row)
{
    // A head stands for its group, and its first member is what gets played. This relies on the
    // members following their head directly in the source.
    return isHead (row) ? source->getDataForItem (rows.getPlace (row) + 1) : getDataForItem (row);
}

bool DetailViewComponent::load (int row)
{
    auto* item = getItemToPlay (row);

    // False tells play() that nothing was loaded and that the player must not be started. The
    // entry ".." has nothing to play.
    if (item == nullptr || player == nullptr || isParentEntry (row))
        return false;

    load (*item);
    return true;
}

// The player must exist; both callers check that. It is emptied before the next item comes.
void DetailViewComponent::load (KvBatchItemDS& item)
{
    player->stopPlaying();
    player->unloadMovie();
    playing = &item;

    // Set before playItem, so that what the item itself brings can still override it.
    if (item.productData != nullptr)    // the item may know better
        player->volumeEnableControl (ProductLine::of (item.productData->productType).preview.sound);

    player->playItem (&item);
}

void DetailViewComponent::play (int row)
{
    if (! load (row))
        return;

    player->startPlaying();
    repaint();
}

void DetailViewComponent::show (int row)
{
    // play() loads the item itself, so nothing more is to be done here.
    if (KvUserPreferences::getInstance()->general().autoPlay)
        return play (row);

    if (playing != nullptr && ProductLine::of (line).isSound())    // it stays until the user starts another
        return;

    load (row);
}

// Expects the row of a head. The head is held by pointer, because findRows may change the row
// numbers. updateContent has to come after findRows, which sets the number of rows, and before the
// selection, which is then the head alone.
void DetailViewComponent::fold (int row)
{
    auto* head = getDataForItem (row);
    head->productData->isOpenedSet = ! head->productData->isOpenedSet;
    findRows();
    updateContent();
    showNumberOfRows();
    selectRowsOf ({ head });
    repaint();
}

// To the left a member leads to its head.
bool DetailViewComponent::foldByKey (bool opens)
{
    const int row = getNumSelectedRows() == 1 ? getSelectedRow() : -1, head = rows.getHead (rows.getPlace (row));

    // True means that the key is used up. That is also so when there is nothing to change, such as
    // the left key on a closed head or the right key on a member. For a row outside any group the
    // result is false and the list box gets the key.
    if (isHead (row) && getDataForItem (row)->productData->isOpenedSet != opens)
        fold (row);
    else if (head >= 0 && ! opens)
        selectRow (rows.getRow (head));
    else
        return isHead (row) || head >= 0;

    return true;
}

bool DetailViewComponent::keyPressed (const juce::KeyPress& key)
{
    using juce::KeyPress;

    if (key == KeyPress ('a', juce::ModifierKeys::commandModifier, 0))
    {
        // Handled here because selectAllItems leaves out "..".
        selectAllItems();
        return true;
    }

    // Gives the space bar a row to play. selectsByKey isn't set yet, so selecting the row doesn't
    // load it as well.
    if (key == KeyPress::spaceKey && getNumSelectedRows() == 0 && numRows > 0)
        selectRow (0);

    if (const int row = getLastRowSelected(); ItemMenuPlace::isAskedForBy (key) && row >= 0 && ! isParentEntry (row))
    {
        // The menu opens at the row's place on the screen, so the row must be in view first.
        scrollToEnsureRowIsOnscreen (row);
        ItemMenuPlace::openAt (*this, getRowPosition (row, true), [=, this]
        {
            showItemMenu (getDataForItem (row), getNumSelectedRows(), "DetailViewComponent");
        });
        return true;
    }

    // Set before foldByKey, so that a step from a member to its head shows the head just as the
    // arrow keys do for other rows.
    const juce::ScopedValueSetter<bool> byKey (selectsByKey, true);
    return ((key == KeyPress::leftKey || key == KeyPress::rightKey) && foldByKey (key == KeyPress::rightKey))
        || JuceSimpleListBox::keyPressed (key);
}

void DetailViewComponent::selectedRowsChanged (int lastRow)
{
    dataModel().replaceIndexNumbers (getSelectedPlaces());

    // With the mouse, listBoxItemClicked decides what to load. Several selected rows load nothing.
    if (selectsByKey && getNumSelectedRows() == 1)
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
    else if (isHead (row) && header.getPlaceOf ({}).getHorizontalRange().contains (e.x))
    {
        fold (row);
    }
    else if (showsFolders && ProductLine::of (line).browse.plainFolders && ! e.mods.isAnyModifierKeyDown())
    {
        // Some lines open their folders with a single click. With a modifier key the click is left
        // to the selection.
        open (row);
    }
    else if (useSwitchAt (row, e.getPosition()))
    {
        // The switch has already been worked. Command and Shift belong to selecting, so nothing is
        // played with them.
        if (! e.mods.isCommandDown() && ! e.mods.isShiftDown())
            play (row);
    }
    else if (const auto document = getDocumentAt (row, e.getPosition()); document != juce::File())
    {
        desktop::openDocument (document);
    }
    else if (number == 1 && isRowSelected (row) && e.getNumberOfClicks() == 1)
    {
        // Only the first click counts, so a double click doesn't load the item again before it
        // opens.
        show (row);
    }
}

void DetailViewComponent::listBoxItemDoubleClicked (int row, const juce::MouseEvent& e)
{
    const bool isOnTwirl = isHead (row) && header.getPlaceOf ({}).getHorizontalRange().contains (e.x);    // which took both clicks

    if (! e.mods.isPopupMenu() && ! isOnTwirl)
        open (row);
}

void DetailViewComponent::open (int row)
{
    if (source == nullptr)
        return;

    if (showsFolders)
    {
        // A row without a folder, or no facade in view, leaves the double click without effect.
        if (auto* inView = dataModel().getCurrentFacade(); inView != nullptr && source->getFolder (row) != nullptr)
            inView->openFolder (folderDataJuceStr (*source->getFolder (row)));
    }
    else if (isHead (row))
    {
        // The head opens or closes, and play() then takes its first member through getItemToPlay.
        fold (row);
        play (row);
    }
    else if (! source->openItem (rows.getPlace (row)))
    {
        // Reached when the source didn't open the item itself.
        play (row);
    }
}

void DetailViewComponent::spaceBarKeyPressed (int)
{
    // Does nothing unless the player is stopped. Of several selected rows the topmost is played.
    if (player != nullptr && player->isMovieStopped() && ! getSelectedRows().isEmpty())
        play (getSelectedRows()[0]);
}

//---- Drags

juce::var DetailViewComponent::getDragSourceDescription (const juce::SparseSet<int>& dragged)
{
    const auto* only = dragged.size() == 1 ? getDataForItem (dragged[0]) : nullptr;
    // An empty var prevents the drag. The check is for a single row; a drag of several starts even
    // if one of them can't be added.
    return only != nullptr && (isParentEntry (dragged[0]) || ! only->canBeAdded) ? juce::var() : juce::var (dragDescription);
}

juce::ScaledImage DetailViewComponent::createSnapshotOfRows (const juce::SparseSet<int>& dragged, int& x, int& y)
{
    const auto* last = getDataForItem (dragged[dragged.size() - 1]);
    // Counts the unfolded items, as getSelectedItemsData hands them over, and not the rows. The
    // entry ".." is taken off.
    const int number = (int) rows.unfold (getSelectedPlaces()).size() - (isParentEntry (dragged[0]) ? 1 : 0);

    if (last == nullptr || number < 1)
        return JuceSimpleListBox::createSnapshotOfRows (dragged, x, y);

    const auto mouse = getMouseXYRelative();
    x = mouse.x;
    y = mouse.y;
    return makeDragImage (*last, number);
}

std::vector<KvBatchItemDS*> DetailViewComponent::getSelectedItemsData()
{
    // For folders the places are row numbers, so the source must be told which of the two it gets.
    return source != nullptr ? source->getItemsToAdd (rows.unfold (getSelectedPlaces()), showsFolders) : std::vector<KvBatchItemDS*>();
}

//---- For the whole list

void DetailViewComponent::selectAllItems()
{
    juce::SparseSet<int> all;
    all.addRange ({ isParentEntry (0) ? 1 : 0, numRows });
    // Sent with notification, so selectedRowsChanged passes the new places on to the model.
    setSelectedRows (all);
}

void DetailViewComponent::deselectAllItems()
{
    deselectAllRows();
    // The list box reports nothing if no row was selected, so the model's numbers are cleared here
    // as well.
    dataModel().clearIndex();
}

void DetailViewComponent::clearBrowser()
{
    // Waits until the search thread has ended, however long it takes, before items and lists go.
    SearchThread::getInstance()->stopThread (-1);
    KvGuiManager::getInstance()->statusBar.setNumItemstoDisplay (0);

    if (player != nullptr)
    {
        player->stopPlaying();
        player->unloadMovie();
        player->clearAll();
    }

    playing = nullptr;
    numRows = 0;
    // The rows let go of the source's items before the model gives up its lists below. Together
    // with numRows it must be empty before updateContent asks for the number of rows.
    rows.setItems (nullptr, {});
    setSelectedRows ({}, juce::dontSendNotification);
    updateContent();
    repaint();    // a hint is written over the empty page
    state().setBrowserHaveItems (false);

    // A search whose selection the program makes keeps its lists; in all other cases they are
    // dropped.
    if (! (state().isSearchOn() && state().programmaticSelection))
    {
        dataModel().setPlayItemsList (nullptr);
        dataModel().setFolderItemsList ({});
    }
}
