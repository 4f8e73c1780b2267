/*
 * Builds the SQL conditions that pick items out of sets and volumes, and reads the matches as
 * batch items. Small helpers each give one piece of a statement; the public functions join them
 * and hand the result to list(), which reads the items, assigns their discs and marks which are
 * folders. Relations between items come from Item_Parent_Relation_Table, where a row names a
 * child, its parent and whether the child is a folder. Functions without a volume argument take
 * the active volume from the data model.
 */
#include <korvane3/catalog/Listings.h>
#include <korvane3/catalog/ContentOnOtherDiscs.h>
#include <korvane3/products/animbench/SetListings.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <kit/ProductNumbers.h>

using juce::String;
using namespace KorvaneDB;

static SqlStatement inActiveVolume()
{
    const auto& model = *KvDataModel::getInstance();
    return ofVolume (model.getActiveVolume(), model.getActiveVolumeVersion());
}

// Items at the top of a volume have its number for a parent, others that of their set. The two never meet: volumes are numbered
// from a billion on.
static SqlStatement isAtTopOf (const SqlStatement& volume)
{
    // Compares with the parent's number alone, so it fits only queries on the relation table.
    return SqlStatement ("parentId IN (SELECT volumeIdentifier FROM All_Products_Table WHERE ").add (volume).text (")");
}

// Related items by either end of the relation, for itemIdentifier IN.
static SqlStatement relatives (const char* end, const SqlStatement& condition)
{
    // The end is the column to return: "childId" gives what lies in a set, "parentId" the sets
    // that hold something.
    return SqlStatement ("SELECT ").name (end).text (" FROM Item_Parent_Relation_Table WHERE ").add (condition);
}

static SqlStatement areAmong (const SqlStatement& items)    { return SqlStatement ("itemIdentifier IN (").add (items).text (")"); }

// A condition on the items of this column. Looked up item by item, since a filter has the items of all volumes.
template <size_t size>
static SqlStatement carriesFilter (const char (&item)[size], const std::vector<int>& filters, const SqlStatement& volume)
{
    // The column goes into the statement as plain text. Taking it as an array of characters keeps
    // out strings put together at run time, which won't compile here.
    auto condition =
        SqlStatement ("EXISTS (SELECT 1 FROM FilterItemMap f WHERE f.itemIdentifier = ").text (item).text (" AND f.FilterId IN ");
    // No filters given means any filter of the volume, not the lack of a condition: an item
    // without one is left out either way.
    return filters.empty() ? condition.text ("(SELECT FilterId FROM VolumeFilters WHERE ").add (volume).text ("))")
                           : condition.values (filters).text (")");
}

// Documents leave empty what doesn't apply, which counts as 0.
static SqlStatement keyIs (const char* key, int value)
{
    // A catalog without the column gives "0 = ?", so asking for 0 matches every item and any other
    // value none. The cast makes an empty text 0 too.
    const auto column = columnOfKey (kAnimbench, key);
    return (column.empty() ? SqlStatement ("0")
                           : SqlStatement ("CAST (ifnull (").name (column).text (", 0) AS INTEGER)")).text (" = ?", value);
}

static std::unique_ptr<KvBatchItems> list (const SqlStatement& condition)
{
    CatalogItems items;
    items.readItems (condition);
    auto result = listItems (kAnimbench, items);
    KvContentDiscMap::GetInstance().SetAppropDiscIdForCntnt (*result);
    std::vector<int> numbers;

    for (const auto* item : *result)
        numbers.push_back (item->productData->itemIdentifier);

    // Whether an item is a folder stands in its relations, not in its own row, so it is looked up
    // for all items in one query. One row that calls it a folder is enough.
    std::set<int> folders;

    for (const auto row : select (relatives ("childId", SqlStatement ("isFolder <> 0 AND childId IN ").values (numbers))))
        folders.insert (row.integer (0));

    for (auto* item : *result)
        item->productData->isFolder = folders.contains (item->productData->itemIdentifier);

    return result;
}

// Filters are shared by volumes, so each list names its own.
static std::unique_ptr<KvBatchItems> list (const SqlStatement& volume, const SqlStatement& condition)
{
    // The condition gets no brackets here. One with a bare OR would let in items of other volumes,
    // since AND binds tighter.
    return list (SqlStatement (condition).text (" AND ").add (inContentsOf (volume)));
}

static std::unique_ptr<KvBatchItems> nullIfEmpty (std::unique_ptr<KvBatchItems> items)
{
    return items->isEmpty() ? nullptr : std::move (items);
}

std::unique_ptr<KvBatchItems> NewKorvaneDB::GetABK2Contents (const String& volumeName, const String& version,
                                                             const std::vector<int>& filters)
{
    const auto volume = ofVolume (volumeName, version);
    // The filter is tested on the child of each relation, so a set at the top must carry a filter
    // itself to be shown.
    return list (volume, areAmong (relatives ("childId",
                                              isAtTopOf (volume).text (" AND ").add (carriesFilter ("childId", filters, volume)))));
}

// Sets ---------------------------------------------------------------------------------------------------------------

// Sets that hold elements themselves: of the whole volume, beside its loose elements, or of those given and what lies in them.
static std::unique_ptr<KvBatchItems> setsOfElements (const std::vector<int>& sets, const SqlStatement& volume, const SqlStatement& isShown)
{
    // The list of sets must not be empty, as front() is read below; the caller sees to that.
    const auto isElement = SqlStatement ("isFolder = 0 AND ").add (isShown).text (" AND ");
    const auto isGiven = SqlStatement ("parentId IN ").values (sets);
    SqlStatement owners, others;

    if (sets.front() == -1)
    {
        // Takes the parents of all elements of the volume. Loose elements add the volume's own
        // number, which is no item's, and are fetched themselves by the second query.
        owners = SqlStatement (isElement)
                     .text ("childId IN (SELECT itemIdentifier FROM Products_Data_Table WHERE ")
                     .add (inContentsOf (volume))
                     .text (")");
        others = SqlStatement (isElement).add (isAtTopOf (volume));
    }
    else
    {
        // If set 5 holds element 7 and set 8, this query gives 5 for its element and the next one
        // gives 8. UNION drops sets found more than once.
        owners = SqlStatement (isElement).add (isGiven);
        others = SqlStatement ("isFolder = 1 AND ").add (isShown).text (" AND ").add (isGiven);
    }

    return list (volume, areAmong (relatives ("parentId", owners).text (" UNION ").add (relatives ("childId", others))));
}

std::unique_ptr<KvBatchItems> NewKorvaneDB::GetPlayItemListOnABK2FoldrClick (const std::vector<int>& sets, SetView view, bool withSets)
{
    if (sets.empty())
        return nullptr;

    const auto& selectedFilters = KvDataModel::getInstance()->selectedFilters;
    const auto volume = inActiveVolume();
    // selectedFilters is a callback that may be unset; then any filter of the volume will do.
    const auto isShown = carriesFilter ("childId", selectedFilters != nullptr ? selectedFilters() : std::vector<int>(), volume);

    if (view == kSetsOfElements)
        return nullIfEmpty (setsOfElements (sets, volume, isShown));

    // Only the last set is opened. withSets is compared as a number: 0 admits only rows with
    // isFolder 0, while 1 admits sets as well.
    const auto content = SqlStatement ("parentId = ? AND ? >= isFolder AND ", sets.back(), withSets).add (isShown);
    const auto open = [&] (bool parts)
    {
        return nullIfEmpty (list (volume, areAmong (relatives ("childId", content)).text (" AND ").add (keyIs ("isIOL", parts))));
    };

    auto items = open (view == kParts);
    // The parts are looked up only if the first query found nothing. The move is needed because a
    // conditional expression would otherwise try to copy the unique_ptr.
    return items == nullptr && view == kElementsOrElseParts ? open (true) : std::move (items);
}

std::unique_ptr<KvBatchItemDS> NewKorvaneDB::GetParentAbk2Data (int element)
{
    // Searches all volumes, as the element's number is enough. The volume number that a loose
    // element has for a parent matches no item, which leaves the list empty.
    auto sets = list (areAmong (relatives ("parentId", SqlStatement ("isFolder = 0 AND childId = ?", element))));
    return std::unique_ptr<KvBatchItemDS> (sets->removeAndReturn (sets->size() - 1));
}

std::unique_ptr<KvBatchItems> NewKorvaneDB::GetContentSpecificDtls (const String& setId, const String& volumeName, const String& version)
{
    const auto volume = ofVolume (volumeName, version);
    // The set is known by its text in field1, which need not be unique across volumes, hence the
    // volume inside the subquery too. No filter applies, and no match gives an empty list, not
    // null.
    const auto set = SqlStatement ("isFolder = 0 AND parentId IN (SELECT itemIdentifier FROM Products_Data_Table WHERE field1 = ? AND ",
                                   setId)
                        .add (inContentsOf (volume)).text (")");
    return list (volume, areAmong (relatives ("childId", set)).text (" AND ").add (keyIs ("isIOL", 1)));
}

// Pages --------------------------------------------------------------------------------------------------------------

enum PreviewType : int
{
    // Values of the catalog key previewtype, compared as numbers by keyIs(), so they must stay as
    // they are stored.
    vectors        = 4,
    staticTextures = 8
};

std::unique_ptr<KvBatchItems> NewKorvaneDB::GetContentsForVctrTab (const std::vector<int>& filters)
{
    const auto volume = inActiveVolume();
    // The table has to be named: FilterItemMap has an itemIdentifier too, and inside the subquery
    // the bare name would mean that one and match every item.
    const auto isFiltered = carriesFilter ("Products_Data_Table.itemIdentifier", filters, volume);
    return list (volume, keyIs ("previewtype", vectors).text (" AND ").add (isFiltered));
}

std::unique_ptr<KvBatchItems> NewKorvaneDB::GetContentsForExtrTab()
{
    return list (inActiveVolume(), keyIs ("previewtype", staticTextures));
}

juce::StringArray NewKorvaneDB::GetVctrNameOnItemIdentifier (int itemIdentifier)
{
    // Grouping drops repeated names, and the smallest rowid keeps the order of first entry: rows
    // b, a, b give b, a.
    return textsOf ("SELECT vectorId FROM Item_Vector_Map WHERE itemIdentifier = ? GROUP BY vectorId ORDER BY min (rowid)", itemIdentifier);
}
