/*
 * Turns rows of the catalog into records that browsers can show. Rows are gathered in a
 * CatalogItems, by category or by number, and recordOf makes each into a record of the class that
 * the line's facade picks for its category. listItems keeps the order in which they were read,
 * while getRecords follows the numbers it was given. A search reads the keyword table in parts
 * instead, merges the hits by product and makes records marked as not yet loaded. setKeywords
 * works on a finished list and changes its records in place.
 */
#include <korvane3/catalog/Listings.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumesAskedOnce.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>

using juce::String;

static void log (const juce::StringArray& words)    { juce::Logger::writeToLog ("\t" + words.joinIntoString (" ")); }

// Null when the facade has no record for the category; both callers then leave the item out.
static std::unique_ptr<KvProductData> recordOf (KvFacade& facade, const String& productName,
                                                const CategoryInformation& category, const CatalogRow& row)
{
    auto record = facade.newRecordFor (category.category1Id);

    if (record != nullptr)
    {
        record->setProductProperties (record->itemProductType, productName, category.productDisplayName);
        record->itemProductType = facade.getProductType();
        record->fillFromCatalog (category, row);
    }

    return record;
}

std::unique_ptr<KvBatchItems> KorvaneDB::listItems (ProductTypes type, CatalogItems& items)
{
    auto result = std::make_unique<KvBatchItems>();
    const auto productName = ProductNames::getProductNameOnProductType (type);
    const VolumesAskedOnce volumes;

    const auto isListed = ProductLine::of (type).catalog.isListed;

    // Without a facade for the type the list stays empty, but it isn't null.
    if (auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (type))
        for (size_t i = 0; i < items.size(); ++i)
            if (const auto& category = items.categoryOf (i); isListed == nullptr || isListed (category, items[i]))
                if (auto record = recordOf (*facade, productName, category, items[i]))
                    result->add (new KvBatchItemDS())->productData = std::move (record);

    log ({ "Number of Items :", String (result->size()) });
    return result;
}

std::unique_ptr<KvBatchItems> KorvaneDB::getContents (ProductTypes type, const String& volume, const String& version,
                                                      const Selection& selection)
{
    log ({ volume, version, selection.category, ProductNames::getProductNameOnProductType (type), selection.subCategory,
           selection.thirdCategory,
           "is Selected" });
    CatalogItems items;

    Databasefunc::Instance()->together ([&]
    {
        const auto categories = PopulateCategoryInformation (volume, version, selection.category, selection.subCategory,
                                                             selection.thirdCategory);

        // With a folder, the items of the same categories are narrowed to those whose field1 is
        // among its children in Folder_Contents.
        if (selection.folder.isEmpty())
            items.readEachCategory (categories);
        else
            items.readEachCategory (categories, SqlStatement ("field1 IN (SELECT childItemId FROM Folder_Contents WHERE itemId = ?)",
                                                              selection.folder));
    });

    return listItems (type, items);
}

// Walks the items and the sorted rows side by side: while both have the same order an item costs
// one look, and otherwise a binary search finds its row. An item without a row gets empty
// keywords.
void KorvaneDB::setKeywords (KvBatchItems& items, const String& volume, const String& version)
{
    const auto rows = select (
        SqlStatement ("SELECT itemIdentifier, keywords FROM Keywords_Info_Table WHERE ").add (ofVolume (volume, version)));

    // Without rows the records keep the keywords they have. The loop below also relies on this,
    // since it looks at a place even when the search has found none.
    if (rows.isEmpty())
        return;

    std::vector<std::pair<int, size_t>> places;
    places.reserve (rows.size());

    for (size_t i = 0; i < rows.size(); ++i)
        places.push_back ({ rows[i].integer (0), i });

    if (! std::is_sorted (places.begin(), places.end()))    // they mostly are, and then follow one another as the items do
        std::sort (places.begin(), places.end());

    auto place = places.begin();

    for (auto* item : items)
        if (auto* record = item->productData.get())
        {
            // Row indexes end below rows.size(), so this pair sorts behind all rows of the item
            // and before those of the next number.
            const std::pair last (record->itemIdentifier, rows.size());    // of several rows the last one counts

            // The place at hand serves only if it has this number and the next one doesn't. Else
            // the search goes just past the item's rows and one step back: with places (5,0),
            // (7,1), (7,2), (9,3), item 7 looks for (7,4), lands on (9,3) and steps back to row 2.
            // Item 8 gets to the same row, which the next check turns down; item 4 lands on the
            // first place and stays there.
            if (place == places.end() || place->first != last.first || (place + 1 != places.end() && (place + 1)->first == last.first))
                if (place = std::lower_bound (places.begin(), places.end(), last); place != places.begin())
                    --place;

            const bool isThere = place->first == last.first;
            record->keywords = isThere ? rows[place->second].text (1) : String();
            // After a hit it moves on, perhaps to the end, which the test above catches for the
            // next item.
            place += isThere ? 1 : 0;
        }
}

std::unique_ptr<KvBatchItems> KorvaneDB::getContentsOnFolderSet (ProductTypes type, const String& volume, const String& version,
                                                                 const String& category, const String& folder)
{
    log ({ ProductNames::getProductNameOnProductType (type), volume, version, category, folder, "folder is Clicked" });
    CatalogItems items;
    auto categories = PopulateCategoryInformation (volume, version, folder.isEmpty() ? String() : category);
    // Just the categories directly below the parent stay. With a folder that is the folder, within
    // the category; without one it is the category itself, which is why the line above doesn't ask
    // for it then.
    std::erase_if (categories, [&] (const auto& each) { return each.parentId != (folder.isEmpty() ? category : folder); });
    items.readEachCategory (categories);

    return listItems (type, items);
}

std::vector<std::unique_ptr<KvProductData>> KorvaneDB::getRecords (const std::vector<int>& itemIdentifiers)
{
    CatalogItems items;
    items.readItems (itemIdentifiers);
    std::map<int, size_t> places;

    // What was read has an order of its own, so numbers are looked up here. A number that is asked
    // for twice gives two records and an unknown one none: the result can't be matched with the
    // request by index.
    for (size_t i = 0; i < items.size(); ++i)
        places[items[i].integer ("itemIdentifier")] = i;

    std::vector<std::unique_ptr<KvProductData>> records;

    for (const auto number : itemIdentifiers)
        if (const auto place = places.find (number); place != places.end())
        {
            const auto& category = items.categoryOf (place->second);
            // The line comes from each item's own category, so one call can mix items of several
            // lines.
            const auto type = (ProductTypes) category.productIdentifier;

            if (auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (type))
                if (auto record = recordOf (*facade, ProductNames::getProductNameOnProductType (type), category, items[place->second]))
                    records.push_back (std::move (record));
        }

    return records;
}

std::unique_ptr<KvProductData> KorvaneDB::PopulateAudioContent (const String& itemIdentifier)
{
    auto records = getRecords ({ itemIdentifier.getIntValue() });
    return records.empty() ? nullptr : std::move (records.front());
}

std::unique_ptr<KvBatchItemDS> KorvaneDB::getBatchItems (ProductTypes type, const String& volume, const String& version,
                                                         const String& itemId)
{
    log ({ "getBatchItems() writtens values successfully  :", ProductNames::getProductNameOnProductType (type), volume, version, itemId });
    auto item = std::make_unique<KvBatchItemDS>();
    SqlStatement statement ("SELECT itemIdentifier FROM Keywords_Info_Table WHERE contentId = ? AND productIdentifier = ? AND ",
                            itemId, type);
    const auto number = integerOf (statement.add (ofVolume (volume, version)).text (" ORDER BY rowid"));

    if (auto records = getRecords ({ number }); ! records.empty())
        item->productData = std::move (records.front());

    return item;
}

// Whether a hit is a sound is told by its category, or in some lines by its id.
static String markOf (ProductTypes line, const String& itemId, const SqlRow& hit)
{
    // Column 2 of a hit is its item number. In lines with a sound category this costs a query for
    // each hit.
    return ProductLine::of (line).browse.soundCategory == nullptr ? itemId
         : KorvaneDB::textOf ("SELECT category1_Id FROM Category_Info_Table JOIN Products_Data_Table USING (contentIdentifier) "
                   "WHERE itemIdentifier = ?", hit.integer (2));
}

// A search reads the keywords of every item: those of a large catalog in parts, side by side.
static std::vector<RowSet> searchInParts (const std::function<SqlStatement (const SqlStatement& part)>& search)
{
    constexpr int mostParts = 64, rowsInAPart = 50000;    // with fewer a thread's first connection would take longer than the search
    auto& database = *Databasefunc::Instance();

    return database.together ([&]
    {
        const int last = KorvaneDB::integerOf (SqlStatement ("SELECT max (rowid) FROM Keywords_Info_Table"));
        // With 120000 as the last rowid this gives 1 + 119999 / 50000 = 3 parts of 40000: up to
        // 40000, 40001 to 80000, and from 80001 on. What the division leaves over falls to the
        // last part. Above 3200000 the number stays at 64 and the parts grow instead.
        const int number = std::clamp (1 + (last - 1) / rowsInAPart, 1, mostParts), rows = last / number;
        std::vector<SqlStatement> parts;

        // The first and the last have no end: whatever numbers the rows have, none is left out.
        for (int i = 0; i < number; ++i)
            parts.push_back (search (SqlStatement ("rowid BETWEEN ? AND ?",
                                                   i == 0 ? std::numeric_limits<int64_t>::min() : i * rows + 1,
                                                   i == number - 1 ? std::numeric_limits<int64_t>::max() : (i + 1) * rows)));

        return database.SelectTogether (parts);
    });
}

// In the order of each part: by product, then by id.
static std::vector<SqlRow> merged (const std::vector<RowSet>& parts)
{
    // Must agree with the order that the search statement gives each part, as merging needs both
    // sides sorted by it.
    const auto isBefore = [] (const SqlRow& a, const SqlRow& b)
    {
        const int product = a.integer (0), other = b.integer (0);
        return product != other ? product < other : a.value (1) < b.value (1);
    };
    std::vector<SqlRow> rows;

    for (const auto& part : parts)
    {
        const auto known = (std::ptrdiff_t) rows.size();

        for (const auto row : part)
            rows.push_back (row);

        // Adding rows may have moved the vector, hence the index instead of an iterator. Of equal
        // hits those of earlier parts stay first.
        std::inplace_merge (rows.begin(), rows.begin() + known, rows.end(), isBefore);
    }

    return rows;
}

std::unique_ptr<KvBatchItems> KorvaneDB::getContentsOnSearch (const String& text, bool installedOnly, SearchInformation kind,
                                                              ProductTypes type,
                                                              const String& volume, const String& version)
{
    auto& model = *KvDataModel::getInstance();
    const auto category = ProductNames::getProductNameOnProductType (type);
    juce::Logger::writeToLog (category.isNotEmpty() ? "Search Product Name : " + volume + " " + category
                                                    : String ("Searching for all Products..."));

    const auto filters = ProductLine::of (type).browse.libraryBrowser && model.selectedFilters != nullptr
                             ? model.selectedFilters() : std::vector<int>();
    auto result = std::make_unique<KvBatchItems>();
    ProductNamePair names;
    KvFacade* facade = nullptr;
    // These three hold what was looked up for the hit before, so that only a change of product
    // costs a lookup.
    int product = 0;

    const auto parts = searchInParts ([&] (const SqlStatement& part)
    {
        return getSQLForSearch (text, installedOnly, kind, category, volume, version, filters, part);
    });

    for (const auto& row : merged (parts))
    {
        if (row.integer (0) != product)    // the hits are in the order of their products
        {
            product = row.integer (0);
            names = getProductNameForIdentifier (product);
            facade = KvFacadeFactory::getInstance()->getFacadeByType ((ProductTypes) product);
        }

        const auto itemId = row.text (1);

        // Hits of a product without a facade, or without a record for their mark, are dropped, so
        // the list can be shorter than the rows found.
        if (auto record = facade != nullptr ? facade->newRecordFor (markOf ((ProductTypes) product, itemId, row)) : nullptr)
        {
            record->setProductProperties (record->itemProductType, names.category, names.displayName);
            record->itemProductType = (ProductTypes) product;
            record->setItemID (itemId);
            record->itemIdentifier = row.integer (2);
            record->detailsLoaded = false;
            record->previewType = ProductLine::of ((ProductTypes) product).catalog.previewTypeOfHits;
            result->add (new KvBatchItemDS())->productData = std::move (record);
        }
    }

    log ({ "Search keyword\t\t:", text });
    log ({ "Number of Item Found\t:", String (result->size()) });
    return result;
}
