/*
 * Keeps what is in view consistent while products, searches and lists change.
 * setCurrentViewedProduct changes the remembered product and facade only outside a search, and the
 * getters ask KvStateManager's search flag at each call, so the end of a search brings both back
 * without a further step. Batch items are matched with their stored copies by itemNumber, both to
 * compare the two lists and to take an edit back, so a copy has to be stored before the edit.
 */
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <widgetry/ProgramState.h>

KvDataModel* KvDataModel::instance = nullptr;

KvDataModel* KvDataModel::getInstance()
{
    if (instance == nullptr)
        instance = new KvDataModel();

    return instance;
}

// A getInstance() after this makes a new model rather than returning a dangling pointer.
KvDataModel::~KvDataModel()    { instance = nullptr; }

void KvDataModel::setCurrentViewedProduct (ProductTypes type)
{
    if (KvStateManager::getInstance()->isSearchOn())
    {
        // The product and facade from before stay untouched, as they are shown again when the
        // search ends.
        searchShowsLists = type == kMyLists;
        return;
    }

    // Outside a search the lists don't count as a product, so the last one stays in view.
    if (type == kMyLists)
        return;

    viewedProduct = type;
    searchShowsLists = false;
    currentFacade = KvFacadeFactory::getInstance()->getFacadeByType (type);
}

ProductTypes KvDataModel::getCurrentViewedProduct() const
{
    return searchShowsLists && KvStateManager::getInstance()->isSearchOn() ? kMyLists : viewedProduct;
}

KvFacade* KvDataModel::getCurrentFacade() const
{
    return KvStateManager::getInstance()->isSearchOn() ? KvFacadeFactory::getInstance()->getFacadeByType (getCurrentViewedProduct())
                                                       : currentFacade;
}

void KvDataModel::choose (ProductTypes line, BrowserChoice other)
{
    setCurrentViewedProduct (line);
    choose (std::move (other));
}

void KvDataModel::setIndexNumbers (int index)
{
    if (std::find (selectedIndexes.begin(), selectedIndexes.end(), index) == selectedIndexes.end())
        selectedIndexes.push_back (index);
}

void KvDataModel::setPlayItemsList (std::unique_ptr<KvBatchItems> list)
{
    playItemsBefore = std::move (playItems);
    playItems = std::move (list);

    if (libraryItemsChanged != nullptr && ProductLine::of (getCurrentViewedProduct()).browse.libraryBrowser)
        libraryItemsChanged (playItems.get());
}

bool KvDataModel::showsVolumesAsFolders() const
{
    return ! folderItems.empty() && folderItems.front().isVolumeEntry && kindOf (getCurrentViewedProduct()) == ItemKind::bundle;
}

KvBatchItems KvDataModel::copyBatchItems() const
{
    KvBatchItems copies;

    if (batchItems != nullptr)
        for (auto* item : batchItems())
            copies.add (item->createCopy());

    return copies;
}

bool KvDataModel::areBatchItemsThoseOfCopy() const
{
    // Without a batch panel the list counts as empty. The lengths are compared too, so an item
    // added or removed makes this false.
    const auto items = batchItems != nullptr ? batchItems() : std::vector<KvBatchItemDS*>();
    return std::equal (items.begin(), items.end(), storedBatchItems.begin(), storedBatchItems.end(),
                       [] (auto* item, auto* stored) { return item->itemNumber == stored->itemNumber; });
}

// It may have been drawn with the settings that go.
static void takeBackThumbnail (KvBatchItemDS& item, KvBatchItemDS& stored)
{
    if (auto *images = item.getBatchImages(), *before = stored.getBatchImages(); images != nullptr && before != nullptr)
    {
        images->image = before->image;
        images->label = before->label;
    }

    item.batchListImage = item.batchListImagePlaying = {};    // the cell fits it anew
    item.edited = stored.edited;
    item.imageChanged = stored.imageChanged;
}

// Items added since the copy have no partner in it and stay as they are; removed ones aren't
// brought back, and the order isn't touched.
void KvDataModel::updateBatchWithOldValues (const std::set<KvBatchItemDS*>& staying, const std::set<KvBatchItemDS*>& unchanged)
{
    if (batchItems == nullptr)
        return;

    std::map<int, KvBatchItemDS*> byNumber;    // of lists with thousands

    // If a number occurs twice, emplace keeps the first.
    for (auto* stored : storedBatchItems)
        byNumber.emplace (stored->itemNumber, stored);

    for (auto* item : batchItems())
        if (const auto found = byNumber.find (item->itemNumber); found != byNumber.end() && ! staying.contains (item))
        {
            auto& stored = *found->second;

            // Assigned into the existing object, so pointers to the item's product data stay
            // valid.
            if (item->productData != nullptr && stored.productData != nullptr
                 && ProductLine::of (item->productData->productType).settings.editsItem)
                *item->productData = *stored.productData;    // a text may have got another font meanwhile

            if (! unchanged.contains (item))
                item->setOutputValuesFromObject (stored);
            else if (stored.outputSettings != nullptr)       // the card names its file anew, whoever only looks at it
                item->outputSettings = stored.outputSettings->createCopy();

            takeBackThumbnail (*item, stored);
        }
}

void KvDataModel::releaseItems()
{
    storedBatchItems.clear();
    playItemsBefore.reset();
    playItems.reset();
    currentFacade = nullptr;
}

static constexpr double zoomSteps[] { 6.25, 12.5, 16.7, 25, 33.3, 50, 66.7, 100, 200, 300, 400, 500, 600, 700, 800, 1200, 1600 };
static constexpr double stepTolerance = 0.01;    // 0.167 * 100 isn't quite 16.7

// Takes a factor and returns percent: 1 becomes 99.99, the first step not below that is 100, and
// the one before it, 66.7, is returned. Without the tolerance a value slightly above 16.7 would
// find 25 and return 16.7 again, so the zoom would stick. At 6.25 percent or below the result is
// 6.25.
double KvDataModel::getNextZoomInValue (double zoom)
{
    const auto step = std::lower_bound (std::begin (zoomSteps), std::end (zoomSteps), zoom * 100 - stepTolerance);
    return step == std::begin (zoomSteps) ? *step : *std::prev (step);
}

// The mirror of it: 1 becomes 100.01, and the first step above that is 200. From 1600 percent on
// the result stays 1600.
double KvDataModel::getNextZoomOutValue (double zoom)
{
    const auto step = std::upper_bound (std::begin (zoomSteps), std::end (zoomSteps), zoom * 100 + stepTolerance);
    return step == std::end (zoomSteps) ? *std::prev (step) : *step;
}

K4BaseBrowserController* KvDataModel::GetBrowserController() const
{
    if (browserController == nullptr)
        return nullptr;

    const auto& state = *KvStateManager::getInstance();

    // The settings card goes before the view type, which counts only while another window state is
    // active.
    return browserController (state.getActiveWindowState() == kSettingsCard ? BrowserView::settings
                              : state.getViewType() == 1 ? BrowserView::detailed : BrowserView::thumbnails);
}

ProductTabInfo* KvDataModel::GetCategorizeOffRootInfo()
{
    if (categorizeOffRoot == nullptr)
        categorizeOffRoot = std::make_unique<ProductTabInfo> (nullptr);

    return categorizeOffRoot.get();
}

// Both go through ProgramState; the model keeps no copy that could differ from it.
juce::String KvDataModel::getUserSettDBFilePath() const                 { return ProgramState::get().userSettingsFolder.get(); }
void KvDataModel::setUserSettDBFilePath (const juce::String& folder)    { ProgramState::get().userSettingsFolder.set (folder); }
