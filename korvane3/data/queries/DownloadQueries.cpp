#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/ProductQueries.h>

using juce::String;
using juce::StringArray;
using juce::StringPairArray;

// The distinct packages that meet a condition: file name, then folder. Of a package in two folders the last one counts.
static StringPairArray packages (const SqlStatement& condition)
{
    StringPairArray found (false);    // "gold.tzd" may be a stranger's, and "Gold.tzd" bought

    auto statement = SqlStatement ("SELECT qff_file_name, source_folder_path FROM Tz_Download_Contents WHERE ").add (condition);

    for (const auto row : KorvaneDB::select (statement.text (" GROUP BY qff_file_name, source_folder_path ORDER BY min (rowid)")))
        found.set (row.text (0), row.text (1));

    return found;
}

// A download can say that it is a plug-in, or anything else. It isn't among those, and would hide another of its name for ever.
StringPairArray KorvaneDB::GetTzItemsOnDownloadType (int types)
{
    return packages (SqlStatement ("isInstalled = 1 AND ((type1 IN (1, 2, 4, 8) AND (type1 & ?1) <> 0) OR ((3 & ?1) <> 0 AND qff_file_name "
                                   "LIKE '%.tzd'))", types));
}

StringPairArray KorvaneDB::GetTzExclusiveItems (bool fontsOfTheCatalog)
{
    return packages (fontsOfTheCatalog ? SqlStatement ("isInstalled = 1 AND type1 = 2 AND PID > 0 AND type2 = 'Tz Fonts'")
                                       : "isInstalled = 1 AND type1 = 2 AND PID <= 0");
}

StringPairArray KorvaneDB::getTemplatePackages()    { return packages ("isInstalled = 1 AND qff_file_name LIKE '%.tzproject'"); }

String KorvaneDB::GetWatchFolderPathOnQFF (const String& packageFile)
{
    return textOf ("SELECT source_folder_path FROM Tz_Download_Contents WHERE qff_file_name = ? ORDER BY rowid LIMIT 1", packageFile);
}

StringArray KorvaneDB::findPackagesWith (const String& volume, const String& itemId)
{
    return textsOf ("SELECT DISTINCT qff_file_name FROM Tz_Download_Contents WHERE VID = ? AND itemId = ? ORDER BY rowid", volume, itemId);
}

juce::File KorvaneDB::findPackage (const String& packageFile)
{
    const auto folder = GetWatchFolderPathOnQFF (packageFile);
    return juce::File::isAbsolutePath (folder) ? juce::File (folder).getChildFile (packageFile) : juce::File();
}

// Any package may name a volume that the user has from its disc: that stays as it is.
bool KorvaneDB::IsTzDVolume (const String& volume, const String& version, String* productCategory)
{
    const auto product = integerOf ("SELECT PID FROM Tz_Download_Contents d WHERE VID = ? AND ? IN ('', Version) AND PID > 0 AND NOT "
                                    "EXISTS (SELECT 1 FROM All_Products_Table v WHERE v.volumeName = d.VID AND v.version = d.Version AND "
                                    "productInfo IN (1, 3) AND ifnull (previewDiscId, '') || '.tzproject' <> qff_file_name COLLATE NOCASE) "
                                    "ORDER BY d.rowid", volume, version);

    if (product > 0 && productCategory != nullptr)
        *productCategory = getProductNameForIdentifier (product).category;

    return product > 0;
}

bool KorvaneDB::IsTzDVolume (const String& packageFile)
{
    return exists ("SELECT 1 FROM Tz_Download_Contents WHERE qff_file_name = ? AND PID > 0 LIMIT 1", packageFile);
}

bool KorvaneDB::GetProductInfo (const String& packageFile)
{
    const auto name = packageFile.fromLastOccurrenceOf ("/", false, false).upToLastOccurrenceOf (".", false, false);
    return integerOf ("SELECT productInfo FROM All_Products_Table WHERE previewDiscId = ? ORDER BY rowid", name) != 0;
}

// Any package can say that it belongs to a volume, and call that something else. Then it is there under both names.
std::vector<VolumeInfo> KorvaneDB::getTzDVolumes (const String& contentType)
{
    std::vector<VolumeInfo> list;

    for (const auto row : select ("SELECT VID, Version, VDName, VType, source_folder_path, qff_file_name, VNum FROM Tz_Download_Contents "
                                  "WHERE type2 = ? AND VID <> '' GROUP BY VID, Version, VDName ORDER BY VNum, min (rowid)",
                                  contentType))
    {
        auto& volume = list.emplace_back();
        volume.volumeName = row.text ("VID");
        volume.version = row.text ("Version");
        volume.volumeDisplayName = row.text ("VDName");
        volume.volumeType = row.text ("VType");
        volume.catalogFolder = row.text ("source_folder_path");
        volume.volumeNumber = row.integer ("VNum");
        volume.isDownloaded = true;

        if (volume.catalogFolder.isNotEmpty())
            volume.catalogFolder << "/" << row.text ("qff_file_name");
    }

    return list;
}

StringArray KorvaneDB::getFilesOfDownload (const String& itemId, const String& packageFile)
{
    return textsOf ("SELECT fileName FROM Tz_Additional_Contents WHERE itemId = ? AND ifnull (qff_file_name, ?2) = ?2 ORDER BY rowid",
                    itemId, packageFile);
}

StringArray KorvaneDB::GetAdditionalContents (const String& itemId, double version)
{
    if (itemId.isEmpty())
        return {};

    return textsOf ("SELECT fileName FROM Additional_Contents WHERE itemId = ?1 AND (?2 <= 0 OR version = ?2) ORDER BY rowid",
                    itemId, version);
}
