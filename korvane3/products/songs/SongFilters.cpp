/*
 * Turns the songs that the filters or a search word find into the browser's rows. Both ways look
 * up previews first, then GetFolderList groups the versions and restores the selection. A listing
 * made ahead by getListing's function waits in found until PrdctFilterSelectionChanged folds it.
 * When folders are switched on or off, the selected songs are remembered by identifier until the
 * next list is built.
 */
#include <korvane3/products/songs/SongFilters.h>
#include <korvane3/browser/library/FilterCategories.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/products/songs/SongRecord.h>
#include <kit/ProductNumbers.h>

using juce::String;

static String groupOf (const KvProductData& data)
{
    const auto* song = dynamic_cast<const KvLayerhumProductData*> (&data);
    return song != nullptr ? song->versionName : String();
}

std::unique_ptr<FilterTree> KvLayerhumBrowserController::newFilterTree()
{
    return std::make_unique<RUITreeView> (filters);
}

String KvLayerhumBrowserController::getFoldingGroup (const KvProductData& song) const     { return groupOf (song); }

//---- Listing

std::unique_ptr<KvBatchItems> KvLayerhumBrowserController::FolderizeList (std::unique_ptr<KvBatchItems> listed, bool inFolders)
{
    std::vector<std::vector<std::unique_ptr<KvBatchItemDS>>> groups;
    std::map<String, size_t> places;
    std::set<int> known;

    // The loop holds the list's own pointer, so a row that is taken leaves null behind and has one
    // owner.
    for (auto*& song : *listed)
        if (known.insert (song->productData->itemIdentifier).second)
        {
            const auto name = inFolders ? groupOf (*song->productData) : String();
            // Groups stand in the order of their first song, and a song without a name gets one to
            // itself: A, B, A, unnamed go to 0, 1, 0, 2.
            const auto place = name.isEmpty() ? groups.size() : places.try_emplace (name, groups.size()).first->second;
            groups.resize (std::max (groups.size(), place + 1));
            groups[place].emplace_back (std::exchange (song, nullptr));
        }

    auto rows = std::make_unique<KvBatchItems>();

    for (auto& versions : groups)
    {
        // The copy has to be made before the versions are moved out below. A single version gets
        // no folder.
        if (versions.size() > 1)
            rows->add (versions.front()->createCopy())->productData->isFolder = true;

        for (auto& version : versions)
            rows->add (std::move (version));
    }

    return rows;
}

// Each song's preview is looked for on the drive.
static std::unique_ptr<KvBatchItems> withPreviews (std::unique_ptr<KvBatchItems> songs)
{
    KvFacadeFactory::getInstance()->getFacadeByType (kTunecrate)->UpdatePreviewInstallPathOnVolume ({}, {}, *songs);
    return songs;
}

std::unique_ptr<KvBatchItems> KvLayerhumBrowserController::search (const String& text)
{
    return GetFolderList (withPreviews (filters->CTASearchWord (text)));
}

std::unique_ptr<KvBatchItems> KvLayerhumBrowserController::GetFolderList (std::unique_ptr<KvBatchItems> songs)
{
    auto rows = FolderizeList (std::move (songs), showsFolders);
    selectAgain (*rows);
    return rows;
}

std::function<ListsInBackground::Items()> KvLayerhumBrowserController::getListing()
{
    // The category is asked now, not when the function runs, and the function doesn't hold the
    // controller.
    return [find = filters->getListing (KvDataModel::getInstance()->getActiveCategory())] { return withPreviews (find()); };
}

std::unique_ptr<KvBatchItems> KvLayerhumBrowserController::PrdctFilterSelectionChanged (ProductTypes, const std::vector<int>&)
{
    return GetFolderList (found != nullptr ? std::move (found) : getListing()());
}

//---- In folders or not: the selection stays

bool KvLayerhumBrowserController::BrowserControlMatteButtonClick (KvBatchItems& rows, bool isOn)
{
    if (std::exchange (showsFolders, isOn) == isOn)
        return false;

    // Places count in the old rows and won't fit the next list. A selected folder stands for its
    // first version, whose identifier it shares.
    for (const int place : KvDataModel::getInstance()->getIndexNumbers())
        if (const auto* row = rows[place])
            selectedBefore.insert (row->productData->itemIdentifier);

    return true;
}

void KvLayerhumBrowserController::selectAgain (KvBatchItems& rows)
{
    const auto wanted = std::exchange (selectedBefore, {});
    std::vector<int> places;
    KvProductData* head = nullptr;

    for (int place = 0; place < rows.size(); ++place)
    {
        auto& song = *rows[place]->productData;

        if (song.isFolder)
        {
            head = &song;
        }
        else if (wanted.contains (song.itemIdentifier))
        {
            places.push_back (place);

            // The last folder stays in head while single songs follow it, so the groups are
            // compared before it is opened.
            if (head != nullptr && groupOf (*head) == groupOf (song))
                head->isOpenedSet = true;
        }
    }

    if (! places.empty())
        KvDataModel::getInstance()->replaceIndexNumbers (places);
}
