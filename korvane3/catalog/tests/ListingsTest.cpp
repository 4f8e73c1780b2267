/*
 * Fills a test catalog with volumes, categories and items, then checks what KorvaneDB reads back:
 * which items come, in what order and in which kind of record. A search first yields hits that
 * carry little more than an id; SearchThread then fills them in and tells the current browser page
 * the index of each one. The fixture swaps the singletons for product lines of its own, so it has
 * to be built before a test touches the factory or the data model, and it takes everything down
 * again in a fixed order.
 */
#include <korvane3/catalog/ItemsOfSeveralLines.h>
#include <korvane3/catalog/Listings.h>
#include <korvane3/catalog/SearchHitDetails.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/tests/TestCatalog.h>
#include <korvane3/data/tests/TestLine.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <kit/ProductNumbers.h>

using juce::String;

namespace
{
    // Notes the indices passed to updateSearchItem in the order they arrive, so a test can check
    // both how often and in what sequence the hits were reported. The vector has no lock, so it is
    // read only after the search thread has stopped.
    struct Page : KvBrowserUI
    {
        void eventOccurred (int, int) override {}
        KvPlayer* getPlayer() override                 { return nullptr; }
        KvItemPreview* getItemPreview() override       { return nullptr; }
        void updateSearchItem (int index) override     { updates.push_back (index); }
        std::vector<int> updates;
    };

    // Keeps its sounds in records of another line.
    struct Facade : TestFacade
    {
        using TestFacade::TestFacade;

        static std::unique_ptr<KvFacade> create (const ProductLine& line)
        {
            return std::make_unique<Facade> (line.type, line.facadeName);
        }

        KvBrowserUI* getBrowserUI() override    { return &page; }

        // An id or category containing NWX in upper or lower case gets a record made by the
        // kNoisewell facade; the others, such as T1, get one of this facade's own line. The
        // kNoisewell line must therefore be registered whenever such an id is read.
        std::unique_ptr<KvProductData> newRecordFor (const String& categoryOrItemId) override
        {
            const bool isSound = categoryOrItemId.containsIgnoreCase ("NWX");
            return isSound ? KvFacadeFactory::getInstance()->getFacadeByType (kNoisewell)->newRecord() : newRecord();
        }

        Page page;
    };

    struct Listings : TestCatalog
    {
        Listings()
        {
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines ({ lineWith (kSwoopets, Facade::create), lineWith (kNoisewell),
                                         lineWith (kKinetilesPro, Facade::create), lineWith (kMyLists, Facade::create) });
            delete KvDataModel::getInstance();
            // Gives meaning to the values that addItem stores by position: { "C1", "Pond", "450",
            // "PAL" } reads back as id C1, name Pond, 450 frames and a height of 576.
            KorvaneDB::SetProductKeys (kSwoopets, { "id", "name", "frames", "resolution" });
        }

        ~Listings() override
        {
            // The thread goes first, because it writes into the items that releaseItems gives up
            // and reports to a page owned by a facade that deleteInstance removes.
            SearchThread::destroyInstance();
            KvStateManager::getInstance()->setSearchOn (false);
            KvDataModel::getInstance()->releaseItems();
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines ({});
        }

        // Keeps the order of the list, so that one comparison checks both which items came and
        // their sequence; an empty list gives an empty string.
        static String ids (const KvBatchItems& items)
        {
            juce::StringArray ids;

            for (const auto* item : items)
                ids.add (item->productData->getItemID());

            return ids.joinIntoString (" ");
        }
    };
}

TEST_F (Listings, AVolumesItemsComeByCategoryInRecordsOfTheirLine)
{
    const auto volume = addVolume (kSwoopets, "Loops", "1", kVolumeOwned, { { "volumeNumber", 7 } });
    const auto later = addCategory (volume, "Calm", { { "parentId", "P1" }, { "discId", "D1" }, { "discNumber", 3 },
                                                      { "preview_path_on_disc", "Korvane3/" } });
    const auto earlier = addCategory (volume, "Wild", { { "parentId", "P2" } });
    // Stored before C1 and C2 although its category was added after theirs. The expected C1 C2 W1
    // therefore can't come from the order in which the items were added.
    addItem (earlier, { "W1", "Storm", "90", "ntsc", "4" }, "storm,sea");
    addItem (later, { "C1", "Pond", "450", "PAL", "1" }, "water");
    addItem (later, { "C2", "Lake", "30", "", "2" });
    // Shares the names Loops and Calm with the volume above and differs only in the version "2",
    // so it would turn up in the lists below if the version were left out of the query.
    addItem (addCategory (addVolume (kSwoopets, "Loops", "2"), "Calm"), { "other version" });

    auto items = KorvaneDB::getContents (kSwoopets, "Loops", "1");
    ASSERT_EQ (ids (*items), "C1 C2 W1");
    // The cast to a reference throws if the line's facade didn't make the record, so a wrong type
    // ends the test here.
    const auto& pond = dynamic_cast<TestProductData&> (*(*items)[0]->productData);
    EXPECT_EQ (pond.itemName, "Pond");
    EXPECT_EQ (pond.productType, kSwoopets);
    EXPECT_EQ (pond.productName, "Swoopets");
    EXPECT_EQ (pond.volumeDisplayName, "Loops shown");
    EXPECT_EQ (pond.volumeNumber, 7);
    EXPECT_EQ (pond.discNumber, 3);
    EXPECT_EQ (pond.parentId, "P1");
    EXPECT_EQ (pond.frames, 450u);
    EXPECT_EQ (pond.height, 576);
    EXPECT_EQ (pond.contentIndex, 1);
    EXPECT_EQ (pond.getPreviewsPathInDisc(), "Korvane3/C1.mov");
    // Reading the contents leaves the keywords empty even though they are stored; setKeywords adds
    // them afterwards to the same records.
    EXPECT_EQ (pond.keywords, "");

    KorvaneDB::setKeywords (*items, "Loops", "1");
    EXPECT_EQ ((*items)[0]->productData->keywords, "water");
    EXPECT_EQ ((*items)[2]->productData->keywords, "storm,sea");

    EXPECT_EQ (ids (*KorvaneDB::getContents (kSwoopets, "Loops", "1", { "Wild" })), "W1");
    // A folder set is found either by its category name together with the parent id, as here, or
    // by the parent id alone with an empty last argument, as in the next check.
    EXPECT_EQ (ids (*KorvaneDB::getContentsOnFolderSet (kSwoopets, "Loops", "1", "Calm", "P1")), "C1 C2");
    EXPECT_EQ (ids (*KorvaneDB::getContentsOnFolderSet (kSwoopets, "Loops", "1", "P2", "")), "W1");
    EXPECT_EQ (ids (*KorvaneDB::getContents (kSwoopets, "Loops", "3")), "");
    EXPECT_EQ (ids (*KorvaneDB::getContents (kStrumvault, "Loops", "1")), "");    // a line that isn't there

    EXPECT_EQ (KorvaneDB::getBatchItems (kSwoopets, "Loops", "1", "C2")->productData->getItemName(), "Lake");
    // An unknown id still yields a batch item, but one without a record, so callers have to test
    // productData and not just the item.
    EXPECT_EQ (KorvaneDB::getBatchItems (kSwoopets, "Loops", "1", "missing")->productData, nullptr);
}

TEST_F (Listings, KeysOfOneLineMayDependOnTheCategory)
{
    // The second key decides how the same position is read: "300" under Counts becomes the frames,
    // "Tick" under NWX the name.
    for (const auto& [category, second] : { std::pair ("Counts", "frames"), { "NWX", "name" } })
        addRow ("Product_Content_Key_Table", { { "productIdentifier", kKinetilesPro }, { "category_Id", category },
                                               { "field1", "id" }, { "field2", second } });

    const auto volume = addVolume (kKinetilesPro, "Counters");
    const auto count = addItem (addCategory (volume, "Counts"), { "T1", "300" });
    const auto sound = addItem (addCategory (volume, "NWX"), { "NWX1", "Tick" });

    const auto items = KorvaneDB::getContents (kKinetilesPro, "Counters", "1");
    ASSERT_EQ (ids (*items), "T1 NWX1");
    EXPECT_EQ (dynamic_cast<KvVideoProductData&> (*(*items)[0]->productData).frames, 300u);
    EXPECT_EQ ((*items)[1]->productData->itemName, "Tick");
    // The record's own type is that of the line that made it, while itemProductType keeps the line
    // in which the item is listed.
    EXPECT_EQ ((*items)[1]->productData->productType, kNoisewell);
    EXPECT_EQ ((*items)[1]->productData->itemProductType, kKinetilesPro);

    // Records come in the order of the ids asked for, not of storage, and the unknown 99 is left
    // out without leaving a gap. Results can't be matched to the request by index.
    const auto records = KorvaneDB::getRecords ({ sound, 99, count });
    ASSERT_EQ (records.size(), 2u);
    EXPECT_EQ (records[0]->itemName, "Tick");
    EXPECT_EQ (records[1]->itemId, "T1");
}

TEST_F (Listings, HitsOfASearchAreCompletedInTheBackground)
{
    const auto folder = test::temporaryFolder();
    const auto content = addCategory (addVolume (kSwoopets, "Loops", "1", kVolumeOwned, { { "catalogFolder", folder.getFullPathName() } }),
                                      "All");
    folder.getChildFile ("A1.mov").create();

    Databasefunc::Instance()->BeginTransaction();

    // Only A450 gets both keywords, which makes it the single answer to the search for "sea +
    // calm" at the end.
    for (int i = 1; i <= 450; ++i)
        addItem (content, { "A" + String (i), "Name " + String (i), "90" }, i == 450 ? "sea,calm" : "sea");

    EXPECT_TRUE (Databasefunc::Instance()->Commit());

    auto& model = *KvDataModel::getInstance();
    model.setCurrentViewedProduct (kSwoopets);
    KvStateManager::getInstance()->setSearchOn (true);
    // A blank search gives null rather than an empty list, so the result needs a check before it
    // is dereferenced.
    EXPECT_EQ (KvFacadeUtils::getItemsHavingKeywords (" "), nullptr);
    model.setPlayItemsList (KvFacadeUtils::getItemsHavingKeywords ("sea"));
    auto& items = *model.getPlayItemsList();
    ASSERT_EQ (items.size(), 450);
    EXPECT_EQ (model.getCurrentViewedProduct(), kMyLists);
    EXPECT_FALSE (items[0]->productData->detailsLoaded);
    EXPECT_EQ (items[0]->productData->itemName, "");

    const auto taken = items[0]->createCopy();    // into the batch list, before its turn comes
    SearchThread::completeNow ({ taken.get() });
    EXPECT_EQ (taken->productData->itemName, "Name 1");
    EXPECT_TRUE (taken->productData->detailsLoaded);

    // The user removes one before its turn comes, and has changed another.
    items.remove (3);
    // The flag marks the item as done, so the pass must keep the name set here. The page is still
    // told about it, which is why it counts among the updates below.
    items[4]->productData->detailsLoaded = true;
    items[4]->productData->itemName = "mine";

    // The cast holds because the fixture registers kMyLists with Facade::create; a plain lineWith
    // (kMyLists) would give no such guarantee.
    auto& page = static_cast<Facade*> (KvFacadeFactory::getInstance()->getFacadeByType (kMyLists))->page;
    KvGuiManager::SetCurrentBrowserUI (&page);
    // Asked for before the thread starts, so that 440 is certain to be the first index reported.
    SearchThread::getInstance()->completeFirst (*items[440]);
    SearchThread::getInstance()->startThread();
    EXPECT_TRUE (test::pumpUntil ([] { return ! SearchThread::getInstance()->isThreadRunning(); }));
    // One of the 450 hits was removed, so 449 reports and the closing one make 450. With 440 moved
    // to the front, index 0 stands at position 1 and 439 at position 440; from 441 on, index and
    // position agree again, hence 448 at 448.
    ASSERT_EQ (page.updates.size(), 450u);    // each item, then once more for all
    EXPECT_EQ (page.updates[0], 440);
    EXPECT_EQ (page.updates[1], 0);
    EXPECT_EQ (page.updates[448], 448);
    EXPECT_EQ (page.updates.back(), 0);

    for (const auto* item : items)
        EXPECT_TRUE (item->productData->detailsLoaded);

    EXPECT_EQ (items[0]->productData->itemName, "Name 1");
    // The stored folder is replaced by the full path of the preview where that file exists. Only
    // A1.mov was created, so the next item counts as having its preview on the web.
    EXPECT_EQ (items[0]->productData->catalogFolder, folder.getChildFile ("A1.mov").getFullPathName());
    EXPECT_EQ (items[0]->productData->option, kPreviewsInstalled);
    EXPECT_EQ (items[1]->productData->option, kPreviewsOnWeb);
    EXPECT_EQ (items[4]->productData->itemName, "mine");
    const auto last = KorvaneDB::getContentsOnSearch ("sea + calm", true, kCatalogKeywords, kNoProductType, {}, {});
    EXPECT_EQ (ids (*last), "A450");
}

TEST_F (Listings, HitsInALargeCatalogAreInOneOrder)
{
    const auto loops = addCategory (addVolume (kSwoopets, "Loops"), "All"), more = addCategory (addVolume (kKinetilesPro, "More"), "All");

    // The step of 7 gives I0 I7 I4 I1 I8 I5 I2 I9 I6: nine different ids, out of sequence and
    // spread over two lines.
    for (int i = 0; i < 9; ++i)
        addItem (i % 3 == 0 ? more : loops, { "I" + String (i * 7 % 10) }, "sea");

    const auto search = [] { return ids (*KorvaneDB::getContentsOnSearch ("sea", true, kCatalogKeywords, kNoProductType, {}, {})); };
    const auto expected = search();
    // Shuffles the rows without changing their contents: 1 moves to 40001 while 4 stays at 4 and
    // now comes before it. The search must not let this show in its order.
    EXPECT_TRUE (KorvaneDB::execute (SqlStatement ("UPDATE Keywords_Info_Table SET rowid = rowid + 40000 * (rowid % 4)")));
    EXPECT_EQ (search(), expected);
    // Even rows become negative, which reverses them, and odd ones go beyond the range of 32 bits,
    // so the order has to survive row numbers of either kind.
    EXPECT_TRUE (KorvaneDB::execute (SqlStatement ("UPDATE Keywords_Info_Table SET rowid = CASE rowid % 2 WHEN 0 THEN -rowid "
                                                   "ELSE rowid + 5000000000 END")));
    EXPECT_EQ (search(), expected);
    // Nine ids of two characters and eight spaces make 26. Without this, the comparisons above
    // would also pass if each search found nothing.
    EXPECT_EQ (expected.length(), 26);
}

TEST_F (Listings, APassEndsWhenTheListIsReplaced)
{
    const auto content = addCategory (addVolume (kSwoopets, "Loops"), "All");

    Databasefunc::Instance()->BeginTransaction();

    for (int i = 1; i <= 300; ++i)
        addItem (content, { "A" + String (i) }, "sea");

    EXPECT_TRUE (Databasefunc::Instance()->Commit());

    auto& model = *KvDataModel::getInstance();
    model.setCurrentViewedProduct (kSwoopets);
    const auto search = [] { return KorvaneDB::getContentsOnSearch ("sea", true, kCatalogKeywords, kSwoopets, {}, {}); };

    for (int i = 0; i < 20; ++i)
    {
        model.setPlayItemsList (search());
        SearchThread::getInstance()->startThread();
        // Waiting for item i lets the replacement hit the pass at another point in each round,
        // with most of the 300 items still to do.
        test::pumpUntil ([&] { return (*model.getPlayItemsList())[i]->productData->detailsLoaded; });
        model.setPlayItemsList (search());    // the old list lives on, the one before it doesn't
        model.setPlayItemsList (search());
        // A negative timeout waits without limit, so no pass runs on into the next round.
        SearchThread::getInstance()->stopThread (-1);
    }

    // The thread was started for an earlier list; the last item of the newest one is still bare,
    // so the pass didn't carry on with the list that took its place.
    EXPECT_FALSE ((*model.getPlayItemsList())[299]->productData->detailsLoaded);
}
