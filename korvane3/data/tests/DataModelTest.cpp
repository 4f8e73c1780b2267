/*
 * Drives the process-wide model and state objects through their setters and checks what their
 * getters and callbacks then report. Product, search mode and view type live in singletons and
 * affect each other, so the DataModel tests start from new objects over four fixed lines. Within a
 * test the order of calls matters: search mode decides which products are accepted, and the
 * product decides which view type comes back. The last two tests need no fixture.
 */
#include "TestLine.h"
#include <korvane3/data/records/SongLength.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/KvSystemInfo.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <testkit/TestKit.h>

struct DataModel : testing::Test
{
    DataModel()
    {
        KvFacadeFactory::deleteInstance();
        KvFacadeFactory::setLines ({ lineWith (kSwoopets), lineWith (kMyLists),
                                     lineWith (kLayerbench), lineWith (kTzDownloads) });
        // Callbacks left in the model by an earlier test capture locals that no longer exist, so
        // the old objects must go before a test body runs. Pointers taken from getInstance()
        // before this are invalid afterwards.
        delete KvDataModel::getInstance();
        delete KvStateManager::getInstance();
    }
};

TEST_F (DataModel, ProductInViewOutlivesASearch)
{
    auto& model = *KvDataModel::getInstance();
    auto& state = *KvStateManager::getInstance();

    model.setCurrentViewedProduct (kSwoopets);
    model.setCurrentViewedProduct (kMyLists);    // not a product: only a search shows the lists
    EXPECT_EQ (model.getCurrentViewedProduct(), kSwoopets);

    state.setSearchOn (true);
    model.setCurrentViewedProduct (kMyLists);
    EXPECT_EQ (model.getCurrentViewedProduct(), kMyLists);
    EXPECT_EQ (model.getCurrentFacade()->getProductType(), kMyLists);

    // Ending the search brings back the product from before it, so kSwoopets has to be remembered
    // while kMyLists is in view.
    state.setSearchOn (false);
    EXPECT_EQ (model.getCurrentViewedProduct(), kSwoopets);
    EXPECT_EQ (model.getCurrentFacade()->getProductType(), kSwoopets);
}

TEST_F (DataModel, ReplacedItemsLiveOneStepLonger)
{
    auto& model = *KvDataModel::getInstance();
    KvBatchItems* shown = nullptr;
    model.libraryItemsChanged = [&] (KvBatchItems* items) { shown = items; };

    const auto list = [] (const char* id) { auto items = std::make_unique<KvBatchItems>(); items->add (makeItem (id)); return items; };
    model.setPlayItemsList (list ("first"));
    // This raw pointer is read again after the list has been replaced. That works only because the
    // model still owns the replaced list; freeing it inside setPlayItemsList would leave the
    // pointer dangling.
    auto* first = (*model.getPlayItemsList())[0];
    model.setCurrentViewedProduct (kLayerbench);
    model.setPlayItemsList (list ("second"));

    EXPECT_EQ (first->productData->getItemID(), "first");
    EXPECT_EQ (shown, model.getPlayItemsList());
    model.releaseItems();
    EXPECT_EQ (model.getPlayItemsList(), nullptr);
}

TEST_F (DataModel, BatchItemsTakeBackWhatTheyWere)
{
    auto& model = *KvDataModel::getInstance();
    KvBatchItems panel;
    // The vector is built anew on each call, so the model sees the panel as it is after an item
    // has been removed.
    model.batchItems = [&] { return std::vector<KvBatchItemDS*> (panel.begin(), panel.end()); };

    // All three items share one id, which leaves the item number to tell them apart.
    for (int number = 1; number <= 3; ++number)
        panel.add (makeItem ("item"))->itemNumber = number;

    const auto value = [&] (int index) -> int& { return dynamic_cast<TestItemSettings&> (*panel[index]->itemSettings).value; };
    value (2) = 7;
    model.storeBatchItemsCopy();
    value (0) = value (2) = 0;
    // Removing the middle item moves number 3 from index 2 to index 1. Restoring by position would
    // give it the 42 of the removed item instead of its own 7.
    panel.remove (1);
    model.updateBatchWithOldValues();

    EXPECT_EQ (value (0), 42);
    EXPECT_EQ (value (1), 7);
}

TEST_F (DataModel, ZoomStepsNeverStick)
{
    // The argument is a factor and the result a percentage: 1.0 means 100%, and zooming in gives
    // the smaller 66.7. Factors outside the range end at its limits, 6.25 and 1600.
    EXPECT_EQ (KvDataModel::getNextZoomInValue (1.0), 66.7);
    EXPECT_EQ (KvDataModel::getNextZoomOutValue (1.0), 200);
    EXPECT_EQ (KvDataModel::getNextZoomInValue (0.01), 6.25);
    EXPECT_EQ (KvDataModel::getNextZoomOutValue (99), 1600);

    int steps = 0;

    // Dividing by 100 turns the percentage back into a factor, and 66.7 / 100 has no exact binary
    // form, so a step must not find itself again. ASSERT leaves the test where EXPECT would loop
    // forever on a stuck value.
    for (double zoom = 16; zoom > 0.0625; zoom = KvDataModel::getNextZoomInValue (zoom) / 100)
        ASSERT_LT (++steps, 17);

    // The counter runs on from the first loop, so 34 limits the steps of both directions together.
    for (double zoom = 0.0625; zoom < 16; zoom = KvDataModel::getNextZoomOutValue (zoom) / 100)
        ASSERT_LT (++steps, 34);
}

TEST_F (DataModel, ViewFollowsTheProduct)
{
    auto& state = *KvStateManager::getInstance();
    const auto view = [&] (ProductTypes type, int stored)
    {
        // The product is set before the view type, because the same stored number reads back
        // differently by product: 0 stays 0 for kSwoopets but becomes 2 for kLayerbench.
        KvDataModel::getInstance()->setCurrentViewedProduct (type);
        state.setViewType (stored);
        return state.getViewType();
    };

    KvUserPreferences::getInstance()->general().tzdView = 1;
    EXPECT_EQ (view (kSwoopets, 0), 0);
    EXPECT_EQ (view (kLayerbench, 0), 2);
    EXPECT_EQ (view (kLayerbench, 1), 1);
    // The answer is the 1 from the preferences, not the 2 just stored.
    EXPECT_EQ (view (kTzDownloads, 2), 1);
}

TEST_F (DataModel, AnEmptyBatchListHoldsNoItem)
{
    auto& state = *KvStateManager::getInstance();
    auto item = makeItem ("shown");
    bool unbound = false;
    // The current item must already be null when the panels are told to unbind, so that nothing
    // they do in the callback can reach an item that is going away.
    state.unbindSettingsPanels = [&] { unbound = true; EXPECT_EQ (state.currentBatchItem, nullptr); };
    state.currentBatchItem = item.get();
    state.setBatchHaveItems (true);
    EXPECT_FALSE (unbound);
    state.setBatchHaveItems (false);
    EXPECT_TRUE (unbound);
}

TEST_F (DataModel, AClipComesFromTheCatalog)
{
    CategoryInformation category;
    category.volumeName = "Volume";
    category.version = "2";
    category.parentId = "Source";
    category.previewPathOnDisc = "Korvane3/";
    const RowSet rows ({ "id", "name", "frames", "originalfps", "resolution", "contentType" },
                       { { "DB0101", "Slow Ripples", "450", "29.97", "PAL", "loop" } });

    TestProductData data;
    data.fillFromCatalog (category, CatalogRow (rows[0]));
    EXPECT_EQ (data.getPreviewsPathInDisc(), "Korvane3/DB0101.mov");
    EXPECT_EQ (data.volumeVersion, "2");
    EXPECT_EQ (data.height, 576);
    EXPECT_EQ (data.resolutionCode, 2);
    // 450 frames at 29.97 per second last about 15.02 seconds, shown as 15 whole seconds.
    EXPECT_EQ (data.getSongLengthInDisplayFormat(), "00:15:00");

    const auto root = test::temporaryFolder();
    EXPECT_FALSE (data.isValidPath (root.getFullPathName() + "/"));
    root.getChildFile ("Source/DB0101.mov").create();
    EXPECT_TRUE (data.isValidPath (root.getFullPathName() + "/"));

    // A rate below one must not be rounded: 450 / 0.5 is 900 seconds, or 15 minutes. A rate of
    // zero gives an empty text instead of a division by zero.
    data.originalFps = 0.5;
    EXPECT_EQ (data.getSongLengthInDisplayFormat(), "15:00:00");
    data.originalFps = 0;
    EXPECT_EQ (data.getSongLengthInDisplayFormat(), "");
}

TEST (SystemInfo, IsCollectedAndKept)
{
    auto& info = KvSystemInfo::getInstance();
    info.populateSystemInfo();
    EXPECT_TRUE (info.getSystemInfo().contains ("Memory: " + juce::String (juce::SystemStats::getMemorySizeInMegabytes())));
    // The logon name followed by a slash would show that a path through the user's home folder had
    // got into the text.
    EXPECT_FALSE (info.getSystemInfo().contains (juce::SystemStats::getLogonName() + "/"));
    EXPECT_EQ (juce::File (Utilities::getSkinSpecificFolder()).getChildFile ("SystemInfo.txt").loadFileAsString().trim(),
               info.getSystemInfo());
}

TEST (SongLengths, AreReadFromWhateverTextAVolumeBrings)
{
    // Minutes count 60 seconds each, so "3:05" is 3 * 60 + 5, and fractions are cut off. Negative
    // and non-numeric input gives 0, and huge values are capped because converting a double beyond
    // the range of int is undefined.
    const struct { const char* text; int seconds; } cases[] { { "3:05", 185 }, { "42.9", 42 }, { "", 0 }, { "-1:00", 0 }, { "nan:nan", 0 },
                                                              { "0:1e300", 100'000'000 } };

    for (const auto& c : cases)
        EXPECT_EQ (SongLength::inSeconds (c.text), c.seconds) << c.text;
}
