#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/ItemColumns.h>
#include <korvane3/data/queries/ItemQueries.h>
#include <korvane3/data/queries/ProductQueries.h>

using juce::String;

// Keywords -----------------------------------------------------------------------------------------------------------

static SqlStatement ofProductAndVolume (const String& category, const String& volume, const String& version)
{
    return SqlStatement ("productIdentifier = (SELECT productIdentifier FROM Products_Schema_Table WHERE productCategory = ?) AND ",
                         category)
              .add (KorvaneDB::ofVolume (volume, version));
}

String KorvaneDB::getKeywordsOnContentId (const String& category, const String& volume, const String& version, const String& contentId)
{
    return textOf (SqlStatement ("SELECT keywords FROM Keywords_Info_Table WHERE contentId = ? AND ", contentId)
                      .add (ofProductAndVolume (category, volume, version)).text (" ORDER BY rowid"));
}

// Songs and sounds ---------------------------------------------------------------------------------------------------

TrackInfo KorvaneDB::trackNamed (const String& names, const String& defaultName)
{
    const auto withoutMark = [] (const String& name) { return name.containsChar ('~')
                                                           ? name.upToLastOccurrenceOf ("~", false, false) : name; };
    TrackInfo track;
    track.defaultTrack = withoutMark (defaultName);

    if (names.isNotEmpty())
        track.trackNames.addTokens (names, ",", {});

    for (int i = 0; i < track.trackNames.size(); ++i)
        if (track.trackNames[i].containsChar ('~'))
        {
            track.markedPositions.push_back (i);
            track.trackNames.set (i, withoutMark (track.trackNames[i]));
        }

    return track;
}

TrackInfo KorvaneDB::trackIn (const SqlRow& row)
{
    auto track = trackNamed (row.text ("trackNames"), row.text ("defaultTrack"));
    track.trackId = row.integer ("trackId");
    track.state = row.flag ("state");

    for (const auto& link : juce::StringArray::fromTokens (row.text ("links"), ",", {}))
        if (link.isNotEmpty())
            track.links.push_back (link.getIntValue());

    return track;
}

std::vector<TrackInfo> KorvaneDB::populateTrackInformation (int itemIdentifier, const String& itemId)
{
    std::vector<TrackInfo> tracks;

    // The install of a download writes the song's number in the place of its id.
    const auto rows = itemIdentifier > 0
                        ? select ("SELECT id AS trackId, * FROM Tracks_Info_Table WHERE itemIdentifier = ? ORDER BY rowid", itemIdentifier)
                        : select ("SELECT * FROM Tz_Audio_Tracks WHERE itemId = ? ORDER BY rowid", itemId);

    for (const auto row : rows)
        tracks.push_back (trackIn (row));

    return tracks;
}

int KorvaneDB::getRateFromErrorTable (const String& id)
{
    return integerOf ("SELECT rate FROM ErrorAudio WHERE contentId = ?", id);
}

int KorvaneDB::getTotalSamplesFromErrorTable (const String& id)
{
    return integerOf ("SELECT totalSamples FROM ErrorAudio WHERE contentId = ?", id);
}

// Layered images -----------------------------------------------------------------------------------------------------

std::optional<KorvaneDB::LayeredSource> KorvaneDB::getPsdLayerInfo (const String& itemId, const String& category, const String& volume)
{
    const auto product = getProductIdentifierForName (category);
    const auto document = columnOfKey (product, "psdFileName");    // the import puts the document's number there

    if (document.empty())
        return {};

    // Any volume may use the item's id: that of its own one comes last, and of several editions the one that the user has.
    const auto rows = select (SqlStatement ("SELECT d.field1, c.parentId, c.discId FROM Products_Data_Table i JOIN Category_Info_Table own "
                                            "ON own.contentIdentifier = i.contentIdentifier JOIN All_Products_Table v ON "
                                            "v.volumeIdentifier = own.volumeIdentifier JOIN Products_Data_Table d ON d.itemIdentifier = i.")
                                 .name (document).text (" JOIN Category_Info_Table c ON c.contentIdentifier = d.contentIdentifier WHERE "
                                                        "c.discId <> '' AND i.field1 = ? AND own.productIdentifier = ? ORDER BY "
                                                        "v.volumeName = ?, v.productInfo > 0, i.rowid", itemId, product, volume));

    return rows.isEmpty() ? std::nullopt
                          : std::optional (LayeredSource { rows.last().text (0), rows.last().text (1), rows.last().text (2) });
}

// Sliding transitions ------------------------------------------------------------------------------------------------

std::map<String, int> KorvaneDB::GetCntsForSdwDownloadsVolume (const String& previewDiscId)
{
    std::map<String, int> items;

    for (const auto row : select ("SELECT field1, itemIdentifier FROM Products_Data_Table WHERE contentIdentifier IN "
                                  "(SELECT contentIdentifier FROM Category_Info_Table WHERE volumeIdentifier IN "
                                  "(SELECT volumeIdentifier FROM All_Products_Table WHERE previewDiscId = ?))", previewDiscId))
        items[row.text (0)] = row.integer (1);

    return items;
}

void KorvaneDB::UpdateDBWithSlidewispsNWXData (const std::vector<AttachedSounds>& items)
{
    Databasefunc::Instance()->inTransaction ([&]
    {
        return std::all_of (items.begin(), items.end(), [] (const AttachedSounds& item)
        {
            auto columns = ItemColumns::ofItem (item.itemIdentifier);
            return columns.setValue (item.itemIdentifier, "audio_file1", String (item.first))
                    && columns.setValue (item.itemIdentifier, "audio_file2", String (item.second));
        });
    });
}
