/*
 * Puts a mixed list of items in order and answers the browser's text search. Sorting gives each
 * item a key of line, volume number and disc, then refills the caller's list. The search takes its
 * scope from a given tab or else from the data model, and may switch the viewed product on the
 * way.
 */
#include <korvane3/catalog/ItemsOfSeveralLines.h>
#include <korvane3/catalog/Listings.h>
#include <korvane3/data/queries/KeywordQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/preferences/KvUserPreferences.h>

namespace
{
    // Numbers of volumes, asked for once a line.
    class VolumeNumbers
    {
    public:
        // The first item of a line loads the numbers of all its volumes, and later ones are
        // answered from the map. An unlisted name or version gets the greatest int, which sorts it
        // behind the known ones.
        int of (const KvProductData& data)
        {
            const auto [line, isNew] = lines.try_emplace (data.itemProductType);

            if (isNew)
                for (const auto& volume : KvDataModel::getInstance()->getVolumeList (data.itemProductType))
                    line->second[{ volume.volumeName, volume.version }] = volume.volumeNumber;

            const auto found = line->second.find ({ data.volumeName, data.volumeVersion });
            return found != line->second.end() ? found->second : std::numeric_limits<int>::max();
        }

    private:
        std::map<ProductTypes, std::map<std::pair<juce::String, juce::String>, int>> lines;
    };
}

void KvFacadeUtils::sortBatchItems (KvBatchItems& items)
{
    struct Place
    {
        int line, volume, disc;
        KvBatchItemDS* item;
    };

    constexpr int last = std::numeric_limits<int>::max();
    VolumeNumbers volumes;
    std::vector<Place> places;

    for (auto* item : items)
        if (const auto* data = item->productData.get())
            places.push_back ({ data->itemProductType, volumes.of (*data), data->discNumber, item });
        else
            places.push_back ({ last, last, last, item });

    // Items with equal keys keep their order: discs 2, 1 (a), 1 (b) of one volume become 1 (a), 1
    // (b), 2.
    std::stable_sort (places.begin(), places.end(), [] (const Place& a, const Place& b)
                      { return std::tie (a.line, a.volume, a.disc) < std::tie (b.line, b.volume, b.disc); });

    // The items must not be deleted here, because `places` points to them and they are added again
    // below.
    items.clearQuick (false);

    for (const auto& place : places)
        items.add (place.item);
}

std::unique_ptr<KvBatchItems> KvFacadeUtils::getItemsHavingKeywords (const juce::String& text, const ProductTabInfo* tab)
{
    if (text.trim().isEmpty())
        return {};

    auto& model = *KvDataModel::getInstance();
    const auto type = tab != nullptr ? (ProductTypes) tab->productType : model.getCurrentViewedProduct();
    const auto& browse = ProductLine::of (type).browse;
    // Like the type, this is read before the viewed product may be switched below, as the switch
    // could change the answer.
    const bool coversLine = model.showsVolumesAsFolders();

    if (! browse.showsSearchResults)
        model.setCurrentViewedProduct (kMyLists);

    if (browse.search != nullptr)
        return browse.search (text);

    // Where volumes are shown as folders, an empty choice is used, so that no single volume
    // narrows the search. The names of a tab take precedence over either.
    const auto chosen = coversLine ? BrowserChoice() : model.getChoice();
    return KorvaneDB::getContentsOnSearch (text, ! KvUserPreferences::getInstance()->general().showAllProducts, kCatalogKeywords, type,
                                           tab != nullptr ? tab->productName : chosen.volume,
                                           tab != nullptr ? tab->versionName : chosen.version);
}
