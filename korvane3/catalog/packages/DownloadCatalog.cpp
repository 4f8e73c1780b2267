#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/MyProductsDB.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>

using Content = TzDownloadParserContent;
using juce::File;
using juce::String;

bool KorvaneDB::IsDownloadedContentExistsInDB (const String& packageFile)
{
    return exists ("SELECT 1 FROM Tz_Download_Contents WHERE qff_file_name = ? LIMIT 1", packageFile);
}

//---- Removing

// Tracks, keywords and filters go with their items. An id may also stand for an item of another package, which keeps its files and its
// place.
static bool removePackage (const String& packageFile)
{
    return KorvaneDB::execute ("DELETE FROM Tz_Download_Contents WHERE qff_file_name = ?", packageFile)
        && KorvaneDB::execute ("DELETE FROM Tz_Additional_Contents WHERE itemId NOT IN (SELECT itemId FROM Tz_Download_Contents)")
        && KorvaneDB::execute ("DELETE FROM Tz_Folder_Contents WHERE childItemId NOT IN (SELECT itemId FROM Tz_Download_Contents)");
}

bool KorvaneDB::UnInstallDownloadedContent (const String& packageFile)
{
    return Databasefunc::Instance()->inTransaction ([&] { return removePackage (packageFile); });
}

//---- Installing

static bool writeRow (const Content& content, int number, const File& package, TzDownloadType type)
{
    const auto flag = [] (bool is) { return SqlValue (is ? "1" : "0"); };
    InsertItems values { { "itemIdentifier", number } };

    for (const auto& column : content.columns.getAllKeys())
        if (column != "type1")
            values.push_back ({ column.toStdString(), content.columns[column] });

    values.push_back ({ "type1", String ((int) type) });
    values.push_back ({ "source_folder_path", package.getParentDirectory().getFullPathName() });
    values.push_back ({ "qff_file_name", package.getFileName() });
    values.push_back ({ "isHavingAdditionalItems", flag (! content.additionalFiles.isEmpty()) });
    values.push_back ({ "isHavingTracks", flag (! content.tracks.empty()) });
    values.push_back ({ "isHavingChildItems", flag (! content.childIds.isEmpty()) });
    values.push_back ({ "isInstalled", "1" });
    values.push_back ({ "Priority", "-1" });
    return Databasefunc::Instance()->Insert ("Tz_Download_Contents", values);
}

static bool writeParts (const Content& content, int number)
{
    using namespace KorvaneDB;
    const auto all = [] (const auto& list, const auto& write) { return std::all_of (list.begin(), list.end(), write); };

    return all (content.additionalFiles, [&] (auto& name) { return execute ("INSERT INTO Tz_Additional_Contents VALUES (?, ?)", content.id, name); })
        && all (content.tracks, [&] (auto& track)
           {
               return execute ("INSERT INTO Tz_Audio_Tracks (itemId, trackId, trackNames, defaultTrack, state, links, duration) "
                               "VALUES (?, (SELECT ifnull (max (trackId), 0) + 1 FROM Tz_Audio_Tracks), ?, ?, ?, ?, ?)",
                               String (number), track.name, track.defaultTrack, (int) track.state, track.links, track.duration);
           })
        && (content.keywords.isEmpty() || execute ("INSERT INTO Tz_Content_Keywords VALUES (?, ?, ?)", number, content.id, content.keywords))
        && all (content.filters, [&] (auto& filter)    // one that the line doesn't know is left out
           {
               return execute ("INSERT INTO Tz_FilterItemMap SELECT ?, filterId, ?, ?, ? FROM ctaFilter WHERE productName = ? AND filterName = ? COLLATE NOCASE",
                               number, filter.second, content.columns["VDName"], content.columns["VType"], content.columns["type2"], filter.first);
           });
}

// Packages share folders of one id, so that two of them could make a circle as well as one.
static bool holds (const String& outer, const String& inner)
{
    return KorvaneDB::exists ("WITH RECURSIVE below (id) AS (SELECT ? UNION SELECT childItemId FROM Tz_Folder_Contents, below WHERE itemId = id) "
                              "SELECT 1 FROM below WHERE id = ?", outer, inner);
}

static bool repeatsAnId (const std::vector<Content>& contents)
{
    std::set<String> ids;
    return ! std::all_of (contents.begin(), contents.end(), [&] (auto& content) { return ids.insert (content.id).second; });
}

static bool writeFolder (const Content& folder)
{
    return std::all_of (folder.childIds.begin(), folder.childIds.end(), [&] (auto& child)
    {
        return ! holds (child, folder.id)
            && KorvaneDB::execute ("INSERT INTO Tz_Folder_Contents SELECT ?1, ?2 WHERE NOT EXISTS "
                                   "(SELECT 1 FROM Tz_Folder_Contents WHERE itemId = ?1 AND childItemId = ?2)", folder.id, child);
    });
}

// Where the catalog has the volume from a disc, the download takes its place.
static void replaceVolume (const Content& content)
{
    const auto &volume = content.columns["VID"], &version = content.columns["Version"];
    const auto [product, previewDiscId] = KorvaneDB::getProdDetailOnVolume (volume, version);

    if (content.columns["PID"].getIntValue() > 0)
        KorvaneDB::setProductStateOnProductCategory (KorvaneDB::getProductNameForIdentifier (content.columns["PID"].getIntValue()).category, kSomethingInstalled);

    if (previewDiscId.isEmpty() || ! KorvaneDB::isVolumeInUse (volume, version))
        return;

    if (KorvaneDB::isVolumeInstalled (volume, version))
    {
        MyProductData owned;
        owned.volumeName = volume;
        owned.version = version;
        owned.previewDiscId = previewDiscId;
        MyProductsDB::removeMyProduct (owned);
    }

    KorvaneDB::SetVolumeState (previewDiscId, kVolumeDownloaded);
}

bool KorvaneDB::InstallDownloadedContent (const std::vector<Content>& contents, const File& package, TzDownloadType type)
{
    const bool isWritten = ! repeatsAnId (contents) && Databasefunc::Instance()->inTransaction ([&]
    {
        if (! removePackage (package.getFileName()))
            return false;

        int number = integerOf ("SELECT max (itemIdentifier) FROM Tz_Download_Contents");

        return std::all_of (contents.begin(), contents.end(), [&] (const Content& content)
        {
            const int own = content.isItem ? ++number : 0;
            return (content.id == Content::root || (writeRow (content, own, package, type) && writeParts (content, own))) && writeFolder (content);
        });
    });

    if (isWritten && ! contents.empty())
        replaceVolume (contents.back());

    return isWritten;
}

//---- Watch folders

juce::StringArray KorvaneDB::getPackagesIn (const File& folder)
{
    return textsOf ("SELECT DISTINCT qff_file_name FROM Tz_Download_Contents WHERE source_folder_path = ?", folder.getFullPathName());
}

bool KorvaneDB::RelocateWatchFolder (const File& oldFolder, const File& newFolder)
{
    return execute ("UPDATE Tz_Download_Contents SET source_folder_path = ? WHERE source_folder_path = ?", newFolder.getFullPathName(), oldFolder.getFullPathName());
}
