/*
 * Fills search hits with catalog details in batches: a query on the search thread, then short
 * holds of the message lock in which items are written and redrawn. The pass keeps copies of
 * pointer and identifier, and find() checks them against the list on screen before an item is
 * touched. Items reported through completeFirst() go ahead of their turn. completeNow() does the
 * same work at once on the message thread and shares no state with the pass. The message lock
 * guards list and items, a mutex what was reported.
 */
#include <korvane3/catalog/SearchHitDetails.h>
#include <korvane3/catalog/install/InstalledPreviews.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/VolumesAskedOnce.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacade.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/frame/KvBrowserUI.h>

static constexpr size_t hitsInAQuery = 200, hitsInALock = 20;    // the first ones appear at once, and the window stays free

static std::mutex creation;
static SearchThread* instance = nullptr;

SearchThread* SearchThread::getInstance()
{
    const std::scoped_lock lock (creation);

    if (instance == nullptr)
        instance = new SearchThread();

    return instance;
}

// The destructor takes `creation` itself, so holding it here as well would deadlock. Without an
// instance the delete does nothing.
void SearchThread::destroyInstance()    { delete instance; }

SearchThread::~SearchThread()
{
    // No time limit: run() returns by itself. Its requests for the message lock give up once the
    // thread is told to end, so the message thread can wait here without a deadlock.
    stopThread (-1);
    const std::scoped_lock lock (creation);
    instance = nullptr;
}

void SearchThread::completeFirst (const KvBatchItemDS& item)
{
    const std::scoped_lock hold (lock);
    seen.push_back (&item);
}

std::vector<const KvBatchItemDS*> SearchThread::takeSeen()
{
    const std::scoped_lock hold (lock);
    return std::exchange (seen, {});
}

// The places come in the order of `items`, without those that aren't among the hits. The pointers
// are compared and not followed.
std::vector<size_t> SearchThread::findPlaces (const std::vector<const KvBatchItemDS*>& items, const std::vector<Hit>& hits)
{
    std::vector<size_t> places;

    for (const auto* item : items)
        if (const auto hit = std::find_if (hits.begin(), hits.end(), [=] (auto& h) { return h.item == item; }); hit != hits.end())
            places.push_back ((size_t) (hit - hits.begin()));

    return places;
}

void SearchThread::run()
{
    place = 0;
    previews.clear();

    // What is in view doesn't wait until all hits are counted.
    const auto inView = takeSeen();
    const auto first = getHits (&inView);

    if (! first.empty() && ! complete (first))
        return;

    // Taken again, because the list may have changed during the first batch. It is empty too when
    // the thread is told to end, and then the loop is skipped.
    const auto hits = getHits (nullptr);
    std::vector<bool> isDone (hits.size());

    for (const auto i : findPlaces (inView, hits))
        isDone[i] = true;

    for (size_t next = 0; next < hits.size();)
    {
        // A round serves either what has come into view or the next 200 that aren't done. The
        // former leaves `next` where it is, so nothing is passed over: if hit 300 of 450 is seen
        // after the first round, the rounds are 0 to 199, then 300, then 200 to 400 without it,
        // then 401 to 449.
        auto places = findPlaces (takeSeen(), hits);
        std::erase_if (places, [&] (size_t i) { return isDone[i]; });

        if (places.empty())
            for (; next < hits.size() && places.size() < hitsInAQuery; ++next)
                if (! isDone[next])
                    places.push_back (next);

        std::vector<Hit> chosen;

        for (const auto i : places)
        {
            isDone[i] = true;
            chosen.push_back (hits[i]);
        }

        if (! chosen.empty() && ! complete (chosen))
            return;
    }

    if (const juce::MessageManagerLock gained (this); gained.lockWasGained() && ! hits.empty())
        announce (0);
}

std::vector<SearchThread::Hit> SearchThread::getHits (const std::vector<const KvBatchItemDS*>* wanted)
{
    std::vector<Hit> hits;
    const juce::MessageManagerLock gained (this);

    if (! gained.lockWasGained())
        return hits;

    auto& model = *KvDataModel::getInstance();
    auto* facade = model.getCurrentFacade();
    list = facade != nullptr ? facade->itemsToComplete() : model.getPlayItemsList();

    if (list == nullptr)
        return hits;

    const auto add = [&] (KvBatchItemDS* item)
    {
        if (item != nullptr && item->productData != nullptr)
            hits.push_back ({ item, item->productData->itemIdentifier });
    };

    if (wanted != nullptr)
    {
        for (const auto* item : *wanted)
            add ((*list)[list->indexOf (item)]);    // null when it is gone

        return hits;
    }

    hits.reserve ((size_t) list->size());

    for (auto* item : *list)
        add (item);

    return hits;
}

// The user may have removed items, or shown another list.
KvBatchItemDS* SearchThread::find (const Hit& hit)
{
    auto& model = *KvDataModel::getInstance();
    auto* facade = model.getCurrentFacade();

    // Compared before it is followed: once another list is shown, the one from getHits() may be
    // gone.
    if (list != (facade != nullptr ? facade->itemsToComplete() : model.getPlayItemsList()))
        return nullptr;

    // Hits in list order need no search: found at 7, a hit moves `place` to 8, where the next is
    // expected. After a jump or a removal, indexOf() finds the spot.
    if ((*list)[place] != hit.item)
        place = list->indexOf (hit.item);

    // The pointer must match before productData is read through it. The identifier then rules out
    // another item at the same address. `place` moves on either way, so the caller has the index
    // of a found item as place - 1.
    if ((*list)[place++] != hit.item || hit.item->productData == nullptr || hit.item->productData->itemIdentifier != hit.itemIdentifier)
        return nullptr;

    return hit.item;
}

void SearchThread::announce (int index)
{
    if (auto* page = KvGuiManager::GetCurrentBrowserUI())
        page->updateSearchItem (index);
}

// The previews of a volume's category lie together.
void SearchThread::findPreview (KvBatchItemDS& item, PreviewsOfCategories& previews)
{
    auto& record = *item.productData;
    // The first item of a key looks up folder and suffix for the others: 200 hits of one volume,
    // version and category cost one lookup.
    const auto [known, isNew] = previews.try_emplace ({ record.volumeName, record.volumeVersion, record.getCategoryID() });
    auto& [folder, suffix, option] = known->second;

    if (isNew)
    {
        record.getPreviewsInstallPath (folder, option);
        suffix = record.getPreviewSuffix();
    }

    if (! record.isFromContainer())
        record.previewSuffix = suffix;

    Utilities::doesContentsExists (item, folder, option);
}

// What the catalog holds of some hits
struct SearchThread::Details
{
    // Both queries belong to the constructor, so that complete() has them behind it before it
    // takes the message lock.
    explicit Details (const std::vector<int>& itemIdentifiers)
        : keywords (KorvaneDB::select (SqlStatement ("SELECT itemIdentifier, keywords FROM Keywords_Info_Table WHERE itemIdentifier IN ")
                                           .values (itemIdentifiers)))
    {
        items.readItems (itemIdentifiers);

        for (size_t i = 0; i < items.size(); ++i)
            places[items[i].integer ("itemIdentifier")] = i;

        for (const auto row : keywords)
            keywordRows.try_emplace (row.integer (0), row);
    }

    // A second pass must not add the item's sounds once more, or turn them on again.
    void giveTo (KvBatchItemDS& item, PreviewsOfCategories& previews)
    {
        auto& record = *item.productData;
        const auto found = places.find (record.itemIdentifier);

        if (record.detailsLoaded || found == places.end())
            return;

        record.fillFromCatalog (items.categoryOf (found->second), items[found->second]);
        record.keywords = keywordRows[record.itemIdentifier].text (1);
        findPreview (item, previews);
    }

    const VolumesAskedOnce volumes;
    CatalogItems items;
    std::map<int, size_t> places;
    const RowSet keywords;
    std::map<int, SqlRow> keywordRows;
};

void SearchThread::completeNow (const std::vector<KvBatchItemDS*>& hits)
{
    PreviewsOfCategories previews;
    std::vector<KvBatchItemDS*> incomplete;
    std::copy_if (hits.begin(), hits.end(), std::back_inserter (incomplete),
                  [] (auto* item) { return item->productData != nullptr && ! item->productData->detailsLoaded; });

    // 450 incomplete items take three rounds, of 200, 200 and 50. `first` marks where the round
    // began.
    for (size_t next = 0; next < incomplete.size();)
    {
        const auto first = next;
        std::vector<int> numbers;

        for (; next < incomplete.size() && numbers.size() < hitsInAQuery; ++next)
            numbers.push_back (incomplete[next]->productData->itemIdentifier);

        Details details (numbers);

        for (auto i = first; i < next; ++i)
            details.giveTo (*incomplete[i], previews);
    }
}

// False: told to end.
bool SearchThread::complete (std::span<const Hit> hits)
{
    std::vector<int> numbers;

    for (const auto& hit : hits)
        numbers.push_back (hit.itemIdentifier);

    Details details (numbers);

    for (size_t next = 0; next < hits.size();)
    {
        const juce::MessageManagerLock gained (this);

        if (! gained.lockWasGained() || threadShouldExit())
            return false;

        constexpr juce::uint32 longestHoldMs = 30;    // a server may take longer for one
        const auto start = juce::Time::getMillisecondCounter();

        // A hold ends after 20 hits or 30 ms, and what is left waits for the next one. The
        // unsigned difference stays right when the counter wraps. A hit that find() rejects is
        // passed over.
        for (const auto end = std::min (next + hitsInALock, hits.size()); next < end && juce::Time::getMillisecondCounter() - start < longestHoldMs;
             ++next)
            if (auto* item = find (hits[next]))
            {
                details.giveTo (*item, previews);
                announce (place - 1);
            }
    }

    return true;
}
