/*
 * Reads catalog items together with their categories, and answers questions about single rows from
 * data that the list shares. readCategories() and readItems() end in readAll(), which sends one
 * query for each set of column keys; readEachCategory() sends one statement for each category and
 * follows the order asked for. Items hold the address of their entry in categories, so entries
 * must not move while it grows. Do all reading before the first look-up, since lookUp() keeps its
 * answer for the items present at that time.
 */
#include <korvane3/data/queries/CatalogRow.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/ItemQueries.h>
#include <korvane3/data/queries/ProductQueries.h>

CatalogRow CatalogItems::operator[] (size_t i)    { return CatalogRow (items[i].row, this); }

// columns stays from call to call and is replaced only when it can't serve the category, so it
// pays to ask for like categories in succession. The position of a key gives its column: the third
// one names field3.
SqlStatement CatalogItems::statementFor (SqlStatement statement, const CategoryInformation& category, const SqlStatement& condition)
{
    if (! columns || ! columns->serve (category.productIdentifier, category.category1Id))
        columns.emplace (category.productIdentifier, category.category1Id);

    const auto& keys = columns->getKeys();

    for (int i = 0; i < keys.size(); ++i)
        statement.text (", ").name ("field" + std::to_string (i + 1)).text (" AS ").name (keys[i].toStdString());

    return statement.text (" FROM Products_Data_Table WHERE ").add (condition).text (" ORDER BY rowid");
}

void CatalogItems::readEachCategory (const std::vector<CategoryInformation>& wanted, const SqlStatement& alsoTrue)
{
    std::vector<SqlStatement> statements;

    for (const auto& category : wanted)
    {
        // The parentheses keep an OR in alsoTrue from reaching past the condition on the content.
        const auto condition = SqlStatement ("contentIdentifier = ? AND (", category.contentIdentifier).add (alsoTrue).text (")");
        statements.push_back (statementFor ("SELECT itemIdentifier", category, condition));
    }

    // The results are matched to their categories by position alone, so statements, results and
    // wanted must have the same order and length.
    auto category = wanted.begin();

    for (auto& rows : Databasefunc::Instance()->SelectTogether (statements))
    {
        const auto& own = categories.emplace_back (*category++);

        for (const auto row : rowSets.emplace_back (std::move (rows)))
            items.push_back ({ row, &own });
    }
}

// One query for all categories that share their keys.
void CatalogItems::readAll (const std::vector<CategoryInformation>& wanted, const SqlStatement& endingInContents)
{
    // If contents 11 and 12 share their keys and 15 has others, two queries run, one for 11 and
    // 12, one for 15. Items therefore come in the order of the key texts and then by rowid, not in
    // the order of wanted.
    std::map<juce::String, std::vector<int>> contentsByKeys;
    std::map<int, const CategoryInformation*> byContent;
    std::map<std::pair<int, juce::String>, juce::String> keysByCategory;    // volumes of a line call their categories alike

    for (const auto& category : wanted)
    {
        byContent[category.contentIdentifier] = &categories.emplace_back (category);
        auto& keys = keysByCategory[{ category.productIdentifier, category.category1Id }];

        // Categories with the same product and first category ask for their keys once. An empty
        // text counts as not asked yet.
        if (keys.isEmpty())
            keys = KorvaneDB::keysOf (category).joinIntoString ("\n");

        contentsByKeys[keys].push_back (category.contentIdentifier);
    }

    for (const auto& [keys, those] : contentsByKeys)
    {
        // The first category can stand for its group, as all in it have the same keys.
        // contentIdentifier is selected so that each row finds its own category below.
        const auto statement = statementFor ("SELECT itemIdentifier, contentIdentifier", *byContent[those.front()],
                                             SqlStatement (endingInContents).values (those));

        for (const auto row : rowSets.emplace_back (KorvaneDB::select (statement)))
            items.push_back ({ row, byContent[row.integer ("contentIdentifier")] });
    }
}

void CatalogItems::readCategories (const std::vector<CategoryInformation>& wanted, const SqlStatement& alsoTrue)
{
    // The statement ends in an open IN, which readAll() completes with the contents of each group.
    readAll (wanted, SqlStatement ("(").add (alsoTrue).text (") AND contentIdentifier IN "));
}

// The column names depend on the category, so this takes two steps: first the contents with a
// matching item, then the items. The condition is applied again in the second step because those
// contents can hold other items too.
void CatalogItems::readItems (const SqlStatement& condition)
{
    std::vector<int> contents;

    for (const auto row :
         KorvaneDB::select (SqlStatement ("SELECT DISTINCT contentIdentifier FROM Products_Data_Table WHERE ").add (condition)))
        contents.push_back (row.integer (0));

    std::vector<CategoryInformation> found;

    for (auto& [content, category] : KorvaneDB::PopulateCategoryInformation (contents))
        found.push_back (std::move (category));

    readAll (found, SqlStatement ("(").add (condition).text (") AND +contentIdentifier IN "));    // the plus: begin with the condition
}

const CatalogItems::Others& CatalogItems::lookUp (const std::string& key, const SqlStatement& statement)
{
    const auto [entry, isNew] = lookedUp.try_emplace ({ key, statement.getText() });
    auto& others = entry->second;

    if (isNew)
    {
        // Collects each value once and leaves out empty ones, so that the query grows with the
        // different values and not with the items.
        std::set<std::string_view> shared;

        for (const auto& item : items)
            if (const auto value = item.row.value (key); ! value.empty())
                shared.insert (value);

        others.rows = KorvaneDB::select (SqlStatement (statement).values (shared).text (" ORDER BY place"));

        // Keeps positions by the value in the first column. Several rows can share a value, and
        // they stay in the order of place.
        for (size_t i = 0; i < others.rows.size(); ++i)
            others.places[others.rows[i].value (0)].push_back (i);
    }

    return others;
}

// Converts a value only if it differs from the last one under the same key: A, A, B takes two
// conversions, but A, B, A three. This helps where neighbouring rows repeat a value. Without a
// list there is nowhere to keep the text, so each call converts.
juce::String CatalogRow::repeatedText (const char* key) const
{
    if (list == nullptr)
        return text (key);

    const auto value = this->value (key);
    auto& all = list->repeated;
    auto last = std::find_if (all.begin(), all.end(), [=] (const auto& r) { return r.key == key; });

    // The new entry has an empty value and an empty text, which already fit each other, so an
    // empty value is never converted here.
    if (last == all.end())
        last = all.insert (all.end(), { key, {}, {} });

    if (last->value != value)
        *last = { key, value, sqlfield (value).text() };

    return last->text;
}

// Copies the rows that belong to this row's value out of the shared answer. A row without a list
// gets none.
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

// Fits statements that select the looked-up value first and the wanted text second.
static juce::StringArray secondColumn (const std::vector<SqlRow>& rows)
{
    juce::StringArray texts;

    for (const auto& row : rows)
        texts.add (row.text (1));

    return texts;
}

// Those of a whole volume stand under its name, which can be that of an item in another one.
juce::StringArray CatalogRow::additionalFiles() const
{
    // Under the volume's number, if another one has such an item, too
    if (auto own = KorvaneDB::textsOf ("SELECT fileName FROM Additional_Contents WHERE itemId = ? || char (10) || (SELECT volumeIdentifier "
                                       "FROM Products_Data_Table JOIN Category_Info_Table USING (contentIdentifier) WHERE itemIdentifier = "
                                       "?) ORDER BY rowid", text ("id"), integer ("itemIdentifier")); ! own.isEmpty())
    {
        // This comes after the test on purpose: an entry of the item's own with an empty file name
        // still counts as found, and the result is then an empty list instead of the files under
        // the plain id.
        own.removeEmptyStrings();
        return own;
    }

    // Rows that have a version and bear the name of a volume are left out, so an item called like
    // a volume doesn't get that volume's files.
    return secondColumn (others ("id", "SELECT itemId, fileName, rowid AS place FROM Additional_Contents WHERE (version IS NULL OR itemId NOT "
                                       "IN (SELECT volumeName FROM All_Products_Table)) AND itemId IN "));
}

juce::String CatalogRow::parentFolder() const
{
    // This answer is shared by the whole list. The query for the single item below runs only when
    // its id has more than one parent. It compares childItemId with field1, so it relies on id
    // being the first key.
    const auto folders = others ("id", "SELECT childItemId, itemId, rowid AS place FROM Folder_Contents WHERE childItemId IN ");

    // Another volume can have such an item, too.
    if (folders.size() > 1)
        if (const auto own = KorvaneDB::textsOf ("SELECT f.itemId FROM Products_Data_Table i JOIN Category_Info_Table c USING "
                                                 "(contentIdentifier) JOIN All_Products_Table v ON v.volumeIdentifier = c.volumeIdentifier "
                                                 "JOIN Folder_Contents f ON f.childItemId = i.field1 WHERE i.itemIdentifier = ? AND "
                                                 "(f.itemId = v.volumeName OR f.itemId IN (SELECT field1 FROM Products_Data_Table WHERE "
                                                 "contentIdentifier = i.contentIdentifier)) ORDER BY f.rowid", integer ("itemIdentifier"));
            ! own.isEmpty())
            return own[own.size() - 1];

    // With several parents left, the one with the highest rowid counts, as in the query above.
    return folders.empty() ? juce::String() : folders.back().text (1);
}

std::vector<TrackInfo> CatalogRow::tracks() const
{
    std::vector<TrackInfo> tracks;

    // Names in the row itself take precedence: "a,,b" gives two tracks, and Tracks_Info_Table is
    // asked only when no name is left.
    for (const auto& name : juce::StringArray::fromTokens (text ("tracks"), ",", {}))
        if (name.isNotEmpty())
            tracks.push_back (KorvaneDB::trackNamed (name, name));

    if (tracks.empty())
        for (const auto& row : others ("itemIdentifier", "SELECT itemIdentifier, id AS trackId, trackNames, defaultTrack, state, links, "
                                                         "rowid AS place FROM Tracks_Info_Table WHERE itemIdentifier IN "))
            tracks.push_back (KorvaneDB::trackIn (row));

    return tracks;
}
