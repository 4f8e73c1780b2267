// One item of the catalog under the keys that its line gives the columns, with what other tables hold of it. The first item that
// asks for something else than its row has it looked up for all items of the list at once.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>
#include <korvane3/data/queries/ItemColumns.h>
#include <kit/database/RowSet.h>
#include <kit/database/SqlStatement.h>

class CatalogRow;

// The items of one list.
class CatalogItems
{
public:
    CatalogItems() = default;
    JUCE_DECLARE_NON_COPYABLE (CatalogItems)

    // All add items in the order of the catalog. Besides its line's keys each has "itemIdentifier".
    // Conditions are on Products_Data_Table.
    void readEachCategory (const std::vector<CategoryInformation>&, const SqlStatement& alsoTrue = "1");    // one after the other
    void readCategories (const std::vector<CategoryInformation>&, const SqlStatement& alsoTrue);
    void readItems (const SqlStatement& condition);                                       // of any line

    void readItems (const std::vector<int>& itemIdentifiers)
    {
        readItems (SqlStatement ("itemIdentifier IN ").values (itemIdentifiers));
    }

    size_t size() const                                         { return items.size(); }
    CatalogRow operator[] (size_t i);
    const CategoryInformation& categoryOf (size_t i) const      { return *items[i].category; }

private:
    friend class CatalogRow;

    // Rows of another table by the value that they share with the items under a key. The statement ends in "IN ", its first
    // column is the shared value, and "place" their order.
    struct Others
    {
        RowSet rows;
        std::unordered_map<std::string_view, std::vector<size_t>> places;
    };
    const Others& lookUp (const std::string& key, const SqlStatement&);

    SqlStatement statementFor (SqlStatement selectItemNumber, const CategoryInformation& whoseKeys, const SqlStatement& condition);
    void readAll (const std::vector<CategoryInformation>&, const SqlStatement& endingInContents);

    struct Item
    {
        SqlRow row;
        const CategoryInformation* category;
    };

    struct Repeated
    {
        const char* key;
        std::string_view value;
        juce::String text;
    };

    std::vector<Item> items;
    std::optional<ItemColumns> columns;    // of the category read last
    std::deque<RowSet> rowSets;
    std::vector<Repeated> repeated;        // the last text of each key that was asked for so
    std::deque<CategoryInformation> categories;
    std::map<std::pair<std::string, std::string>, Others> lookedUp;
};

class CatalogRow : public SqlRow
{
public:
    explicit CatalogRow (const SqlRow& row, CatalogItems* all = nullptr) : SqlRow (row), list (all) {}    // alone it looks nothing up

    juce::String repeatedText (const char* key) const;    // as text, for keys under which neighbours mostly say the same: they share it
    std::vector<TrackInfo> tracks() const;          // of a song: from its own key, else from the table of tracks
    juce::StringArray additionalFiles() const;
    juce::String parentFolder() const;              // id

private:
    std::vector<SqlRow> others (const char* key, const SqlStatement&) const;

    CatalogItems* list = nullptr;
};
