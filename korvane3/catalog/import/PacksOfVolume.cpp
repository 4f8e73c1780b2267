/*
 * Tells for each item of the given volumes whether it came before, with or after a pack. It goes
 * once through the stored categories in the catalog's order, and compares their ids with the
 * pack's in lower case.
 */
#include <korvane3/catalog/import/PacksOfVolume.h>
#include <korvane3/data/queries/CatalogSql.h>

using juce::String;

std::vector<ItemOfPacks> findPacksOfItems (const CatalogDocument& pack, const SqlStatement& volumes)
{
    std::set<String> categories;

    for (const auto& category : pack.categories)
        categories.insert (category.id.toLowerCase());

    const auto first = pack.categories.empty() ? String() : pack.categories.front().id.toLowerCase();
    bool hasCome = false;
    std::vector<ItemOfPacks> items;

    for (const auto row : KorvaneDB::select (SqlStatement ("SELECT c.category1_Id, i.field1 FROM Category_Info_Table c LEFT JOIN "
                                                           "Products_Data_Table i USING (contentIdentifier) WHERE ").add (volumes)
                                                 .text (" ORDER BY contentIdentifier, i.rowid")))
    {
        const auto category = row.text (0).toLowerCase();
        // Once true, this stays so. If the pack has b and c, and the catalog a, b, c, d, then a is
        // earlier, b and c are of this pack, and d is later. A category without items counts here
        // too, which is why the query has a LEFT JOIN.
        hasCome = hasCome || category == first;

        if (! row.value (1).empty())    // a category can be without
            items.push_back ({ row.text (1), ! hasCome                       ? ItemOfPacks::earlierPack
                                             : categories.contains (category) ? ItemOfPacks::thisPack : ItemOfPacks::laterPack });
    }

    return items;
}
