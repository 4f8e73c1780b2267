/*
 * Reads the table of installed bundles and writes one bundle's version back, each with a single
 * statement on the calling thread's connection.
 */
#include <kit/database/CatalogDatabase.h>
#include <kit/database/KorvaneUpdatesDB.h>

std::vector<KorvaneUpdatesDB::itemData> KorvaneUpdatesDB::GetItemDetailsFromDb()
{
    std::vector<itemData> items;

    for (const auto row : Databasefunc::Instance()->Select ("SELECT * FROM Korvane_Updates_Table ORDER BY rowid"))
        items.push_back ({ row.text ("number"), row.text ("name"), row.text ("version"), 0, row.integer ("type") });

    return items;
}

void KorvaneUpdatesDB::UpdateDB (const juce::String& number, const juce::String& version)
{
    // Compared as a number, "12" as 12, since the value's own type decides the comparison.
    Databasefunc::Instance()->UpdateRecordW ("Korvane_Updates_Table", { { "version", version } }, { { "number", number.getIntValue() } });
}
