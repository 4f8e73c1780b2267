#include <korvane3/data/queries/ItemColumns.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/LineKeys.h>

using juce::String;

static constexpr int mostKeys = 40;

static juce::StringArray keysIn (const SqlRow& row)
{
    juce::StringArray keys;

    for (int i = 0; i < mostKeys; ++i)
        if (const auto key = row.text (ItemColumns::nameOf (i)); key.isNotEmpty())
            keys.add (key);
        else
            break;

    return keys;
}

ItemColumns::ItemColumns (int productIdentifier, const String& categoryId, const String& type)
    : product (productIdentifier), category (categoryId), volumeType (type)
{
    const auto line = KorvaneDB::select ("SELECT * FROM Products_Schema_Table WHERE productIdentifier = ?", product);
    keys = keysIn (line.last());
    dependOnCategory = keys.isEmpty() && ! line.last().flag ("singleContent");

    if (! dependOnCategory)
        return;

    // Items without a category share the keys of the first one.
    const auto ofCategory = KorvaneDB::select ("SELECT rowid AS place, * FROM Product_Content_Key_Table WHERE productIdentifier = ? "
                                               "AND ? IN ('', category_Id) ORDER BY rowid LIMIT 1", product, category);
    row = ofCategory.last().integer ("place");
    keys = keysIn (ofCategory.last());
}

ItemColumns ItemColumns::ofItem (int itemIdentifier)
{
    const auto found = KorvaneDB::select ("SELECT c.productIdentifier, c.category1_Id FROM Products_Data_Table d JOIN Category_Info_Table "
                                          "c ON c.contentIdentifier = d.contentIdentifier WHERE d.itemIdentifier = ?", itemIdentifier);
    return { found.last().integer (0), found.last().text (1) };
}

std::string ItemColumns::columnOf (const String& key) const
{
    const int place = keys.indexOf (key, true);
    return place >= 0 ? nameOf (place) : std::string();
}

// Volumes may bring any keys, and one volume of a stranger could take all columns of its line.
int ItemColumns::findPlaceFor (const String& key)
{
    if (keys.contains (key, true))
        return -1;

    if (keys.size() < mostKeys)
        return keys.size();

    const auto& asked = LineKeys::ofLine ((ProductTypes) product);
    const auto isAskedFor = [&] (const String& known) { return asked.contains (known, true); };
    const auto unused = std::find_if_not (keys.begin(), keys.end(), isAskedFor);
    return ! isAskedFor (key) ? -1 : unused != keys.end() ? int (unused - keys.begin()) : mostKeys;
}

bool ItemColumns::clear (int place) const
{
    return KorvaneDB::execute (SqlStatement ("UPDATE Products_Data_Table SET ").name (nameOf (place))
                                   .text (" = '' WHERE contentIdentifier IN (SELECT contentIdentifier FROM Category_Info_Table WHERE "
                                          "productIdentifier = ? AND (? OR category1_Id = ?))", product, ! dependOnCategory, category));
}

bool ItemColumns::add (const juce::StringArray& wanted)
{
    InsertItems added;

    for (const auto& key : wanted)
    {
        const int place = findPlaceFor (key);

        if (place < 0)
            continue;

        if (place == mostKeys)
        {
            juce::Logger::writeToLog ("The catalog has no column left for the key " + key);
            return false;
        }

        if (place < keys.size() && ! clear (place))
            return false;

        keys.set (place, key);
        added.push_back ({ nameOf (place), key });
    }

    if (added.empty())
        return true;

    auto& database = *Databasefunc::Instance();

    if (! dependOnCategory)
        return database.UpdateRecordW ("Products_Schema_Table", added, { { "productIdentifier", product } });

    if (row > 0)
        return database.UpdateRecordW ("Product_Content_Key_Table", added, { { "rowid", row } });

    added.insert (added.end(), { { "productIdentifier", product }, { "category_Id", category }, { "volumeType", volumeType } });
    return database.Insert ("Product_Content_Key_Table", added)
        && (row = KorvaneDB::integerOf (SqlStatement ("SELECT last_insert_rowid()"))) > 0;
}

bool ItemColumns::setValue (int itemIdentifier, const String& key, const String& value)
{
    return add (juce::StringArray ("id", key))
            && Databasefunc::Instance()->UpdateRecordW ("Products_Data_Table", { { columnOf (key), value } },
                                                        { { "itemIdentifier", itemIdentifier } });
}
