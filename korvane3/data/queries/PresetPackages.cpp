/*
 * Reads and writes the records of preset packages in K4_Preset_Table by their UID, and finds the
 * items of font volumes in the tables of discs and downloads. The short questions about one
 * package look at the last row that recordsOf finds, and an unknown id reads as an empty row.
 * Writing goes through keepCopy, which has KeptPresets save once the catalog has changed and hands
 * the result on.
 */
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/LibraryQueries.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <kit/database/KeptPresets.h>

using juce::String;
using juce::StringArray;
using juce::StringPairArray;
using namespace KorvaneDB;

static constexpr auto packages = "K4_Preset_Table";

static RowSet recordsOf (const StringArray& uids)
{
    // The order by rowid matters to the callers: it makes the last row the newest one of an id.
    return select (SqlStatement ("SELECT * FROM K4_Preset_Table WHERE UID IN ").values (uids).text (" ORDER BY rowid"));
}

static bool keepCopy (bool hasChanged)
{
    if (hasChanged)
        KeptPresets::save();

    return hasChanged;
}

bool NewKorvaneDB::UpdatePresetInfo (const PresetInfo& values, bool update)
{
    if (values.empty())
        return false;

    const auto uid = values.find (Column_Id);
    // Without an id among the values the condition asks for an empty UID, so callers have to give
    // Column_Id.
    const Conditions isThis { { Column_Id, uid != values.end() ? uid->second : String() } };
    InsertItems items;

    for (const auto& [column, value] : values)
        items.push_back ({ column.toStdString(), value });

    auto& database = *Databasefunc::Instance();

    if (update)
        return keepCopy (database.UpdateRecordW (packages, items, isThis));

    // The old record is deleted, not updated, so that columns missing from the new values don't
    // survive in it. Both steps share a transaction, so a failing insert leaves the old record in
    // place, and the copy is saved after the transaction has ended.
    return keepCopy (database.inTransaction ([&] { return database.Delete (packages, isThis) && database.Insert (packages, items); }));
}

bool NewKorvaneDB::RemovePresetInfo (const StringArray& uids)
{
    Conditions these;

    for (const auto& uid : uids)
        these.push_back ({ Column_Id, uid });

    return keepCopy (Databasefunc::Instance()->DeleteIN (packages, these));
}

std::map<String, StringPairArray> NewKorvaneDB::GetPresetInfo (const StringArray& uids)
{
    std::map<String, StringPairArray> records;

    for (const auto row : recordsOf (uids))
    {
        // A later row of the same id replaces an earlier one. The id is then taken out of the
        // columns, since it is the key of the map already.
        auto& columns = records[row.text (Column_Id)] = filledColumns (row);
        columns.remove (juce::StringRef (Column_Id));
    }

    return records;
}

int NewKorvaneDB::CheckFontStatus (const String& uid)       { return recordsOf (uid).last().integer (Column_status); }
bool NewKorvaneDB::wasMadeHere (const String& uid)
{
    const auto records = recordsOf (uid);
    // Neither "Downloaded" nor "Installed" is among these, and the empty type of an unknown id
    // matches none of them.
    return std::ranges::any_of (std::array { "Local", "Upload", "Uploading", "Uploaded" },
                                [&] (auto* type) { return records.last().text (Column_type1) == type; });
}

bool NewKorvaneDB::wasSharedFromHere (const String& uid)    { return recordsOf (uid).last().text (Column_type1) == "Uploaded"; }
bool NewKorvaneDB::isRecorded (const String& uid)           { return recordsOf (uid).last().text (Column_Id).isNotEmpty(); }

bool NewKorvaneDB::wasDownloaded (const String& uid, const String& kind)
{
    const auto records = recordsOf (uid);
    return records.last().text (Column_type1) == "Downloaded" && records.last().text (Column_type2).equalsIgnoreCase (kind);
}

// Fonts --------------------------------------------------------------------------------------------------------------

std::vector<PresetsData> NewKorvaneDB::GetFontItems (const String& category, const String& volume)
{
    std::vector<PresetsData> fonts;

    if (volume.equalsIgnoreCase ("Show All"))
    {
        for (const auto& name : GetVolumeNames (category))
            fonts.push_back ({ category, {}, {}, 0, name });

        return fonts;
    }

    const auto product = getProductIdentifierForName (category);
    auto shownCategory = category;
    const bool isFromDisc = exists ("SELECT 1 FROM All_Products_Table WHERE volumeName = ? AND productIdentifier = ? AND productInfo IN "
                                    "(1, 3)", volume, product);    // any download can say that it is another version
    // IsTzDVolume is asked only if the user has no such volume from a disc. It is handed
    // shownCategory to change, so the fonts can carry another category than the one asked for,
    // while both queries keep to the product number of the latter.
    const auto ids = ! isFromDisc && IsTzDVolume (volume, {}, &shownCategory)
                        ? textsOf ("SELECT itemId FROM Tz_Download_Contents WHERE CAST (isHavingChildItems AS INTEGER) = 0 "
                                   "AND contentType NOT IN ('ttf', 'TTF') AND VID = ? AND PID = ? ORDER BY rowid", volume, product)
                        : textsOf (SqlStatement ("SELECT field1 FROM Products_Data_Table WHERE CAST (field7 AS INTEGER) = 0 AND field4 NOT "
                                                 "IN ('ttf', 'TTF') AND ")
                                      .add (inContentsOf (SqlStatement ("volumeIdentifier IN (SELECT volumeIdentifier FROM "
                                                                        "All_Products_Table WHERE productInfo <> -1 AND volumeName = ? AND "
                                                                        "productIdentifier = ?)", volume, product)))
                                      .text (" ORDER BY rowid"));

    for (const auto& id : ids)
        fonts.push_back ({ shownCategory, {}, id, 0, volume });

    return fonts;
}

StringPairArray NewKorvaneDB::GetContentsForItemId (const String& itemId, const String& discId)
{
    // Any disc may have items of that id: that of the user's own volume comes last. A disc has thousands, so that the item is looked up first.
    return filledColumns (select ("SELECT i.* FROM Products_Data_Table i CROSS JOIN Category_Info_Table c ON c.contentIdentifier = "
                                  "i.contentIdentifier JOIN All_Products_Table v ON v.volumeIdentifier = c.volumeIdentifier WHERE "
                                  "i.field1 = ? AND c.discId = ? ORDER BY v.productInfo IN (1, 3), i.rowid", itemId, discId).last());
}
