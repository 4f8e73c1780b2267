/*
 * Tests a list whose items fold under heads: which rows are seen, what a selection stands for, and
 * how keys and sorting act on them. A facade made for the test names the groups, and the fixture
 * puts seven items into the shared model and shows them through a real list. Rows count only what
 * is unfolded, while the model's index numbers count the whole list. The last test uses the same
 * list to see which cells are links.
 */
#include <korvane3/browser/library/LineInLibraryBrowser.h>
#include <korvane3/browser/list/DetailedList.h>
#include <korvane3/data/tests/TestLine.h>
#include <korvane3/frame/CardPanels.h>
#include <kit/ProductNumbers.h>
#include <testkit/TestKit.h>

using juce::KeyPress;

namespace
{
    // "b" heads "b1" and "b2".
    struct SongFacade : TestFacade, K4BaseProductBrowserController
    {
        using TestFacade::TestFacade;

        static std::unique_ptr<KvFacade> create (const ProductLine& line)
        {
            return std::make_unique<SongFacade> (line.type, line.facadeName);
        }

        K4BaseProductBrowserController* getBrowserController() override            { return this; }
        // The first letter is the group, so "b", "b1" and "b2" belong together.
        juce::String getFoldingGroup (const KvProductData& song) const override    { return song.itemId.substring (0, 1); }
    };

    struct FoldingList : testing::Test
    {
        FoldingList()
        {
            // The factory is shared, so facades of an earlier test are dropped before the lines
            // change.
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines ({ lineWith (kSwoopets, SongFacade::create) });
            auto items = std::make_unique<KvBatchItems>();

            // One-letter ids become heads. "c1" has no head in its group and so always has a row,
            // while "b2" stands before "b1" to make sorting visible.
            for (const juce::String id : { "b", "b2", "b1", "c1", "a", "a1", "a2" })
                items->add (makeItem (id))->productData->isFolder = id.length() == 1;

            model.setCurrentViewedProduct (kSwoopets);
            model.clearIndex();
            model.setPlayItemsList (std::move (items));
            list.setSize (400, 300);
            list.displayItemList (source, { { {}, 50 }, { "File Name" } }, nullptr);
        }

        ~FoldingList() override
        {
            // The list lets go of the items before the model releases them.
            list.clearBrowser();
            model.releaseItems();
            KvFacadeFactory::setLines ({});
            KvFacadeFactory::deleteInstance();
        }

        static juce::String ids (const std::vector<KvBatchItemDS*>& items)
        {
            juce::String text;

            for (auto* item : items)
                text << item->productData->itemId << " ";

            return text.trim();
        }

        // The ids by row, so folded members are missing here.
        juce::String rows()
        {
            std::vector<KvBatchItemDS*> items;

            for (int row = 0; row < list.getNumOfItems(); ++row)
                items.push_back (list.getDataForItem (row));

            return ids (items);
        }

        KvDataModel& model = *KvDataModel::getInstance();
        KvThumbnailViewDataSource source;
        // Makes `isLinkAt` public for the last test.
        struct : DetailViewComponent { using JuceSimpleListBox::isLinkAt; } list;
    };
}

TEST_F (FoldingList, SelectsAllButTheWayOut)
{
    auto items = std::make_unique<KvBatchItems>();

    for (const juce::String id : { "..", "x", "y" })
        items->add (makeItem (id));

    model.setPlayItemsList (std::move (items));
    // Shown again because the fixture has already displayed its own items.
    list.displayItemList (source, { { {}, 50 }, { "File Name" } }, nullptr);
    list.selectRow (0);
    list.keyPressed (KeyPress ('a', juce::ModifierKeys::commandModifier, 0));
    // Place 0 is "..", which selecting all leaves out.
    EXPECT_EQ (model.getIndexNumbers(), (std::vector { 1, 2 }));
}

TEST_F (FoldingList, OpensByKeysSortsByHeadsAndAddsEachMemberOnce)
{
    EXPECT_EQ (rows(), "b c1 a");
    list.selectRow (0);
    // A selected head stands for its members, even while they are folded away, in the order of the
    // list.
    EXPECT_EQ (ids (list.getSelectedItemsData()), "b2 b1");
    list.keyPressed (KeyPress (KeyPress::rightKey));
    EXPECT_EQ (rows(), "b b2 b1 c1 a");

    // Rows 0 and 1 are the head "b" and its member "b2". The head already brings "b2", which must
    // not come twice.
    list.selectRangeOfRows (0, 1);
    EXPECT_EQ (ids (list.getSelectedItemsData()), "b2 b1");

    // Row 1 is "b2"; the selection has to follow the item when sorting moves it.
    list.selectRow (1);
    // Id 2 is "File Name". The new order is waited for, as it need not be there when the call
    // returns.
    test::find<KvDBListHeader> (list)->setSortColumnId (2, true);
    EXPECT_TRUE (test::pumpUntil ([&] { return rows() == "a b b1 b2 c1"; })) << rows();
    EXPECT_EQ (ids (list.getSelectedItemsData()), "b2");
    // The whole list is now a a1 a2 b b1 b2 c1, so "b2" is at place 5 although its row is 3.
    EXPECT_EQ (model.getIndexNumbers(), std::vector { 5 });    // in the whole list

    // On a member the left key goes to its head, "b" in row 1; only on the head does it fold the
    // group.
    list.keyPressed (KeyPress (KeyPress::leftKey));
    EXPECT_EQ (list.getSelectedRow(), 1);
    list.keyPressed (KeyPress (KeyPress::leftKey));
    EXPECT_EQ (rows(), "a b c1");
}

TEST_F (FoldingList, OpensNothingButDocumentsAsTheWordsOfASong)
{
    struct Song : TestProductData
    {
        juce::String words;

        juce::String getAttributeText (const juce::String& column) const override
        {
            return column == "Chordleaf" ? words : TestProductData::getAttributeText (column);
        }
    };

    const auto catalog = test::temporaryFolder();
    auto items = std::make_unique<KvBatchItems>();

    for (const juce::String name : { "Words.pdf", "Game.love" })
    {
        // Both files exist, so only their kind can make the difference.
        catalog.getChildFile (name).create();
        auto song = std::make_unique<Song>();
        song->words = name;
        // The folder named here need not exist; the files lie beside it.
        song->catalogFolder = catalog.getChildFile ("Previews").getFullPathName();
        items->add (makeItem (name))->productData = std::move (song);
    }

    model.setPlayItemsList (std::move (items));
    list.displayItemList (source, { { {}, 50 }, { "Chordleaf", 100 } }, nullptr);
    // x = 100 is past the first column's 50 pixels and so within the words.
    EXPECT_TRUE (list.isLinkAt (0, { 100, 5 }));
    EXPECT_FALSE (list.isLinkAt (1, { 100, 5 }));
}
