#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/ItemQueries.h>
#include <korvane3/data/records/TzDownloadProductData.h>

using juce::String;

static std::unique_ptr<TzDownloadProductData> recordIn (const SqlRow& row)
{
    auto record = std::make_unique<TzDownloadProductData>();
    const auto product = row.text ("type2");
    record->itemIdentifier = row.integer ("itemIdentifier");
    record->itemId = row.text ("itemId");
    record->itemName = row.text ("displayName");
    record->itemType = row.text ("contentType");
    record->containerState = row.integer ("type1");
    record->setProductProperties (kTzDownloads, product, product);
    record->categoryId = row.text ("type3");
    record->description = row.text ("description");
    record->originalWidth = row.integer ("resx");
    record->originalHeight = row.integer ("resy");
    record->originalFps = row.decimal ("originalFPS");
    record->totalFrames = row.integer ("frames");
    record->songLength = row.text ("duration");
    record->alphaType = row.integer ("alphaType");
    record->thumbnailImageName = row.text ("thumbnail_image_name");
    record->previewName = row.text ("preview_file_name");
    record->packageFolder = row.text ("source_folder_path");
    record->qffFileName = row.text ("qff_file_name");
    record->silenceOffset = row.integer ("prevSilenceOffset");
    record->keywords = row.text ("keywords");
    record->isFolder = row.flag ("isHavingChildItems");
    record->setVolumeProperties (row.text ("VID"), row.text ("VDName"), row.text ("Version"));

    record->artist = row.text ("RES1");
    record->composer = row.text ("RES2");
    record->lyricist = row.text ("RES3");
    record->publisher = row.text ("RES4");
    record->copyright = row.text ("RES7");
    record->tempo = row.text ("RES8");
    record->documentName = row.text ("RES9");

    if (row.flag ("isHavingAdditionalItems"))
        record->additionalInfo = KorvaneDB::GetAdditionalContents (record->itemId, kTzDownloads);

    if (row.flag ("isHavingTracks"))
        record->tracks = KorvaneDB::populateTrackInformation (-1, record->itemId);

    String folder;
    record->getPreviewsInstallPath (folder, record->option);
    record->catalogFolder = record->previewName.isNotEmpty() ? folder + "/" + record->previewName : String();
    return record;
}

// Of packages that hold the same item the newest one counts.
static std::unique_ptr<KvBatchItems> list (const SqlStatement& condition)
{
    auto items = std::make_unique<KvBatchItems>();
    SqlStatement statement ("SELECT d.*, k.keywords FROM Tz_Download_Contents d LEFT JOIN Tz_Content_Keywords k "
                            "ON k.itemIdentifier = d.itemIdentifier AND d.itemIdentifier > 0 WHERE d.rowid IN "
                            "(SELECT max (rowid) FROM Tz_Download_Contents GROUP BY itemId) AND ");

    for (const auto row : KorvaneDB::select (statement.add (condition).text (" ORDER BY d.VNum, d.isHavingChildItems DESC, d.rowid")))
        items->add (new KvBatchItemDS())->productData = recordIn (row);

    return items;
}

static SqlStatement inFolder (const String& folder)
{
    return SqlStatement ("d.itemId IN (SELECT childItemId FROM Tz_Folder_Contents WHERE itemId = ?)", folder);
}

std::unique_ptr<KvBatchItems> KorvaneDB::GetTzDownloadedContents (int types)
{
    return list (inFolder (TzDownloadParserContent::root).text (" AND (d.type1 & ?) <> 0", types));
}

std::unique_ptr<KvBatchItems> KorvaneDB::GetTzDownloadFolderItems (const String& folderId)    { return list (inFolder (folderId)); }

std::unique_ptr<KvBatchItems> KorvaneDB::getDownloadsOnSearch (const String& words, int types)
{
    return list (sqlForKeys (words, "keywords").text (" AND (d.type1 & ?) <> 0", types));
}
