/*
 * Connects the library browser to the data model, and lists the items of the volume in view as its
 * filters and tab let them through. A change of filter reaches FilterSelectionChanged(), which
 * lists at once or, for a line that can do so, first loads in the background under the waiting
 * ring. Both ways end in listAgain(), which repeats the search or raises the event for a chosen
 * category. listItems() loads the filters before it asks the line for items, so the ids it passes
 * belong to the volume in view.
 */
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/browser/SearchField.h>
#include <korvane3/catalog/ItemsOfSeveralLines.h>
#include <korvane3/data/queries/CatalogRow.h>
#include <korvane3/data/records/ParentEntry.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>

static KvDataModel& model()       { return *KvDataModel::getInstance(); }
static KvStateManager& state()    { return *KvStateManager::getInstance(); }

K4BrowserController* K4BrowserController::GetInstance()
{
    auto& browser = KvGuiManager::getInstance()->libraryBrowser;

    // Made on first use and owned by the GUI manager; if that lets go of it, the next call makes
    // another.
    if (browser == nullptr)
        browser.reset (new K4BrowserController());

    return static_cast<K4BrowserController*> (browser.get());
}

K4BrowserController::K4BrowserController()
{
    model().browserController = [this] (KvDataModel::BrowserView view) { return view != KvDataModel::BrowserView::settings
                                                                             ? this : nullptr; };
    model().selectedFilters = [this] { return GetSelectedFilterIndex(); };
    model().libraryItemsChanged = [this] (KvBatchItems*) { showPage (1); };
}

K4BrowserController::~K4BrowserController()
{
    // These callbacks hold a bare pointer to this object and mustn't outlive it.
    model().browserController = nullptr;
    model().selectedFilters = nullptr;
    model().libraryItemsChanged = nullptr;
}

KvBatchItems* K4BrowserController::getItems() const    { return model().getPlayItemsList(); }

GeneralPreferences::ThumbnailView& K4BrowserController::getThumbnailView() const
{
    return KvUserPreferences::getInstance()->thumbnailView (model().getCurrentViewedProduct());
}

//---- Items

K4BaseProductBrowserController* K4BrowserController::showLine (ProductTypes type)
{
    auto* line = GetProductSpecBrowserController (type);
    const Volume volume (type, model().getActiveVolume(), model().getActiveVolumeVersion());

    // The exchange stores the new volume and returns the one before, so the choice is kept only if
    // type, volume and version are all the same.
    if (line != nullptr)
        loadFilters (*line, std::exchange (volumeInView, volume) == volume);

    return line;
}

std::unique_ptr<KvBatchItems> K4BrowserController::listItems (ProductTypes type)
{
    auto* line = showLine (type);
    // A listing still under way in the background is dropped, as this one takes its place.
    loader.forget();
    waitRing.hide();

    if (line == nullptr)
        return {};

    KvBatchItems noneYet;
    // The line is given the state of the matte button with an empty batch before it lists, and
    // below once more with the items themselves.
    line->BrowserControlMatteButtonClick (noneYet, GetShowMatteBtnStatus());
    auto items = line->PrdctFilterSelectionChanged (type, GetSelectedFilterIndex());

    if (items != nullptr)
    {
        // The tab is applied first, so speed and matte are set only on items that stay.
        keepItemsOfTab (*items);
        line->ChangeProdSpecificDefaultSpeedOption (*items, getSpeed());
        line->BrowserControlMatteButtonClick (*items, GetShowMatteBtnStatus());
    }

    return items;
}

// The other details of hits come later.
static void findKindsOfHits (KvBatchItems& items)
{
    std::map<int, KvProductData*> hits;
    std::vector<int> numbers;

    for (auto* item : items)
        if (auto* data = item->productData.get(); data != nullptr && ! data->detailsLoaded
             && hits.emplace (data->itemIdentifier, data).second)
            numbers.push_back (data->itemIdentifier);

    if (numbers.empty())
        return;

    CatalogItems rows;
    rows.readItems (numbers);

    // Rows are matched by identifier, so their order doesn't matter, and a hit without a row keeps
    // the kind it had.
    for (size_t i = 0; i < rows.size(); ++i)
        hits.at (rows[i].integer ("itemIdentifier"))->previewType = rows[i].integer ("previewtype");
}

void K4BrowserController::keepItemsOfTab (KvBatchItems& items) const
{
    const auto* tab = getTab();

    // Without a tab, a line or any kinds set for the tab, all items stay.
    if (tab == nullptr || tab->contentKinds == 0 || getLine() == nullptr)
        return;

    // The test below reads previewType, which hits without details may not have yet.
    findKindsOfHits (items);

    KvBatchItems kept;

    // Kinds are bits: with contentKinds 6, a previewType of 4 gives 4 and stays, while 1 gives 0
    // and goes. Parent entries stay whatever their kind. A kept item leaves a null in its old
    // place, so it is never in both lists.
    for (auto*& item : items)
        if (const auto* data = item->productData.get(); data != nullptr
             && ((data->previewType & tab->contentKinds) != 0 || ParentEntry::is (*data)))
            kept.add (std::exchange (item, nullptr));

    items.swapWith (kept);
    getLine()->itemsListed (items);
}

void K4BrowserController::searchAgain()
{
    auto found = KvFacadeUtils::getItemsHavingKeywords (state().previousSearch);

    if (found != nullptr)
        keepItemsOfTab (*found);

    if (auto* shown = getItemsInView())
        shown->clearBrowser();

    // Worked out before found is moved from, and after the tab was applied, so hits that the tab
    // holds back count as nothing found.
    const bool isFound = found != nullptr && ! found->isEmpty();
    model().clearIndex();
    model().setPlayItemsList (found != nullptr ? std::move (found) : std::make_unique<KvBatchItems>());
    KvEventHandler::getInstance()->handleEvent (Event::showItemsAnew);

    if (! isFound)
        KvSearchComponent::tellThatNothingWasFound();
}

// As if the volume were chosen again.
void K4BrowserController::listAgain (const std::function<void()>& whenListed)
{
    if (state().isSearchOn())
        searchAgain();
    else
        KvEventHandler::getInstance()->handleEvent (Event::categoryChosen);

    if (whenListed != nullptr)
        whenListed();
}

void K4BrowserController::FilterSelectionChanged (std::function<void()> whenListed)
{
    // While a search is on its hits are shown, not the line's listing, so there is nothing to load
    // in the background.
    auto* line = state().isSearchOn() ? nullptr : dynamic_cast<ListsInBackground*> (getLine());

    if (line == nullptr)
        return listAgain (whenListed);

    waitRing.ShowDialog (*this, getPlaceOfItems());
    loader.load (line->getListing(), [this, line, volume = volumeInView, whenListed] (auto items)
    {
        waitRing.hide();

        // The user may have gone to another volume or begun a search meanwhile; the result is then
        // dropped and whenListed isn't called.
        if (volume != Volume (model().getCurrentViewedProduct(), model().getActiveVolume(), model().getActiveVolumeVersion())
             || state().isSearchOn())
            return;

        // The line holds the loaded items just while listAgain() runs; taking them back afterwards
        // keeps a later listing from using old ones.
        line->takeListing (std::move (items));
        listAgain (whenListed);
        line->takeListing (nullptr);
    });
}
