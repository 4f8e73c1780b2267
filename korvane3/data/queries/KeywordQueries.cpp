#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/KeywordQueries.h>

using juce::String;

SqlStatement KorvaneDB::sqlForUnQuotedKeys (const String& word, std::string_view column)
{
    return word.containsAnyOf ("%_") ? SqlStatement ("(").name (column).text (" LIKE ?)", "%" + word + "%")
                                     : SqlStatement ("contains (").name (column).text (", ?)", word);
}

SqlStatement KorvaneDB::sqlForQuotedKeys (const String& word, std::string_view column)
{
    // Lists come with and without blanks around their commas. The first comparison only saves the second one.
    return SqlStatement ("(").add (sqlForUnQuotedKeys (word, column)).text (" AND ',' || replace (replace (trim (").name (column)
              .text ("), ', ', ','), ' ,', ',') || ',' LIKE ?)", "%," + word + ",%");
}

SqlStatement KorvaneDB::sqlForKeys (const String& searchText, std::string_view column)
{
    auto words = juce::StringArray::fromTokens (searchText, "+", {});
    words.trim();
    words.removeEmptyStrings();

    if (words.isEmpty())
        return "(0)";

    SqlStatement all ("(1");

    for (const auto& word : words)
    {
        const bool isWhole = word.length() > 2 && word.isQuotedString() && word.getLastCharacter() == word[0];
        all.text (" AND ").add (isWhole ? sqlForQuotedKeys (word.unquoted().trim(), column) : sqlForUnQuotedKeys (word, column));
    }

    return all.text (")");
}

SqlStatement KorvaneDB::getSQLForSearch (const String& searchText, bool installedOnly, SearchInformation kind, const String& category,
                                         const String& volume, const String& version, const std::vector<int>& filters,
                                         const SqlStatement& alsoTrue)
{
    SqlStatement statement ("SELECT productIdentifier, contentId, itemIdentifier FROM Keywords_Info_Table WHERE ");

    statement.add (sqlForKeys (searchText, kind == kCatalogKeywords ? "keywords" : "userKeywords")).text (" AND ");

    if (category.isNotEmpty())
        statement.text ("productIdentifier = (SELECT productIdentifier FROM Products_Schema_Table WHERE productCategory = ?) AND ",
                        category);

    // One volume is found through its index. For many the plus sign keeps the engine from walking it once for each.
    if (volume.isNotEmpty() && version.isNotEmpty())
        statement.add (ofVolume (volume, version)).text (" AND ");

    if (volume.isEmpty() || version.isEmpty() || volume.equalsIgnoreCase (category))
        statement.text ("+volumeIdentifier IN (SELECT volumeIdentifier FROM All_Products_Table WHERE productInfo ")
                 .add (installedOnly ? SqlStatement ("IN (1, 3)") : "NOT IN (-1, -2)").text (") AND ");
    else if (! filters.empty())
        statement.text ("itemIdentifier IN (SELECT itemIdentifier FROM FilterItemMap WHERE FilterId IN ").values (filters).text (") AND ");

    return statement.add (alsoTrue).text (" ORDER BY productIdentifier, contentId");
}
