/*
 * Builds lists of items from the catalog database. The main path reads the categories of the
 * wanted volumes, narrows their items by an SQL condition and turns the rows into batch items,
 * some of which are doubled for sound lines. Filter results take two steps: a statement first
 * finds identifiers, from which a second call then makes the list. The texture functions at the
 * end look up columns by key, as a catalog may lack them.
 */
#include <korvane3/catalog/LibraryListings.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/LineRoles.h>
#include <korvane3/data/state/ProductLine.h>

using juce::String;
using juce::StringPairArray;
using namespace KorvaneDB;

// A preview disc's number stands in its id, between two "D": "SBK_D12D_R1". Install discs have none.
static void numberPreviewDisc (CategoryInformation& category)
{
    // "SBK_D12D_R1" gives the part "D12D", then "12D", whose leading digits are 12. With a single
    // D, as in "D12", the number is 0. A part with neither a D nor "INS" leaves the number as it
    // was.
    const auto part = category.previewDiscId.fromFirstOccurrenceOf ("_", false, false).upToFirstOccurrenceOf ("_", false, false);
    const auto number = part.fromFirstOccurrenceOf ("D", false, false);

    if (part.containsChar ('D'))
        category.previewDiscNumber = number.containsChar ('D') ? number.getIntValue() : 0;
    else if (part.contains ("INS"))
        category.previewDiscNumber = 0;
}

// Other versions of the volumes stay in the catalog, so a name belongs to its own version only.
static std::vector<CategoryInformation> categoriesOf (ProductTypes type, const StringPairArray& versions, const String& id)
{
    auto categories = PopulateCategoryInformation (versions.getAllKeys(), versions.getAllValues(), id);
    // When version 2 of A and version 1 of B are wanted, a row for version 1 of A is dropped here,
    // although both its name and its version occur in the lists.
    std::erase_if (categories, [&] (const auto& category) { return versions[category.volumeName] != category.version; });

    if (versions.size() > 1 || ProductLine::of (type).catalog.filterTree)    // which finds items of all volumes
        for (auto& category : categories)
        {
            // This must come before the numbering, which reads the id: a category without a disc
            // of its own is numbered by that of its volume.
            if (category.previewDiscId.isEmpty())
                category.previewDiscId = category.volumePreviewDiscId;

            if (ProductLine::of (type).catalog.numbersDiscs)
                numberPreviewDisc (category);
        }

    return categories;
}

static StringPairArray oneVolume (const String& name, const String& version)
{
    StringPairArray versions;
    versions.set (name, version);
    return versions;
}

// A list shows the songs of a version below its first one, which is therefore there twice.
static std::set<int> firstSongsOfVersions (CatalogItems& items)
{
    // The insertion succeeds only for a pair that is new, so the first item of each version in a
    // volume is kept, in the order in which the items were read. Versions are compared without
    // regard to case, and an empty version name counts as one, too.
    std::set<std::pair<String, String>> known;
    std::set<int> first;

    for (size_t i = 0; i < items.size(); ++i)
        if (known.emplace (items.categoryOf (i).volumeName, items[i].text ("versionName").toLowerCase()).second)
            first.insert (items[i].integer ("itemIdentifier"));

    return first;
}

static std::unique_ptr<KvBatchItems> listLibrary (ProductTypes type, CatalogItems& items)
{
    auto list = listItems (type, items);

    if (ProductLine::of (type).isSound())
    {
        const auto twice = firstSongsOfVersions (items);

        // Going backwards keeps an insertion from moving the items still to come. Songs 7, 8, 9
        // with 7 and 9 as first ones become 7, 7, 8, 9, 9. Going forwards, the loop would meet
        // each copy, which has the same identifier, and copy it again without end.
        for (int i = list->size(); --i >= 0;)
            if (twice.contains ((*list)[i]->productData->itemIdentifier))
                list->insert (i + 1, (*list)[i]->createCopy().release());
    }

    return list;
}

std::unique_ptr<KvBatchItems> NewKorvaneDB::GetContents (ProductTypes type, const StringPairArray& versions,
                                                         const std::vector<int>& filters,
                                                         const String& category, const String& itemId)
{
    // A condition that is always true, so that each further one can simply be joined with AND.
    SqlStatement condition ("1");

    // One of the filters is enough. Because of EXISTS, an item that has both filters 4 and 9 comes
    // once when both are asked for, where a join would give it twice. Without filters the
    // condition is left out, since an empty list would match nothing.
    if (! filters.empty())
        condition.text (" AND EXISTS (SELECT 1 FROM FilterItemMap f WHERE f.itemIdentifier = Products_Data_Table.itemIdentifier AND "
                        "f.FilterId IN ")
                 .values (filters).text (")");

    if (itemId.isNotEmpty())
        condition.text (" AND field1 = ?", itemId);

    CatalogItems items;
    items.readCategories (categoriesOf (type, versions, category), condition);
    return listLibrary (type, items);
}

std::unique_ptr<KvBatchItems> NewKorvaneDB::GetContents (ProductTypes type, const String& volume, const String& version,
                                                         const std::vector<int>& filters, const String& category, const String& itemId)
{
    // When the line's own listing gives null, the general one below takes over.
    if (const auto listVolume = ProductLine::of (type).catalog.listVolume; listVolume != nullptr)
        if (auto list = listVolume (volume, version, filters))
            return list;

    return GetContents (type, oneVolume (volume, version), filters, category, itemId);
}

// Items that the filter tree found -----------------------------------------------------------------------------------

std::vector<int> NewKorvaneDB::FindItemIdentifiersOnSelFilters (const SqlStatement& statement)
{
    // Order and repeats of the rows are kept, because GetContentsOnSelFilters sorts the items of
    // sound lines by their position here.
    std::vector<int> items;

    for (const auto row : select (statement))
        items.push_back (row.integer ("itemIdentifier"));

    return items;
}

NewKorvaneDB::FilterMatches NewKorvaneDB::CTAFindItemIdentifiers (const SqlStatement& statement)
{
    FilterMatches matches;

    // Rows without a positive filter and item are passed over. An item has one match only: a later
    // row for it replaces the earlier one.
    for (const auto row : select (statement))
        if (const FilterMatch match { row.integer ("filterId"), row.integer ("count") }; match.filterId > 0
             && row.integer ("itemIdentifier") > 0)
            matches[row.integer ("itemIdentifier")] = match;

    return matches;
}

std::unique_ptr<KvBatchItems> NewKorvaneDB::GetContentsOnSelFilters (ProductTypes type, const std::vector<int>& wanted,
                                                                     const String& category,
                                                                     const StringPairArray& versions)
{
    auto volumes = versions;

    // No volumes means all installed ones of the line. The array holds a name once, so of two
    // installed versions of a volume the one listed last is used.
    if (volumes.size() == 0)
        for (const auto& volume : getInstalledVolumes (ProductNames::getProductNameOnProductType (type)))
            volumes.set (volume.volumeName, volume.version);

    CatalogItems items;
    items.readCategories (categoriesOf (type, volumes, category), SqlStatement ("itemIdentifier IN ").values (wanted));
    auto list = listLibrary (type, items);

    if (ProductLine::of (type).isSound())
    {
        // IN says nothing about the order of the rows, so sound items are put back into that of
        // `wanted`. An identifier that occurs twice keeps its first place: in 5, 9, 5 the 5 has
        // place 0 and the 9 has place 1. The copies made by listLibrary share the place of their
        // song and therefore stay beside it.
        std::unordered_map<int, size_t> places;

        for (size_t i = 0; i < wanted.size(); ++i)
            places.try_emplace (wanted[i], i);

        std::stable_sort (list->begin(), list->end(), [&] (const KvBatchItemDS* a, const KvBatchItemDS* b)
        {
            return places[a->productData->itemIdentifier] < places[b->productData->itemIdentifier];
        });
    }

    return list;
}

// Photo cut-outs -----------------------------------------------------------------------------------------------------

std::unique_ptr<KvBatchItems> NewKorvaneDB::GetCTAContents (ProductTypes type, const String& volume, const String& version,
                                                            const FilterMatches& matches,
                                                            const String& category, bool areFolders, bool isUnfilteredTop)
{
    std::vector<int> wanted;
    std::map<int, int> itemsOfFilter;

    // Counts the matches of each filter along the way: items 11 and 12 with filter 3 and item 20
    // with filter 5 give 2 for filter 3 and 1 for filter 5.
    for (const auto& [item, match] : matches)
    {
        wanted.push_back (item);
        ++itemsOfFilter[match.filterId];
    }

    auto condition = SqlStatement ("itemIdentifier IN ").values (wanted);

    // The item stands for its top folder. Documents that call this otherwise have it in the same place.
    if (const auto topFolder = isUnfilteredTop ? columnOfKey (type, "topFolder") : std::string(); isUnfilteredTop)
        condition.text (" AND ").name (topFolder.empty() ? "field19" : topFolder).text (" = '1'");

    CatalogItems items;
    items.readCategories (PopulateCategoryInformation (volume, version, category), condition);
    auto list = listItems (type, items);

    for (auto* item : *list)
    {
        auto& record = *item->productData;
        // at() throws for an unknown item, so this relies on the condition above, which lets
        // through only items that are keys of `matches`.
        const auto& match = matches.at (record.itemIdentifier);
        record.isFolder = areFolders;
        record.filterId = match.filterId;
        // At the unfiltered top an item stands for a folder and shows how many matches share its
        // filter, including those that the condition on the top folder has left out. Elsewhere the
        // count comes from the statement that found the item.
        record.itemCount = isUnfilteredTop ? itemsOfFilter[match.filterId] : match.count;
    }

    return list;
}

std::unique_ptr<KvBatchItems> NewKorvaneDB::GetCTASearchContents (ProductTypes type, const String& volume, const String& version,
                                                                  const FilterMatches& matches, bool areFolders)
{
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (type);

    // Callers get null here, not an empty list, when nothing was found.
    if (matches.empty() || facade == nullptr)
        return nullptr;

    const auto productName = ProductNames::getProductNameOnProductType (type);
    auto list = std::make_unique<KvBatchItems>();

    for (const auto& [item, match] : matches)
    {
        auto record = facade->newRecord();
        record->setProductProperties (type, productName, productName);
        record->setVolumeProperties (volume, volume, version);
        record->itemIdentifier = item;
        record->isFolder = areFolders;
        record->filterId = match.filterId;
        record->itemCount = match.count;
        // Only what the matches and the arguments tell is filled in, without reading the items
        // from the catalog. This marks the record as lacking the rest.
        record->detailsLoaded = false;
        list->add (new KvBatchItemDS())->productData = std::move (record);
    }

    return list;
}

// Textures -----------------------------------------------------------------------------------------------------------

bool NewKorvaneDB::IsUniqueTexture (const KvProductData& texture)
{
    const auto column = columnOfKey (LineRoles::textures, "uniqueTexID");
    // A column's name can't be bound as a parameter and has to become part of the text, while the
    // identifier is bound. A catalog without the column counts the texture as not unique.
    return ! column.empty()
        && integerOf (SqlStatement ("SELECT ").name (column).text (" FROM Products_Data_Table WHERE itemIdentifier = ?",
                                                                   texture.itemIdentifier)) > 0;
}

std::unique_ptr<KvProductData> NewKorvaneDB::GetProductDataOnFileUniqueId (const String& fileId)
{
    const auto column = columnOfKey (LineRoles::textures, "FileUID");

    // An empty id would fit any row whose column is empty, so it ends here, as does a catalog
    // without the column.
    if (fileId.isEmpty() || column.empty())
        return nullptr;

    auto statement = SqlStatement ("SELECT itemIdentifier FROM Products_Data_Table WHERE ").name (column).text (" = ? AND ", fileId);
    // Several textures can meet this condition. The sorting added below puts the highest
    // volumeIdentifier first and, within a volume, the lowest rowid.
    statement.add (inContentsOf (SqlStatement ("volumeIdentifier IN (SELECT volumeIdentifier FROM All_Products_Table "
                                               "WHERE productInfo IN (1, 3) AND productIdentifier = ?)", LineRoles::textures)));

    // Any volume can use the id. As with their files, the one counts that the user has had for longer.
    return PopulateAudioContent (textOf (statement.text (" ORDER BY (SELECT volumeIdentifier FROM Category_Info_Table c WHERE "
                                                         "c.contentIdentifier = Products_Data_Table.contentIdentifier) DESC, rowid")));
}
