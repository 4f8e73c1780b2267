/*
 * Looks up product lines by category name or number, reads and sets whether something of them is
 * installed, and translates between the keys of a line and the numbered columns of its items. The
 * keys stand in field1, field2 and so on without gaps: keysIn reads them in that order,
 * columnOfKey turns a key back into its column, and SetProductKeys fills them in for a line that
 * has none.
 */
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/ItemColumns.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProgramFolders.h>
#include <kit/database/KorvaneUpdatesDB.h>

using juce::String;
using juce::StringArray;
using juce::StringPairArray;

int KorvaneDB::getProductIdentifierForName (const String& category)
{
    const auto rows = select ("SELECT productIdentifier FROM Products_Schema_Table WHERE productCategory = ?", category);
    return rows.isEmpty() ? -1 : rows.last().integer (0);
}

KorvaneDB::ProductNamePair KorvaneDB::getProductNameForIdentifier (int productIdentifier)
{
    const auto rows = select ("SELECT productCategory, productDisplayName FROM Products_Schema_Table WHERE productIdentifier = ?",
                              productIdentifier);
    return { rows.last().text (0), rows.last().text (1) };
}

// Lines that name themselves are newer than some catalogs. The others have been in every catalog, if they have volumes at all.
bool KorvaneDB::isKnownLine (const String& category)
{
    // An unknown category gives -1, hence the test for more than 0. Failing that, a line that
    // ProductLine knows by name is enough.
    return getProductIdentifierForName (category) > 0 || ProductLine::named (category).name != nullptr;
}

ProductState KorvaneDB::getProductStateOnProductCategory (const String& category)
{
    return (ProductState) integerOf ("SELECT productState FROM Products_Schema_Table WHERE productCategory = ?", category);
}

void KorvaneDB::setProductStateOnProductCategory (const String& category, ProductState state)
{
    execute ("UPDATE Products_Schema_Table SET productState = ? WHERE productCategory = ?", state, category);
}

static StringArray keysIn (const SqlRow& row)
{
    StringArray keys;

    // The first empty field is the only end of the loop, so keys must have no gaps: with field1
    // and field2 filled, field3 empty and field4 filled, two keys are returned. It also relies on
    // a column that the row doesn't have reading as empty.
    for (int i = 1;; ++i)
    {
        const auto key = row.text ("field" + std::to_string (i));

        if (key.isEmpty())
            return keys;

        keys.add (key);
    }
}

// The table gains a row with each imported group of items, and all say the same.
static RowSet keysOfCategory (const String& category, const String& categoryId)
{
    SqlStatement statement ("SELECT k.* FROM Product_Content_Key_Table k JOIN Products_Schema_Table p ON p.productIdentifier = "
                            "k.productIdentifier WHERE p.productCategory = ?", category);

    if (categoryId.isNotEmpty())
        statement.text (" AND k.category_Id = ?", categoryId);

    return KorvaneDB::select (statement.text (" ORDER BY k.rowid LIMIT 1"));
}

StringArray KorvaneDB::PopulateKeysArray (int productIdentifier)
{
    return keysIn (select ("SELECT * FROM Products_Schema_Table WHERE productIdentifier = ?", productIdentifier).last());
}

StringArray KorvaneDB::PopulateKeysArray (const String& category)
{
    return keysIn (select ("SELECT * FROM Products_Schema_Table WHERE productCategory = ?", category).last());
}

StringArray KorvaneDB::PopulateKeysArray (const String& category, const String& categoryId)
{
    return keysIn (keysOfCategory (category, categoryId).last());
}

StringArray KorvaneDB::keysOf (const CategoryInformation& category)
{
    return ItemColumns (category.productIdentifier, category.category1Id).getKeys();
}

std::string KorvaneDB::columnOfKey (int productIdentifier, const char* key)
{
    // Positions count from 0 and columns from 1, so a key at position 6 is in field7. Upper and
    // lower case make no difference.
    const auto place = PopulateKeysArray (productIdentifier).indexOf (key, true);
    return place >= 0 ? "field" + std::to_string (place + 1) : std::string();
}

void KorvaneDB::SetProductKeys (int productIdentifier, StringArray keys)
{
    // Goes behind the keys of the caller, so two keys fill field1 to field3.
    keys.add ("content_index");
    SqlStatement statement ("UPDATE Products_Schema_Table SET ");

    for (int i = 0; i < keys.size(); ++i)
        statement.add (i > 0 ? SqlStatement (", ") : "").name ("field" + std::to_string (i + 1)).text (" = ?", keys[i]);

    // A line that has a first key keeps what it has: the update then matches no row, and a second
    // call changes nothing.
    execute (statement.text (" WHERE ifnull (field1, '') = '' AND productIdentifier = ?", productIdentifier));
}

String KorvaneDB::GetCurrentKorvaneBuildVersion()
{
    for (const auto& bundle : KorvaneUpdatesDB::GetItemDetailsFromDb())
        if (bundle.type == 2 && bundle.name == "Korvane 3.0.app")
            return bundle.version;

    return {};
}

StringArray KorvaneDB::getListOfKorvaneCacheFolderNames()
{
    const juce::File catalog (Utilities::getDefaultKorvane3CatalogPath());
    StringArray existing;

    for (const auto& name : textsOf ("SELECT folderName FROM Korvane_Cache_Table ORDER BY rowid"))
        if (catalog.getChildFile (name).isDirectory())
            existing.add (name);

    return existing;
}
