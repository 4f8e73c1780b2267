/*
 * Tests the library browser from its parts up to the whole: the filters' selection, their labels,
 * the size of thumbnails and the strip of the switch, then a browser with a line made for the
 * test. In that fixture the facade asks the shared browser for its items, which asks the line's
 * controller; the tests then work tabs, switch, filters and slider and read the result from the
 * model or the controller. The browser, model and factory are shared, so the fixture sets them up
 * and clears them again.
 */
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <widgetry/grid/CellSizes.h>
#include <korvane3/data/tests/TestLine.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>
#include <testkit/TestKit.h>

using Ints = std::vector<int>;

TEST (LibraryFilters, AreOneCategoryOrSeveralTicks)
{
    K4FilterDataManager filters;
    // Without filters both are true, as there is none to contradict either.
    EXPECT_TRUE (filters.IsAllFilterSelected() && filters.IsAllFilterDeselected());
    filters.SetFilterData ({ { 7, "Fire" }, { 3, "Water" }, { 9, "Smoke" } });

    // In category mode a choice replaces the one before. Rows go in and ids come out: row 2 is id
    // 9.
    filters.SelectFilterOnCatMode (1);
    filters.SelectFilterOnCatMode (2);
    EXPECT_EQ (filters.GetSelectedFilterIndex(), Ints { 9 });
    filters.SelectFilterOnCatMode (-1);    // "Show All Clips"
    EXPECT_EQ (filters.GetSelectedFilterIndex(), Ints());

    // One of the two numbers fits no filter, so only row 1 is ticked and inverting leaves rows 0
    // and 2.
    filters.SetFilterSelectionStatus (1, true);
    filters.SetFilterSelectionStatus (3, true);
    filters.InvertSelectionOfFilters();
    EXPECT_EQ (filters.GetSelectedRowNumbers(), (Ints { 0, 2 }));
    // Returns the row that is kept, 0, whose id is 7; with nothing kept there is no value.
    EXPECT_EQ (filters.DeSelectFilters (K4FilterDataManager::kKeepFirstSelected), 0);
    EXPECT_EQ (filters.GetSelectedFilterIndex(), Ints { 7 });
    EXPECT_EQ (filters.DeSelectFilters (K4FilterDataManager::kDeselectAll), std::nullopt);
    EXPECT_TRUE (filters.IsAllFilterDeselected());
}

TEST (LibraryFilters, HideTheNumberThatOrdersThem)
{
    struct { const char *name, *label; } cases[] { { "12^?Water", "Water" }, { "12^?a^?b", "b" }, { "0^?Water", "0^?Water" },
                                                   { "New^?Water", "New^?Water" }, { "12", "12" } };

    // A leading number other than 0 is cut off with its separator, and of several parts the last
    // is the label. "0" and "New" don't count as such a number, and "12" alone has no separator,
    // so these stay whole.
    for (auto& c : cases)
        EXPECT_EQ ((K4FilterDataManager::FilterData { 1, c.name }.getLabel()), c.label);
}

// The picture alone has the ratio; a cell adds its frame and caption.
TEST (LibraryThumbnails, AreOfOneSizeOrSoManyInARow)
{
    struct { bool sizeFixed; int size, cells; CellRatioType ratio; int width, height; } cases[]
    {
        { true, 160, 3, eSD, 164, 144 }, { true, 160, 3, eHD, 164, 114 }, { true, 160, 3, eNormal, 164, 184 },
            { true, 160, 3, eCTARatio, 164, 237 },
        { false, 160, 4, eSD, 218, 184 }, { false, 160, 1, eHD, 889, 522 }, { false, 160, 400, eNormal, 20, 40 }
    };

    for (auto& c : cases)
    {
        // The frame adds 4 to the width, and frame and caption add 24 to the height. At 160 the
        // picture is 120 high for `eSD`, so the cell is 164 by 144, and 90 for `eHD`, so 114. With
        // four in a row of 900 the cell is 218 wide and its picture 214 by 160. 400 in a row would
        // leave about 2 pixels each, so the width stops at 20, with a picture of 16 by 16.
        const auto sizes = getThumbnailSizes ({ .size = c.size, .cells = c.cells, .sizeFixed = c.sizeFixed }, c.ratio, 900);
        EXPECT_EQ (sizes.cellWidth, c.width);
        EXPECT_EQ (sizes.cellHeight, c.height);
    }
}

TEST (LibraryPages, KeepTheStripOfTheirSwitchHoweverOftenTheyArePainted)
{
    K4BrowserAndPageCompHolder pages;
    juce::Component items;
    juce::ToggleButton toggle;
    pages.showToggle (&toggle);
    pages.AddListBox (items, true);
    pages.setSize (500, 200);
    const auto first = test::picture (pages), second = test::picture (pages);

    // x = 5 runs down the left edge; a second painting must not change any pixel there.
    for (int y = 0; y < pages.getHeight(); ++y)
        EXPECT_EQ (first.getPixelAt (5, y), second.getPixelAt (5, y)) << y;
}

//---- What a line says for itself

namespace
{
    // Items of two kinds, a folder to leave, and a switch that hides the last item.
    struct ToolkitBrowser : K4BaseProductBrowserController
    {
        // The number is a mask compared with `previewType`: "B" has 1 | 4 and is in both kinds.
        // The `true` of "Vectors" goes with a hidden filter list.
        std::vector<Tab> getTabs() const override          { return { { "All" }, { "Animations", 1 }, { "Vectors", 4, {}, true } }; }
        std::vector<FilterData> getFilters() override      { return { { 3, "Water" } }; }
        juce::String getToggleName() const override        { return "Show Sets"; }
        bool hasSizeBar() const override                   { return true; }
        std::function<void()> getWayUp() override          { return [this] { wentUp = true; }; }

        bool BrowserControlMatteButtonClick (KvBatchItems&, bool isOn) override
        {
            // `exchange` returns the state before, so the result is true only if the click has
            // changed it.
            const bool isOther = std::exchange (showsSets, isOn) != isOn;
            return isOther;
        }

        std::unique_ptr<KvBatchItems> PrdctFilterSelectionChanged (ProductTypes line, const std::vector<int>& chosen) override
        {
            auto items = std::make_unique<KvBatchItems>();

            // The whole list is returned whatever the tab, as the browser picks the tab's kinds
            // itself. ".." has no kind, but must stay under each tab.
            for (auto& [id, kinds] : { std::pair ("..", 0), { "A", 1 }, { "B", 1 | 4 }, { "C", 4 }, { "Set", 1 } })
                if (showsSets || juce::String (id) != "Set")
                    items->add (makeItem (id, line).release())->productData->previewType = kinds;

            // Kept so that the tests can see which ids the browser has passed.
            filters = chosen;
            return items;
        }

        std::vector<int> filters;
        bool showsSets = true, wentUp = false;
    };

    struct ToolkitFacade : TestFacade
    {
        using TestFacade::TestFacade;

        static std::unique_ptr<KvFacade> create (const ProductLine& line)
        {
            return std::make_unique<ToolkitFacade> (line.type, line.facadeName);
        }

        K4BaseProductBrowserController* getBrowserController() override         { return &controller; }

        // Goes through the browser rather than straight to `controller`, so that the tab and the
        // filters have their effect on the list.
        std::unique_ptr<KvBatchItems> getPlayItemList() override
        {
            return K4BrowserController::GetInstance()->listItems (getProductType());
        }

        ToolkitBrowser controller;
    };

    struct LibraryBrowser : testing::Test
    {
        LibraryBrowser()
        {
            // The line has to be registered before it becomes the current product, and the browser
            // needs it as current before a category is chosen.
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines ({ { .type = kAnimbench, .facadeName = "Animbench", .create = ToolkitFacade::create,
                                           .browse = { .libraryBrowser = true } } });
            model().setCurrentViewedProduct (kAnimbench);
            browser.setSize (900, 600);
            KvEventHandler::getInstance()->handleEvent (Event::categoryChosen);
            browser.showItems (grid, grid);
        }

        ~LibraryBrowser() override
        {
            KvGuiManager::deleteInstance();
            model().releaseItems();
            KvFacadeFactory::setLines ({});
            KvFacadeFactory::deleteInstance();
        }

        static KvDataModel& model()       { return *KvDataModel::getInstance(); }
        // The cast holds because the fixture registers a single line, whose facade has a
        // `ToolkitBrowser`.
        static ToolkitBrowser& line()     { return static_cast<ToolkitBrowser&> (*K4BrowserController::GetProductSpecBrowserController()); }

        static std::string shown()
        {
            juce::StringArray ids;

            for (auto* item : *model().getPlayItemsList())
                ids.add (item->productData->itemId);

            return ids.joinIntoString (" ").toStdString();
        }

        // The part must exist in the browser, as the found pointer is used at once.
        template <typename Type>
        Type& part()    { return *test::find<Type> (browser); }

        KvThumbnailViewport grid;
        K4BrowserController& browser = *K4BrowserController::GetInstance();
    };
}

TEST_F (LibraryBrowser, TabsShowOneKindOfItemsAndTheWayBack)
{
    EXPECT_EQ (shown(), ".. A B C Set");
    auto& tabs = part<K4BrowserTabbedComponent>();
    EXPECT_TRUE (part<K4FilterListBoxHolder>().isVisible());

    // Mask 1 fits "A", "B" and "Set"; mask 4 on the next tab fits "B" and "C".
    tabs.setCurrentTabIndex (1);
    EXPECT_EQ (shown(), ".. A B Set");
    tabs.setCurrentTabIndex (2);
    EXPECT_EQ (shown(), ".. B C");
    EXPECT_FALSE (part<K4FilterListBoxHolder>().isVisible());
    tabs.setCurrentTabIndex (0);
    EXPECT_EQ (shown(), ".. A B C Set");
    EXPECT_TRUE (part<K4FilterListBoxHolder>().isVisible());
}

TEST_F (LibraryBrowser, AsksTheLineWhatItsSwitchAndFoldersMean)
{
    auto& toggle = part<CheckButton>();
    EXPECT_EQ (toggle.getButtonText(), "Show Sets");
    // The controller reports a change, so the items are listed anew, now without "Set".
    toggle.setToggleState (false, juce::sendNotificationSync);
    EXPECT_EQ (shown(), ".. A B C");

    // Entering filter mode ticks all filters, here the single id 3.
    part<K4FilterListBoxHolder>().SetMode (K4FilterDataManager::kFilterMode);
    EXPECT_EQ (line().filters, Ints { 3 });
    auto& list = *test::find<juce::ListBox> (part<K4FilterListBoxHolder>());
    list.selectRow (0);
    // Return turns the selected row's tick off, and the same key turns it on again.
    list.keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
    EXPECT_EQ (line().filters, Ints());
    list.keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
    EXPECT_EQ (line().filters, Ints { 3 });

    // The button for the way up has no name to go by, so it is found by its type among the
    // children.
    for (auto* child : part<K4BrowserAndPageCompHolder>().getChildren())
        if (auto* button = dynamic_cast<KvImageToggleButton*> (child))
            button->onClick();

    EXPECT_TRUE (line().wentUp);
}

TEST_F (LibraryBrowser, TheSizeOfThumbnailsFollowsTheSlider)
{
    auto& size = part<BottomComp>().size;
    const auto width = [this] { return grid.getComponentMatrix().getSettings().cellWidth; };

    for (const int pixels : { 300, 100 })
    {
        size.setValue (pixels, juce::sendNotificationSync);
        // The 4 is the cell's frame around the picture.
        EXPECT_EQ (width(), pixels + 4);
    }

    // So many in a row have no size of their own.
    auto& view = KvUserPreferences::getInstance()->thumbnailView (kAnimbench);
    view.sizeFixed = false;
    view.cells = 3;
    // Shown again so that the changed preferences are taken up.
    browser.showItems (grid, grid);
    EXPECT_FALSE (size.isEnabled());
    const int before = width();
    browser.setSize (1200, 600);
    // The 300 pixels won are shared by three cells, 100 each, because the filter list keeps its
    // 220.
    EXPECT_EQ (width() - before, 100);    // all that is won
    EXPECT_EQ (part<K4FilterListBoxHolder>().getWidth(), 220);
    test::picture (browser, "library-browser");
}
