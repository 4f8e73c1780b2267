// The user finds the demo volume in the product tree, looks at its items in each view, and searches.
#include <korvane3/browser/ProductTreePanel.h>
#include <korvane3/browser/grid/ThumbnailGrid.h>
#include <korvane3/browser/library/FilterCategories.h>
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/browser/list/DetailedList.h>
#include <korvane3/browser/tree/TreeSection.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/cutouts/Cutoutia.h>
#include <korvane3/shell/tests/TestProgram.h>
#include <kit/ProductNumbers.h>
#include <platform/desktop/Folders.h>

using juce::String;

namespace
{
    // As the first base of Browsing it is constructed before Program, so the lines are set by the
    // time Program's constructor runs. Swapping the two bases would turn that order round.
    struct Lines
    {
        Lines()     { KvFacadeFactory::setLines (ProductLine::all()); }
    };

    struct Browsing : Lines, Program
    {
        static KvDataModel& model()           { return *KvDataModel::getInstance(); }
        static DetailViewComponent& list()    { return KvGuiManager::getPanel<DetailViewComponent>(); }

        // Searches depth first and returns the first row of that name, or null. A name that stands
        // in several places, such as "SD", therefore leads to whichever comes first. Rows that are
        // no KvTreeViewItem can't match, but the search still goes down through them.
        static KvTreeViewItem* findRow (KvMyTreeViewItem& top, const String& name)
        {
            auto* row = dynamic_cast<KvTreeViewItem*> (&top);

            if (row != nullptr && (row->getUniqueName() == name))
                return row;

            // The rows of a section hang in a tree of their own and not below its item. The search
            // goes on from that tree's root and gives back what it finds there, null included,
            // without a look at the item's own sub-items.
            if (auto* product = dynamic_cast<KvProductTreeItem*> (&top); product != nullptr && product->getSection() != nullptr)
                return findRow (*product->getSection()->GetRootItem(), name);

            for (int i = 0; i < top.getNumSubItems(); ++i)
                if (auto* found = findRow (*top.getSubItem (i), name))
                    return found;

            return nullptr;
        }

        // As the tree does.
        static void click (const String& name)
        {
            // For "Swoopets SD" this opens the row "Swoopets", and the search below then finds the
            // line in it. A name without a space is looked up again as it is, which finds nothing,
            // and the assertion below reports it.
            if (findRow (*model().getRootItem(), name) == nullptr)    // a line may lie in a closed group of its name
                if (auto* group = findRow (*model().getRootItem(), name.upToFirstOccurrenceOf (" ", false, false)))
                    group->setOpen (true);

            // Stays set until the function returns, so also while the posted messages are handled,
            // and then goes back to its former value.
            const juce::ScopedValueSetter<bool> byMouse (KvMyTreeViewItem::selectingByMouse, true);
            // Selecting a row can rebuild the tree and delete the row. The weak reference turns
            // null then, and the click below is left out instead of reaching a dead object.
            const juce::WeakReference<KvMyTreeViewItem> row (findRow (*model().getRootItem(), name));
            // Ends only this function, not the test that called it: the test goes on with the old
            // selection, and its own checks fail after this message.
            ASSERT_NE (row, nullptr) << name;
            row->setSelected (true, true);

            if (row != nullptr)
                row->itemClicked (test::mouseAt (window(), 1, 1));

            // What the click has posted is handled here, so the callers can check the result in
            // their next line.
            test::pumpPosted();
        }

        // Joins the names of all selected rows in all sections. Comparing the result with a single
        // name thus also proves that nothing else is still selected.
        static String selectedRows()
        {
            juce::StringArray names;
            // A std::function, since the lambda has to call itself for the rows below.
            const std::function<void (KvMyTreeViewItem&)> visit = [&] (KvMyTreeViewItem& row)
            {
                if (row.isSelected())
                    names.add (row.getUniqueName());

                // Unlike findRow(), this visits the section's tree and the item's own sub-items as
                // well, so that no selected row is missed.
                if (auto* product = dynamic_cast<KvProductTreeItem*> (&row); product != nullptr && product->getSection() != nullptr)
                    visit (*product->getSection()->GetRootItem());

                for (int i = 0; i < row.getNumSubItems(); ++i)
                    visit (*row.getSubItem (i));
            };
            visit (*model().getRootItem());
            return names.joinIntoString (", ");
        }

        // In the order of the model's list, which must exist: callers that aren't sure of it check
        // getPlayItemsList() for null first.
        static juce::StringArray shownIds()
        {
            juce::StringArray ids;

            for (auto* item : *model().getPlayItemsList())
                ids.add (item->productData->itemId);

            return ids;
        }

        // Setting the view type is followed by the event that shows the items anew, and the
        // messages posted by it are handled before this returns. A test can then look at the new
        // view at once.
        static void show (int view)
        {
            KvStateManager::getInstance()->setViewType (view);
            send (Event::showItemsAnew);
            test::pumpPosted();
        }

        // Asks the preview of the view that is current at the moment, so the same call serves for
        // all views. Unless exactly one item is selected it returns the number, such as "0 items",
        // which a failed comparison then prints.
        static String selectedItem()
        {
            const auto items = KvGuiManager::GetCurrentBrowserUI()->getItemPreview()->getSelectedItemsData();
            return items.size() == 1 ? items[0]->productData->itemId : String (items.size()) + " items";
        }
    };

    // Handed to setViewType() as the plain numbers 0, 1 and 2, so the order matters.
    enum View : int { inPlace, detailed, thumbnails };
}

TEST_F (Browsing, TheSelectionOutlivesViewsAndSorting)
{
    click ("Animations");
    click ("Swoopets SD");
    click ("Swoopets Demo");
    ASSERT_NE (model().getPlayItemsList(), nullptr);
    EXPECT_EQ (model().getPlayItemsList()->size(), 3);

    show (thumbnails);
    // Cells count from 0, so this is the second of the three items.
    test::find<KvThumbnailViewport> (window())->getComponentMatrix().selectCellsWithIndices ({ 1 });
    EXPECT_EQ (selectedItem(), "DB0102");

    show (detailed);
    EXPECT_EQ (selectedItem(), "DB0102");
    auto& header = *test::find<KvDBListHeader> (list());

    // The selection has to follow the item and not the row, as sorting moves the items to other
    // rows.
    for (const bool forwards : { true, false })
    {
        header.setSortColumnId (2, forwards);
        // The sorted list arrives later, hence the wait. Forwards "Green Waves" must be in the
        // first row, and backwards anything else.
        EXPECT_TRUE (test::pumpUntil ([&] { return (list().getDataForItem (0)->productData->itemName == "Green Waves") == forwards; }));
        EXPECT_EQ (selectedItem(), "DB0102");
    }

    show (thumbnails);
    EXPECT_EQ (selectedItem(), "DB0102");
}

// Changes the columns of one line, then visits another and comes back, first within one run of the
// program and then across a restart.
TEST_F (Browsing, EachLineKeepsItsColumns)
{
    const auto showLine = [] (const char* section, const char* line, const char* volume)
    {
        click (section);
        click (line);
        click (volume);
        show (detailed);
        test::pumpPosted();
    };
    showLine ("Animations", "Swoopets SD", "Swoopets Demo");
    auto& header = *test::find<KvDBListHeader> (list());
    const auto before = header.getShownColumns();
    // Indices count the visible columns only. Hiding the third one moves the later ones up, so
    // index 3 in the next line is what was the fifth column before.
    header.setColumnVisible (header.getColumnIdOfIndex (2, true), false);
    header.moveColumn (header.getColumnIdOfIndex (3, true), 1);
    test::pumpPosted();
    const auto changed = header.getShownColumns();
    EXPECT_NE (changed, before);

    // The header is the same object for both lines. That it has "Icons" here shows that the
    // columns of the other line were put in, and not just left standing.
    showLine ("Film and Video Clips", "Layerbench", "Layerbench Demo");
    EXPECT_TRUE (header.getShownColumns().contains ("Icons"));
    showLine ("Animations", "Swoopets SD", "Swoopets Demo");
    EXPECT_EQ (header.getShownColumns(), changed);

    // The second visible column, which is changed[1] in the last check.
    header.setColumnWidth (header.getColumnIdOfIndex (1, true), 333);
    test::pumpPosted();
    // The header reference belongs to the window that goes away here. After the restart the header
    // is looked up anew each time.
    app->shutdown();
    start();
    // The other line comes first again, so that the columns of "Swoopets SD" have to be brought
    // back from what was stored.
    showLine ("Film and Video Clips", "Layerbench", "Layerbench Demo");
    EXPECT_TRUE (test::find<KvDBListHeader> (list())->getShownColumns().contains ("Original Frame rate"));
    showLine ("Animations", "Swoopets SD", "Swoopets Demo");
    EXPECT_EQ (test::find<KvDBListHeader> (list())->getShownColumns(), changed);
    EXPECT_EQ (test::find<KvDBListHeader> (list())->getPlaceOf (changed[1]).getWidth(), 333);
}

// Opening a volume from the list under "Show All" must lead to the same place as choosing its row
// in the tree.
TEST_F (Browsing, AFontVolumeIsOpenedInItsOwnRow)
{
    click ("Fonts");
    click ("TzFonts");
    click ("Show All");
    const auto index = shownIds().indexOf ("Tz Fonts Demo");
    ASSERT_GE (index, 0) << shownIds().joinIntoString (", ");
    EXPECT_TRUE (model().getCurrentFacade()->openItem (*(*model().getPlayItemsList())[index]));
    test::pumpPosted();
    EXPECT_EQ (selectedRows().toStdString(), "Tz Fonts Demo");
    // An opened folder has ".." as its way back. A volume with a row of its own has none.
    EXPECT_FALSE (shownIds().contains (".."));
    EXPECT_TRUE (shownIds().contains ("My")) << shownIds().joinIntoString (", ");
}

// Neither a line nor a section lists items by itself, so the page of the volume shown before must
// go away.
TEST_F (Browsing, ARowThatListsNothingLeavesNoPage)
{
    click ("Film and Video Clips");
    click ("Layerbench");

    for (const auto* row : { "Layerbench", "Animations" })
    {
        // Brings the page back in each round. Otherwise the second row would find it hidden
        // already and prove nothing.
        click ("Layerbench Demo");
        EXPECT_TRUE (K4BrowserController::GetInstance()->isShowing());
        click (row);
        EXPECT_FALSE (K4BrowserController::GetInstance()->isShowing()) << row;
    }
}

TEST_F (Browsing, ArrowKeysLeadThroughTheSectionsOfTheTree)
{
    click ("Animations");
    // The key goes to the tree that owns the selected row, which changes on the way through the
    // sections. Exactly one row must be selected, as the joined names of several would find no
    // row.
    const auto press = [] (int key)
    {
        findRow (*model().getRootItem(), selectedRows())->getOwnerView()->keyPressed (juce::KeyPress (key));
        return selectedRows();
    };

    // The click on the section may have opened it or not. The arrow down can lead into its rows
    // only when it is open.
    if (! findRow (*model().getRootItem(), "Animations")->isOpen())
        press (juce::KeyPress::rightKey);

    const auto first = press (juce::KeyPress::downKey);
    // The first row below belongs to the section's own tree, so the keyboard has passed from one
    // view to another, and back with the next key.
    EXPECT_NE (findRow (*model().getRootItem(), first)->getOwnerView(), model().getRootItem()->getOwnerView());
    EXPECT_EQ (press (juce::KeyPress::upKey), "Animations");

    // The first press is made in any case, because the walk starts on a section and the condition
    // would end it at once. It then goes on until a child of the main root is selected, which is
    // the next section. The limit of 50 keeps it from running on if none is reached.
    for (int rows = 0; rows < 50
          && (rows == 0 || findRow (*model().getRootItem(), selectedRows())->getParentItem() != model().getRootItem()); ++rows)
        press (juce::KeyPress::downKey);

    auto* next = findRow (*model().getRootItem(), selectedRows());
    ASSERT_EQ (next->getParentItem(), model().getRootItem());
    press (juce::KeyPress::returnKey);
    EXPECT_TRUE (next->isOpen());
    // Opening the next section closes the one before.
    EXPECT_FALSE (findRow (*model().getRootItem(), "Animations")->isOpen());
}

TEST_F (Browsing, AMatteIsSwitchedOffAndOnInItsCell)
{
    click ("Film and Video Clips");
    click ("Layerbench");
    click ("Layerbench Demo");
    show (thumbnails);
    auto& grid = *test::find<KvThumbnailViewport> (*K4BrowserController::GetInstance());
    // Takes the first item if it has a matte to switch, else the second.
    const int index = grid.getDataForItem (0)->productData->getSwitches ("Matte").empty() ? 1 : 0;
    const auto& clip = *grid.getDataForItem (index)->productData;
    auto& cell = static_cast<RUiThumbnailCell&> (*grid.findCell (index));
    int previews = 0;
    // Counts how often an item is chosen for preview. The clicks on the mark must not add to it,
    // although they do select the cell.
    grid.onChosen = [&] (int, auto) { ++previews; };

    for (const bool isOff : { true, false })
    {
        // The marks are placed anew in each round and the right one is found by its tip, so the
        // test doesn't depend on where in the cell it lies.
        for (const auto& mark : cell.placeMarks())
            if (mark.tip == clip.getSwitches ("Matte").at (0).tip)
                test::clickAt (cell, mark.area.getCentreX(), mark.area.getCentreY());

        EXPECT_EQ (clip.getSwitches ("Matte").at (0).isDimmed, isOff);
    }

    EXPECT_EQ (grid.getSelection(), std::vector { index });
    EXPECT_EQ (previews, 0);
}

// Whichever way the tree is drawn, the volume must stay selected and its items listed.
TEST_F (Browsing, TheTreeShowsTheSameVolumeInAllItsForms)
{
    click ("Animations");
    click ("Swoopets SD");
    click ("Swoopets Demo");
    auto& tree = *test::find<KvBrowserLeftView> (window());

    // Each round presses both buttons once. After two rounds both settings are back where they
    // began, which the checks below the loop rely on.
    for (int i = 0; i < 2; ++i)
    {
        tree.shyModeClicked();
        EXPECT_EQ (selectedRows().toStdString(), "Swoopets Demo");
        tree.CategorizedTreeBtnClicked();
        EXPECT_EQ (selectedRows().toStdString(), "Swoopets Demo");
        EXPECT_EQ (model().getPlayItemsList()->size(), 3);
    }

    EXPECT_FALSE (KvStateManager::getInstance()->isShyModeOn());
    EXPECT_TRUE (KvStateManager::getInstance()->IsCategorizedTreeShown());

    // Closing the line hides the selected volume. Drawing the tree again must open the way to it
    // and not lose the selection.
    findRow (*model().getRootItem(), "Swoopets SD")->setOpen (false);
    tree.redrawLeftTreeView (false);
    EXPECT_EQ (selectedRows().toStdString(), "Swoopets Demo");    // in sight again

    click ("Music and Sound Effects");    // lets the volume go, which is in another section's tree
    EXPECT_EQ (selectedRows().toStdString(), "Music and Sound Effects");
}

TEST_F (Browsing, ShyModeShowsWhatWasChosenLast)
{
    auto& tree = *test::find<KvBrowserLeftView> (window());
    auto& root = *model().getRootItem();
    click ("Animations");

    for (const auto* row : { "Slidewisps", "Swoopets" })    // neither is what shy mode kept before
    {
        // Choosing something else first makes the next click a real change of choice.
        click ("Snapreel");
        click (row);
        tree.shyModeClicked();
        ASSERT_EQ (root.getNumSubItems(), 1);
        EXPECT_EQ (root.getSubItem (0)->getUniqueName(), row);
        // Rows that shy mode hides may stay in the tree with a height of 0, so finding the row
        // isn't enough.
        EXPECT_GT (root.getSubItem (0)->getItemHeight(), 0);
        // Brings back the whole tree, in which the next round has to find its rows.
        tree.shyModeClicked();
    }
}

TEST_F (Browsing, ShyModeKeepsTheVolumeOrOfSomeLinesAllOfThem)
{
    auto& tree = *test::find<KvBrowserLeftView> (window());

    // One line for each rule: of "Swoopets SD" shy mode keeps the chosen volume, and of
    // "Clipvault" the line with its volumes.
    for (const auto& path : { std::array { "Animations", "Swoopets SD", "Swoopets Demo" },
                              std::array { "Film and Video Clips", "Clipvault", "Clipvault Demo" } })
    {
        for (const auto* row : path)
            click (row);

        // The String makes this a comparison of the text. Two plain literals would compare their
        // addresses.
        const bool isSwoopets = path[1] == String ("Swoopets SD");
        tree.shyModeClicked();
        EXPECT_EQ (model().shyRootTabInfo->displayName, path[isSwoopets ? 2 : 1]);
        EXPECT_GT (findRow (*model().getRootItem(), path[2])->getItemHeight(), 0);

        // The other volume of the line may be missing from the tree or be in it without height.
        // Both count as hidden.
        if (auto* other = findRow (*model().getRootItem(), "Swoopets Overlays Demo"))
            EXPECT_EQ (other->getItemHeight(), 0);

        tree.shyModeClicked();
    }
}

TEST_F (Browsing, TheVolumeStaysChosenWhileASearchResultIsShown)
{
    for (const auto* row : { "Animations", "Swoopets SD", "Swoopets Demo" })
        click (row);

    String words ("waves");
    // The event carries a pointer to the words, so they have to live until the call returns.
    KvEventHandler::getInstance()->handleEvent (Event::search, &words);
    auto& tree = *test::find<KvBrowserLeftView> (window());
    // Switching shy mode redraws the tree. That must neither replace the one hit by the volume's
    // three items nor lose the volume behind it.
    tree.shyModeClicked();
    EXPECT_EQ (model().getPlayItemsList()->size(), 1);
    EXPECT_EQ (model().getActiveVolume(), "Swoopets Demo");
    tree.shyModeClicked();

    KvStateManager::getInstance()->setSearchOn (false);    // as the button "Search" does
    send (Event::categoryChosen);
    EXPECT_EQ (model().getPlayItemsList()->size(), 3);
}

TEST_F (Browsing, ASearchResultIsCompletedWhereItIsShown)
{
    click ("Animations");
    click ("Swoopets SD");
    click ("Swoopets Demo");
    show (detailed);
    String words ("waves");
    KvEventHandler::getInstance()->handleEvent (Event::search, &words);
    // The hit is counted at once, but its details come later, hence the wait for its name in the
    // next line.
    ASSERT_EQ (list().getNumOfItems(), 1);
    EXPECT_TRUE (test::pumpUntil ([] { return list().getDataForItem (0)->productData->itemName == "Green Waves"; }));

    click ("Swoopets Demo");
    EXPECT_EQ (list().getNumOfItems(), 3);

    // By then it is sorted by the names.
    words = "loop";
    KvEventHandler::getInstance()->handleEvent (Event::search, &words);
    const auto name = [] (int row) { return list().getDataForItem (row)->productData->itemName; };
    const bool forwards = test::find<KvDBListHeader> (list())->isSortedForwards();    // as the user left it
    // The order is right only once the names have arrived. Backwards the same three rows are read
    // from the other end: "Green Waves" is in row 2 and "Warm Drift" in row 0.
    EXPECT_TRUE (test::pumpUntil ([&] { return name (forwards ? 0 : 2) == "Green Waves" && name (forwards ? 2 : 0) == "Warm Drift"; }));
    click ("Swoopets Demo");
}

TEST_F (Browsing, AFolderThatASearchFoundOpensInItsVolume)
{
    // Gives a single content a word that nothing else is expected to have, so the search must
    // return one hit.
    KorvaneDB::execute (SqlStatement ("UPDATE Keywords_Info_Table SET keywords = 'zebra' WHERE contentId = ?", String ("Petals")));
    KvThumbnailViewDataSource source;
    String words ("zebra");

    for (const int view : { inPlace, detailed })
    {
        click ("Fonts");
        show (view);
        KvEventHandler::getInstance()->handleEvent (Event::search, &words);
        ASSERT_EQ (source.getNumOfItems(), 1);
        ASSERT_TRUE (test::pumpUntil ([&] { return source.getDataForItem (0)->productData->isFolder; }));
        // A folder is added as what lies in it, here the two pictures that are listed below once
        // it is open.
        EXPECT_EQ (source.getItemsToAdd ({ 0 }, false).size(), 2u) << "for the batch list";
        // Leaves a category behind that doesn't fit. Opening the folder has to set the choice to
        // that of its own volume, or nothing of it would be found.
        model().choose (model().getChoice().withCategory ("Of another volume"));

        // The list is opened by the keyboard and the other view through its data source, so both
        // ways are covered. The cast reaches keyPressed() by way of the base class, where it is
        // public.
        if (view == detailed)
        {
            list().selectRow (0);
            static_cast<juce::Component&> (list()).keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
        }
        else
            source.openItem (0);

        auto shown = shownIds();
        shown.sort (false);    // the list may be sorted by names
        EXPECT_EQ (shown.joinIntoString (" "), ".. PC0201_L_RGB PC0202_L_RGB");
        EXPECT_EQ (model().getActiveVolume(), "Volume 1: Papercuts");
    }

    // Fonts may lie in others, too.
    KorvaneDB::execute (SqlStatement ("UPDATE Products_Data_Table SET field7 = '1' WHERE field1 = ?", String ("TF0109")));
    // Puts TF0110 into TF0109, which the statement before has marked. The hit is then a folder,
    // and opening it must list TF0110 alone.
    KorvaneDB::execute (SqlStatement ("UPDATE Folder_Contents SET itemId = 'TF0109' WHERE childItemId = ?", String ("TF0110")));
    click ("Animations");
    words = "fog";
    KvEventHandler::getInstance()->handleEvent (Event::search, &words);
    // The count comes first, since there is an item 0 to ask only if something was found.
    ASSERT_TRUE (source.getNumOfItems() == 1 && test::pumpUntil ([&] { return source.getDataForItem (0)->productData->isFolder; }));
    source.openItem (0);
    EXPECT_EQ (shownIds().joinIntoString (" "), ".. TF0110");
}

// Older bundles stand in the tree with all that is in them.
TEST_F (Browsing, MasterDiscsHoldTheirVolumes)
{
    // Both tables must name the same group, or the bundles wouldn't fit together.
    for (const auto* table : { "All_Products_Table", "Master_disc_info" })
        KorvaneDB::execute (SqlStatement ("UPDATE ").name (table).text (" SET productGroupId = 1 WHERE productGroupId = 8"));

    // The tree was built when the program started, with the groups as they were then.
    send (Event::redrawProductTree);

    for (const auto* row : { "Animations", "Cutbench Pro", "Cutbench Sampler", "Cutbench Harvest", "SD" })
        click (row);

    // The category lists folders first. The items come only when one of them is opened.
    ASSERT_EQ (model().getFolderItemsList().size(), 1u);
    EXPECT_EQ (model().getFolderItemsList().front().name, "Kinetiles");
    model().getCurrentFacade()->openFolder (folderDataJuceStr (model().getFolderItemsList().front()));
    EXPECT_EQ (shownIds(), juce::StringArray { "CP0202" });

    show (detailed);
    ASSERT_NE (list().getDataForItem (0), nullptr);
    EXPECT_TRUE (juce::File (list().getDataForItem (0)->productData->catalogFolder).existsAsFile()) << "its preview";
    // Leads from the items back to the folders, and the list must not go on offering the item from
    // before.
    send (Event::folderChosen);
    EXPECT_EQ (list().getDataForItem (0), nullptr) << "a folder is no item";

    // The keyboard goes on to the same content of the next category, and a click back to the folders.
    click ("Cutbench Celebration");
    click ("SD");
    model().getCurrentFacade()->openFolder (folderDataJuceStr (model().getFolderItemsList().front()));
    EXPECT_EQ (shownIds(), juce::StringArray { "CP0108" });
    // Lasts until the end of the test. With it a selection alone updates the browser, as when the
    // keyboard moves it.
    const juce::ScopedValueSetter updates (KvUserPreferences::getInstance()->general().autoUpdateBrowser, true);
    // Selects without itemClicked() and without the mark of the mouse, which is how this differs
    // from click(). The open content is kept, and its items in "HD" are listed.
    findRow (*model().getRootItem(), "HD")->setSelected (true, true);
    test::pumpPosted();
    EXPECT_EQ (shownIds(), (juce::StringArray { "CP0101", "CP0105" }));
    click ("HD");
    EXPECT_EQ (model().getFolderItemsList().size(), 5u);
}

TEST_F (Browsing, ShowsWhatWasInstalled)
{
    const auto volume = CreateProductDetailData ("Swoopets Demo", "2");
    ASSERT_TRUE (volume.inCatalog);

    // The second round installs again what is already there and selected, and must end in the same
    // state.
    for (int i = 0; i < 2; ++i)    // at first its line has never been opened
    {
        RefreshKorvaneOnInstallation (volume);
        test::pumpPosted();
        EXPECT_EQ (selectedRows().toStdString(), "Swoopets Demo");
        EXPECT_EQ (model().getActiveVolume(), "Swoopets Demo");
    }
}

TEST_F (Browsing, NewerLinesNarrowTheirItemsByFilters)
{
    click ("Film and Video Clips");
    click ("Layerbench");
    click ("Layerbench Demo");
    auto& browser = *K4BrowserController::GetInstance();
    ASSERT_TRUE (browser.isShowing());
    EXPECT_EQ (shownIds().size(), 2);

    // The rows are "Show All Clips", "Light", "Particles" and "Water".
    auto& filters = *test::find<juce::ListBox> (*test::find<K4FilterListBoxHolder> (browser));
    // "Show All Clips" comes last, so that each run through the cases leaves both items listed.
    // The checks after the loop need that.
    struct { int row; juce::StringArray ids; } cases[] { { 3, { "LB0102" } }, { 1, { "LB0101" } }, { 0, { "LB0101", "LB0102" } } };

    for (auto& c : cases)
    {
        filters.selectRow (c.row);
        EXPECT_EQ (shownIds(), c.ids);
    }

    for (const int view : { detailed, inPlace, thumbnails })
    {
        show (view);
        // The detailed list is moved into the browser for its own view only, and the other two
        // views must let it go.
        EXPECT_EQ (browser.isParentOf (&list()), view == detailed);
        EXPECT_EQ (KvGuiManager::GetCurrentBrowserUI()->getItemPreview()->getNumOfItems(), 2);
    }

    // They narrow the result of a search too.
    String words ("element");
    KvEventHandler::getInstance()->handleEvent (Event::search, &words);
    KvStateManager::getInstance()->previousSearch = words;
    EXPECT_EQ (shownIds().size(), 2);
    EXPECT_TRUE (browser.isShowing());

    for (auto& c : cases)
    {
        filters.selectRow (c.row);
        EXPECT_EQ (shownIds(), c.ids);
    }

    // Choosing a filter narrows the result but doesn't end the search. The click on the volume
    // does.
    EXPECT_TRUE (KvStateManager::getInstance()->isSearchOn());
    click ("Layerbench Demo");

    // Another volume has other filters.
    filters.selectRow (3);
    click ("Animations");
    click ("Swoopets SD");
    click ("Swoopets Demo");
    EXPECT_FALSE (browser.isShowing());
    click ("Film and Video Clips");
    // The line isn't clicked before. Should it be closed, click() opens it by the first word of
    // this name, "Layerbench". Row 3 is still in force afterwards, which leaves LB0102 alone.
    click ("Layerbench Demo");
    EXPECT_EQ (shownIds().size(), 1);    // the same volume is as it was left
}

TEST_F (Browsing, PagesShowAPartOfTheItems)
{
    click ("Film and Video Clips");
    click ("Layerbench");
    click ("Layerbench Demo");
    show (thumbnails);
    auto& browser = *K4BrowserController::GetInstance();
    auto& pages = *test::find<RUiPageComponent> (browser);
    auto& grid = *test::find<KvThumbnailViewport> (browser);
    // Sent synchronously, so the grid has its new page size of one item in the next line.
    test::find<juce::ComboBox> (pages)->setText ("1", juce::sendNotificationSync);
    EXPECT_EQ (grid.getComponentMatrix().getNumCells(), 1);

    // With one item on a page the two items make two pages, and the second is chosen.
    pages.UpdatePageComponent (2, 2);
    pages.onPageChosen (2);
    grid.selectAllItems();
    EXPECT_EQ (selectedItem(), "LB0102");
    // The number is the item's place in the whole list. Counted within its page it would be 0.
    EXPECT_EQ (model().getIndexNumbers(), std::vector<int> { 1 });

    show (detailed);    // which has no pages
    EXPECT_EQ (selectedItem(), "LB0102");
    // The detailed list shows both items although the page size is still 1, and the selection made
    // on the second page holds there too.
    EXPECT_EQ (list().getNumOfItems(), 2);

    test::find<juce::ComboBox> (pages)->setText ("Show All", juce::sendNotificationSync);
    show (thumbnails);
    EXPECT_EQ (grid.getComponentMatrix().getNumCells(), 2);
}

TEST_F (Browsing, LibrariesOfPicturesHaveFiltersInATreeAndFolders)
{
    click ("Photos and Still Graphics");
    click ("Textures");
    show (thumbnails);
    auto& browser = *K4BrowserController::GetInstance();
    ASSERT_TRUE (browser.isShowing());
    const juce::StringArray top { "TX0101", "TX0104", "TX0201", "TX0203", "TX0301", "TX0303" };
    EXPECT_EQ (shownIds(), top);    // of a folder the first one

    const auto settle = [&] { EXPECT_TRUE (test::pumpUntil ([&] { return ! browser.isLoading(); })); };
    // The item is looked up anew for each call, because opening a folder replaces the list.
    // Returns whether the item was a folder, or the way back out of one.
    const auto open = [&] (int index)
    {
        auto& item = *(*model().getPlayItemsList())[index];
        const bool isFolder = KvFacadeFactory::getInstance()->getFacadeByType (kTextures)->openItem (item);
        settle();
        return isFolder;
    };
    // TX0104 is a single picture, so nothing is opened and the list stays.
    EXPECT_FALSE (open (1));

    // Who leaves a folder stands where he was.
    auto& grid = *test::find<KvThumbnailViewport> (browser);
    // Six rows of one picture each make the grid high enough to scroll to 700. The assertion below
    // makes sure of it, as a viewport stops at the end of its content.
    test::find<BottomComp> (browser)->size.setValue (600, juce::sendNotificationSync);    // one in a row
    grid.setViewPosition (0, 700);
    ASSERT_EQ (grid.getViewPositionY(), 700);
    EXPECT_TRUE (open (0));
    EXPECT_EQ (shownIds(), (juce::StringArray { "..", "TX0101", "TX0102", "TX0103" }));
    EXPECT_EQ (grid.getViewPositionY(), 0);
    // Within the folder index 0 is "..", so this call leaves it.
    EXPECT_TRUE (open (0));
    EXPECT_EQ (shownIds(), top);
    EXPECT_EQ (grid.getViewPositionY(), 700);

    // A click on "Material" opens it, one on "Stone" lists its pictures.
    auto& filters = *test::find<KvMyTreeView> (*test::find<RUITreeView> (browser));
    // A filter of -1 clicks the category itself.
    const auto clickFilter = [&] (int category, int filter)
    {
        auto* row = filters.getRootItem()->getSubItem (category);
        (filter >= 0 ? row->getSubItem (filter) : row)->itemClicked (test::mouseAt (filters, 5, 5));
        test::pumpPosted();
        settle();
    };
    clickFilter (0, -1);
    EXPECT_TRUE (filters.getRootItem()->getSubItem (0)->isOpen());
    clickFilter (0, 3);
    EXPECT_EQ (shownIds(), (juce::StringArray { "TX0201", "TX0203" }));

    // A search looks through what the filters leave, and they go on to narrow its result.
    String words ("green");
    KvEventHandler::getInstance()->handleEvent (Event::search, &words);
    KvStateManager::getInstance()->previousSearch = words;
    // TX0202 wasn't listed by itself before, since TX0201 stood for its folder. A search goes
    // through the single pictures.
    EXPECT_EQ (shownIds(), juce::StringArray { "TX0202" });
    // The second click on "Stone" lets the filter go. The same words then find pictures of other
    // materials too.
    clickFilter (0, 3);
    EXPECT_EQ (shownIds(), (juce::StringArray { "TX0103", "TX0202", "TX0302" }));

    // What leaves the window is a file, which another program may change.
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (kTextures);
    const auto files = facade->getFilesToDrag (*(*model().getPlayItemsList())[0]);
    ASSERT_EQ (files.size(), 1);
    EXPECT_TRUE (juce::File (files[0]).existsAsFile());
    EXPECT_EQ (juce::File (files[0]).getFileName(), "TX0103.jpg");
    // The file lies in the documents folder, so a change to it doesn't touch the catalog's
    // picture.
    EXPECT_TRUE (juce::File (files[0]).isAChildOf (desktop::Folders::documents()));
}

TEST_F (Browsing, TheIconOfACutoutFolderOpensIt)
{
    click ("Photos and Still Graphics");
    click ("Cutoutia");
    click ("Cutoutia Demo");
    show (thumbnails);
    auto& browser = *K4BrowserController::GetInstance();
    ASSERT_NE (model().getPlayItemsList(), nullptr);
    ASSERT_FALSE (model().getPlayItemsList()->isEmpty());
    auto& folder = *model().getPlayItemsList()->getFirst();
    ASSERT_TRUE (folder.productData->isFolder);

    const auto before = shownIds();
    // Makes the inherited constructors and getMarks() available to the test without a change to
    // the class.
    struct Cell : CutoutiaCell
    {
        using CutoutiaCell::CutoutiaCell, CutoutiaCell::getMarks;
    };
    // The mark is copied, because the cell is a temporary that is gone after this line. Its click
    // has to work without the cell.
    const auto icon = Cell (folder).getMarks().at (0);
    ASSERT_NE (icon.clicked, nullptr);
    icon.clicked();
    // The folder's content is loaded in the background, and the ids are compared only when that is
    // done.
    EXPECT_TRUE (test::pumpUntil ([&] { return ! browser.isLoading(); }));
    EXPECT_NE (shownIds(), before);
}
