/*
 * Reads catalog items into a list and answers what other tables hold about them. read() gathers
 * the rows, operator[] hands one out with the address of its list, and the row's look-ups go
 * through others() to lookUp(). That asks for the values of the whole list in one query and keeps
 * the answer, so a loop over the items doesn't query again for each. Finish reading before the
 * first look-up: a kept answer doesn't grow with items that are added later.
 */
#include <korvane3/data/CatalogRow.h>
#include <korvane3/data/CatalogSql.h>
#include <korvane3/data/ItemQueries.h>

CatalogRow CatalogItems::operator[] (size_t i)    { return CatalogRow (items[i], this); }

void CatalogItems::read (const juce::StringArray& keys, const SqlStatement& condition)
{
    SqlStatement statement ("SELECT itemIdentifier, contentIdentifier");

    // The order of the keys decides which column they name, counted from 1: the keys id and name
    // give field1 AS id and field2 AS name.
    for (int i = 0; i < keys.size(); ++i)
        statement.text (", ").name ("field" + std::to_string (i + 1)).text (" AS ").name (keys[i].toStdString());

    const auto& rows = rowSets.emplace_back (KorvaneDB::select (statement.text (" FROM Products_Data_Table WHERE ").add (condition).text (" ORDER BY rowid")));

    // Items are appended, so a second read adds to the first.
    for (const auto row : rows)
        items.push_back (row);
}

const CatalogItems::Others& CatalogItems::lookUp (const std::string& key, const SqlStatement& statement)
{
    // The statement's text belongs to the map key because one column serves several tables: id is
    // looked up in Folder_Contents and in Additional_Contents.
    const auto [entry, isNew] = lookedUp.try_emplace ({ key, statement.getText() });
    auto& others = entry->second;

    if (isNew)
    {
        // A value that many items share goes into the query once, an empty one not at all.
        std::set<std::string_view> shared;

        for (const auto& item : items)
            if (const auto value = item.value (key); ! value.empty())
                shared.insert (value);

        others.rows = KorvaneDB::select (SqlStatement (statement).values (shared).text (" ORDER BY place"));

        // Rows are found again by their first column, so a statement must select the looked-up
        // value first. It must also name a column place to sort by.
        for (size_t i = 0; i < others.rows.size(); ++i)
            others.places[others.rows[i].value (0)].push_back (i);
    }

    return others;
}

// Gives copies of the matching rows in the order of place, and none if the row has no list or its
// value no match.
std::vector<SqlRow> CatalogRow::others (const char* key, const SqlStatement& statement) const
{
    std::vector<SqlRow> found;

    if (list != nullptr)
    {
        const auto& others = list->lookUp (key, statement);

        if (const auto places = others.places.find (value (key)); places != others.places.end())
            for (const auto place : places->second)
                found.push_back (others.rows[place]);
    }

    return found;
}

static juce::StringArray secondColumn (const std::vector<SqlRow>& rows)
{
    juce::StringArray texts;

    for (const auto& row : rows)
        texts.add (row.text (1));

    return texts;
}

// If an item has several keywords, the volume of the one with the highest rowid counts.
juce::String CatalogRow::volumeOf (const char* key) const
{
    const auto volumes = others (key, "SELECT k.itemIdentifier, v.volumeName, k.rowid AS place FROM Keywords_Info_Table k "
                                      "JOIN All_Products_Table v ON v.volumeIdentifier = k.volumeIdentifier WHERE k.itemIdentifier IN ");
    return volumes.empty() ? juce::String() : volumes.back().text (1);
}

juce::StringArray CatalogRow::childItems() const
{
    return secondColumn (others ("id", "SELECT itemId, childItemId, rowid AS place FROM Folder_Contents WHERE itemId IN "));
}

juce::StringArray CatalogRow::additionalFiles() const
{
    return secondColumn (others ("id", "SELECT itemId, fileName, rowid AS place FROM Additional_Contents WHERE itemId IN "));
}

// Asks the table of childItems() in the other direction: here the child is the looked-up value, so
// it is selected first.
juce::String CatalogRow::parentFolder() const
{
    return secondColumn (others ("id", "SELECT childItemId, itemId, rowid AS place FROM Folder_Contents WHERE childItemId IN ")).joinIntoString ({}, -1);
}

std::vector<TrackInfo> CatalogRow::tracks() const
{
    std::vector<TrackInfo> tracks;

    // Empty tokens are skipped: "a,,b" gives two tracks, an empty text none, and then the table is
    // asked.
    for (const auto& name : juce::StringArray::fromTokens (text ("tracks"), ",", {}))
        if (name.isNotEmpty())
            tracks.push_back (KorvaneDB::trackNamed (name, name));

    if (tracks.empty())
        for (const auto& row : others ("itemIdentifier", "SELECT itemIdentifier, id AS trackId, trackNames, defaultTrack, state, links, rowid AS place "
                                                         "FROM Tracks_Info_Table WHERE itemIdentifier IN "))
            tracks.push_back (KorvaneDB::trackIn (row));

    return tracks;
}
