/*
 * Sends events to the program and checks which list, search state and viewed product come of them.
 * The facade used here lists one item that bears the name of the active volume, so listed() tells
 * a category from a search result: while "Loops 1" is active, another name means a result. The
 * fixture registers its product line, chooses a volume, adds a card that records the event codes
 * it hears, and sends categoryChosen, so each test begins with a list. Model, state and facade
 * factory are singletons that the tests share.
 */
#include "TestProgram.h"
#include <korvane3/data/tests/TestCatalog.h>
#include <korvane3/data/tests/TestLine.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/ProductNumbers.h>

using juce::String;

namespace
{
    // Acts as page and preview at once. The count copes with a model that has no list, but rows
    // and their data may be asked for only while there is one. Selection is a single flag, all
    // items or none, and the indices stay empty either way.
    struct TestPage : KvBrowserUI, KvItemPreview
    {
        KvBatchItems* items() const                                   { return KvDataModel::getInstance()->getPlayItemsList(); }

        void eventOccurred (int, int) override {}
        KvPlayer* getPlayer() override                                { return nullptr; }
        KvItemPreview* getItemPreview() override                      { return this; }
        int getNumOfItems() override                                  { return items() != nullptr ? items()->size() : 0; }
        KvBatchItemDS* getDataForItem (int row) override              { return (*items())[row]; }
        std::vector<KvBatchItemDS*> getDataForAllItems() override     { return { items()->begin(), items()->end() }; }
        int getNumSelectedItems() override                            { return isSelected ? getNumOfItems() : 0; }
        juce::SparseSet<int> getSelectedItemsIndices() override       { return {}; }

        std::vector<KvBatchItemDS*> getSelectedItemsData() override
        {
            return isSelected ? getDataForAllItems() : std::vector<KvBatchItemDS*>();
        }

        void selectAllItems() override                                { isSelected = true; }
        void deselectAllItems() override                              { isSelected = false; }
        void clearBrowser() override                                  { ++clearings; }

        bool isSelected = false;
        int clearings = 0;
    };

    // Lists one item, named after the volume in view.
    struct PagedFacade : TestFacade
    {
        using TestFacade::TestFacade;

        static std::unique_ptr<KvFacade> create (const ProductLine& line)
        {
            return std::make_unique<PagedFacade> (line.type, line.facadeName);
        }

        KvBrowserUI* getBrowserUI() override    { return &page; }

        std::unique_ptr<KvBatchItems> getPlayItemList() override
        {
            auto list = std::make_unique<KvBatchItems>();
            list->add (new KvBatchItemDS())->productData = newRecord();
            // The name is taken when the list is made, so a list that was not made anew shows up
            // by the former volume's name.
            list->getFirst()->productData->itemId = KvDataModel::getInstance()->getActiveVolume();
            return list;
        }

        TestPage page;
    };

    struct RecordingCard : KvCard
    {
        void eventOccurred (int code) override
        {
            // Recorded before the answer below, which sends a further event from within this one,
            // so the codes stand in the order in which they arrived.
            codes.push_back (code);

            if (code == Event::code (Event::redrawProductTree))    // the new tree selects what it showed before
                KvEventHandler::getInstance()->handleEvent (Event::categoryChosen);
        }

        std::vector<int> codes;
    };

    struct BrowserEvents : Program
    {
        BrowserEvents()
        {
            // The factory goes before its lines change, so that the facades come from the lines
            // set next.
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines ({ { .type = kSwoopets, .facadeName = "Swoopets", .create = PagedFacade::create,
                                           .browse = { .showsSearchResults = true } } });
            model().choose (kSwoopets, { .volume = "Loops 1" });
            window().getContent().getCardLayout().addCard (std::unique_ptr<KvCard> (&card), true);
            send (Event::categoryChosen);
        }

        ~BrowserEvents()    { KvFacadeFactory::setLines ({}); }

        static KvDataModel& model()       { return *KvDataModel::getInstance(); }
        static KvStateManager& state()    { return *KvStateManager::getInstance(); }
        static String listed()            { return model().getPlayItemsList()->getFirst()->productData->itemId; }
        static void search (String words) { KvEventHandler::getInstance()->handleEvent (Event::search, &words); }

        // The constructor hands it to the card layout, which owns it from then on. The reference
        // may be used only while the layout keeps the card.
        RecordingCard& card = *new RecordingCard();
    };
}

TEST_F (BrowserEvents, ACategoryIsListedAndTheCardHearsOfIt)
{
    EXPECT_EQ (listed(), "Loops 1");
    // The first 6 came from the constructor's categoryChosen, sent once the card was in place.
    EXPECT_EQ (card.codes, std::vector<int> ({ 6 }));
    send (Event::showItemsAnew);
    EXPECT_EQ (card.codes, std::vector<int> ({ 6, 6 }));

    model().setIndexNumbers (2);    // a folder is opened, say
    send (Event::categoryChosen);
    EXPECT_TRUE (model().getIndexNumbers().empty());
}

TEST_F (BrowserEvents, ASearchResultOutlivesTheEditingOfAnItem)
{
    const auto volume = TestCatalog::addVolume (kSwoopets, "Loops 1");
    TestCatalog::addItem (TestCatalog::addCategory (volume, "Nature"), { "DB01", "Waves" }, "sea,water");
    model().choose ({ .volume = "Loops 1", .version = "1" });

    search ("sea");
    state().previousSearch = "sea";       // as the search field does
    EXPECT_TRUE (state().isSearchOn());
    EXPECT_NE (listed(), "Loops 1");

    send (Event::showRemixer);
    // Showing the browser now redraws the tree, and the recording card answers that with
    // categoryChosen. As the volume is still the searched one, this must not end the search; the
    // choice of Loops 2 further down must.
    state().SetReloadTreePanel (true);    // something was installed there
    send (Event::showBrowser);
    EXPECT_TRUE (state().isSearchOn());
    EXPECT_NE (listed(), "Loops 1");
    EXPECT_EQ (state().previousSearch, "sea");    // filters search for it again

    model().choose ({ .volume = "Loops 2" });    // the user chooses
    send (Event::categoryChosen);
    EXPECT_FALSE (state().isSearchOn());
    EXPECT_EQ (state().previousSearch, "");
    EXPECT_EQ (listed(), "Loops 2");
}

TEST_F (BrowserEvents, ASearchWithoutHitsListsTheCategoryAgain)
{
    // A reference, as the program has to see each change of the preference. With false no dialog
    // is expected, so the list of answers stays empty.
    auto& shouldTell = KvUserPreferences::getInstance()->general().notifyOnEmptySearch;

    for (const bool isTold : { true, false })
    {
        shouldTell = isTold;
        std::vector<test::ModalAnswers::Answer> expected;

        if (isTold)
            expected.push_back (test::ModalAnswers::click ("OK"));

        test::ModalAnswers answers (expected);
        search ("no such word");
        EXPECT_FALSE (state().isSearchOn());
        EXPECT_EQ (listed(), "Loops 1");
    }
}

// The result of most lines is shown by the page of the user's lists.
TEST_F (BrowserEvents, TheSameProductIsSearchedAgain)
{
    KvFacadeFactory::deleteInstance();
    KvFacadeFactory::setLines ({ lineWith (kSwoopets, PagedFacade::create),
                                 lineWith (kMyLists, PagedFacade::create) });
    model().setCurrentViewedProduct (kSwoopets);
    const auto volume = TestCatalog::addVolume (kSwoopets, "Loops 1");
    TestCatalog::addItem (TestCatalog::addCategory (volume, "Nature"), { "DB01", "Waves" }, "sea,water");
    model().choose ({ .volume = "Loops 1", .version = "1" });

    for (auto* words : { "sea", "water" })
    {
        // After "sea" the page of kMyLists is in view, yet "water" has to be looked for in
        // kSwoopets again, where the item with both words lies.
        state().setSearchOn (false);    // as the search field does
        search (words);
        EXPECT_EQ (model().getCurrentViewedProduct(), kMyLists);
        EXPECT_NE (listed(), "Loops 1") << words;
    }
}

TEST_F (BrowserEvents, ACollectionShowsItsVolumesAgainAfterASearchWithoutHits)
{
    struct Collection : PagedFacade
    {
        using PagedFacade::PagedFacade;

        static std::unique_ptr<KvFacade> create (const ProductLine& line)
        {
            return std::make_unique<Collection> (line.type, line.facadeName);
        }

        // One entry whose name tells which of the two lists was asked for, so the test can see
        // whether the search brought back the same one.
        std::vector<folderDataJuceStr> getFolderSetList (bool areVolumes) override
        {
            return { { .name = areVolumes ? "Volume" : "Category", .isVolumeEntry = areVolumes } };
        }
    };

    KvFacadeFactory::deleteInstance();
    KvFacadeFactory::setLines ({ { .type = kCutbenchPro, .facadeName = "Cutbench Pro", .create = Collection::create,
                                   .kind = ItemKind::bundle, .browse = { .showsSearchResults = true } } });
    model().choose (kCutbenchPro, { .volume = "Collection" });
    KvUserPreferences::getInstance()->general().notifyOnEmptySearch = false;

    for (const bool areVolumes : { true, false })
    {
        bool shown = areVolumes;
        KvEventHandler::getInstance()->handleEvent (Event::folderChosen, &shown);
        search ("no such word");
        // This assertion ends the test when it fails, as the next line reads the first entry.
        ASSERT_EQ (model().getFolderItemsList().size(), 1u);
        EXPECT_EQ (model().getFolderItemsList()[0].name, areVolumes ? "Volume" : "Category");
    }
}
