/*
 * Reads the contents of packages and the training videos from the catalog and turns them into
 * items for the browser. The listing queries differ in their condition, which they join from
 * inFolder, ofTypes and having or from the words of a search; list puts it into one SELECT and
 * makes an item of each row. Training rows go through videoIn, the others through recordIn. The
 * conditions of ofTypes and having begin with AND, so another one has to stand before them.
 */
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/ItemQueries.h>
#include <korvane3/data/queries/KeywordQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/downloads/DownloadListings.h>
#include <korvane3/downloads/PackageInstaller.h>
#include <korvane3/downloads/TrainingRecord.h>
#include <kit/files/ForeignFileNames.h>

using juce::String;
using juce::StringArray;

namespace
{
    // The first column of a list, which has no title, tells whether the package is there.
    struct ListedDownload : TzDownloadProductData
    {
        std::vector<Switch> getSwitches (const String& column) const override
        {
            if (column.isNotEmpty())
                return TzDownloadProductData::getSwitches (column);

            // Asked first, so an installed item whose package is gone shows the error and not the
            // amber mark.
            if (isPackageMissing())
                return { { "jm_error.png", gQFFNotFoundBtnToolTip } };

            return contentState != kTzContentInstalled ? std::vector<Switch>()
                                                       : std::vector<Switch> { { "butlet_amber.png", gSourceInstalledToolTip } };
        }

        bool useSwitch (const String& column, int index) override
        {
            // The index isn't needed, as the untitled column has one mark at most. The answer for
            // that column is false even when the package is being located.
            if (column.isEmpty() && isPackageMissing())
                TzDownloadInstaller::locateSoon (getPackage());

            return column.isNotEmpty() && TzDownloadProductData::useSwitch (column, index);
        }
    };
}

static std::unique_ptr<TzDownloadProductData> videoIn (const SqlRow& row)
{
    // Training rows share the table with packages but use some columns differently: type2 holds
    // the software, contentType what the training is for, and qff_file_name the heading instead of
    // a package file.
    auto video = std::make_unique<TzTrainingProductData>();
    const auto line = ProductNames::getProductNameOnProductType (kTzTraining);
    video->setProductProperties (kTzTraining, line, line);
    video->itemId = row.text ("itemId");
    video->itemName = row.text ("displayName");
    video->description = row.text ("description");
    video->categoryId = row.text ("type3");
    video->thumbnailImageName = Utilities::asFileName (row.text ("thumbnail_image_name"));
    video->trainingUrl = row.text ("Url1");
    video->commentUrl = row.text ("Url2");
    video->softwareUsed = row.text ("type2");
    video->trainingFor = row.text ("contentType");
    video->heading = row.text ("qff_file_name");
    return video;
}

// Files are named by the package, and lie in its own folder.
static String plain (const String& name)    { return name.isEmpty() ? name : Utilities::asFileName (name); }

static std::unique_ptr<TzDownloadProductData> recordIn (const SqlRow& row)
{
    auto record = std::make_unique<ListedDownload>();
    const auto product = row.text ("type2");
    record->itemIdentifier = row.integer ("itemIdentifier");
    record->itemId = row.text ("itemId");
    record->itemName = row.text ("displayName");
    record->itemType = row.text ("contentType");
    record->containerState = row.integer ("type1");
    // Needs containerState from the line above. A type of 8 gives 8 & 12 = 8 and so the line of
    // plug-ins; a type of 2 gives 0 and so the line of downloads.
    record->setProductProperties ((record->containerState & KorvaneDB::plugInTypes) != 0 ? kPlugIns : kTzDownloads, product, product);
    record->categoryId = row.text ("type3");
    record->description = row.text ("description");
    record->resolution = row.integer ("resolution");
    record->contentState = row.flag ("isInstalled") ? record->kTzContentInstalled : record->kTzContentNotInstalled;
    record->originalWidth = row.integer ("resx");
    record->originalHeight = row.integer ("resy");
    record->originalFps = row.decimal ("originalFPS");
    record->totalFrames = row.integer ("frames");
    record->songLength = row.text ("duration");
    record->alphaType = row.integer ("alphaType");
    record->thumbnailImageName = plain (row.text ("thumbnail_image_name"));
    // An empty name has to stay empty here, because catalogFolder below is filled only if there is
    // a preview.
    record->previewName = plain (row.text ("preview_file_name"));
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
    record->spareNumber = row.integer ("RES5");
    record->spareText = row.text ("RES6");
    record->copyright = row.text ("RES7");
    record->tempo = row.text ("RES8");
    record->documentName = row.text ("RES9");

    // The flag saves a further query for rows without such files. The lookup needs itemId and
    // qffFileName, so both must be set by now.
    if (row.flag ("isHavingAdditionalItems"))
        for (const auto& name : KorvaneDB::getFilesOfDownload (record->itemId, record->qffFileName))
            record->additionalInfo.add (plain (name));

    if (row.flag ("isHavingTracks"))
        record->tracks = KorvaneDB::populateTrackInformation (-1, String (record->itemIdentifier));

    String folder;
    record->getPreviewsInstallPath (folder, record->option);
    // Despite its name this is the path of the preview file itself: the folder "/p" and the
    // preview "a.png" give "/p/a.png".
    record->catalogFolder = record->previewName.isNotEmpty() ? folder + "/" + record->previewName : String();
    return record;
}

// Sorts by volume number, then puts items with children ahead of the rest, and keeps the order of
// the rows among equals.
static const SqlStatement asDescribed ("d.VNum, d.isHavingChildItems DESC, d.rowid");

static std::unique_ptr<KvBatchItems> list (const SqlStatement& condition, const SqlStatement& order = asDescribed,
                                           const String& parent = {})
{
    auto items = std::make_unique<KvBatchItems>();
    // The left join keeps items that have no keywords. The test for a positive itemIdentifier
    // belongs to the join: in the WHERE part it would drop the other rows from the list, while
    // here they merely get no keywords.
    SqlStatement statement ("SELECT d.*, k.keywords FROM Tz_Download_Contents d LEFT JOIN Tz_Content_Keywords k "
                            "ON k.itemIdentifier = d.itemIdentifier AND d.itemIdentifier > 0 WHERE ");

    for (const auto row : KorvaneDB::select (statement.add (condition).text (" ORDER BY ").add (order)))
    {
        auto record = row.integer ("type1") == KorvaneDB::trainingType ? videoIn (row) : recordIn (row);
        record->parentFolderId = parent;
        auto& item = *items->add (new KvBatchItemDS());

        // Font volumes and TrueType fonts can only be looked at.
        item.canBeAdded = ProductLine::of (record->getOwnLine()).catalog.form != CatalogTraits::Form::fonts
                       || ! (record->isFolder || record->itemType.equalsIgnoreCase ("ttf"));
        // Comes last, since the check above still reads the record.
        item.productData = std::move (record);
    }

    return items;
}

static SqlStatement inFolder (const String& folder)
{
    // Compares the pair, because the item's id alone doesn't tell which package it belongs to.
    return SqlStatement ("(d.itemId, d.qff_file_name) IN (SELECT childItemId, qff_file_name FROM Tz_Folder_Contents WHERE itemId = ?)",
                         folder);
}

// Passes rows that share at least one bit with the mask: 3 finds the types 1 and 2 but not 4, and
// a mask of 0 finds nothing.
static SqlStatement ofTypes (int types)                                { return SqlStatement (" AND (d.type1 & ?) <> 0", types); }

// An empty value gives an empty statement and so no restriction. The column becomes part of the
// SQL text, while the value is bound to the question mark.
static SqlStatement having (const char* column, const String& value)
{
    return value.isEmpty() ? SqlStatement() : SqlStatement (" AND d.").name (column).text (" = ?", value);
}

std::unique_ptr<KvBatchItems> KorvaneDB::GetTzDownloadedContents (int types, const String& type2, const String& type3)
{
    // The entry for all is turned into an empty text, which having leaves out. Trimming serves the
    // comparison alone; another value is passed on as it came.
    const auto software = having ("type2", type2.trim() == gAllSoftware ? String() : type2);
    const auto product = having ("type3", type3.trim() == gAllProduct ? String() : type3);
    return list (inFolder (TzDownloadParserContent::root).add (ofTypes (types)).add (software).add (product));
}

std::unique_ptr<KvBatchItems> KorvaneDB::GetTzDownloadFolderItems (const String& packageFile, const String& folderId)
{
    // The package file is tested as well, so a folder of the same id in another package adds
    // nothing. The folder's id also becomes the parentFolderId of each item.
    return list (inFolder (folderId).text (" AND d.qff_file_name = ?", packageFile), asDescribed, folderId);
}

std::unique_ptr<KvBatchItems> KorvaneDB::GetTzDContentsOnVolume (int types, const String& type2, const String& volume,
                                                                 const String& version, const StringArray& categories)
{
    // The volume's id serves twice, as the folder and as the VID of the contents. Training videos
    // are masked out. A StringArray gives an empty text for an index past its end, so with one
    // category only CatId is tested, and with none no category is.
    return list (inFolder (volume)
                     .add (ofTypes (types & ~trainingType))
                     .add (having ("type2", type2))
                     .add (having ("VID", volume))
                     .add (having ("Version", version))
                     .add (having ("CatId", categories[0]))
                     .add (having ("SubCatId", categories[1]))
                     .add (having ("SubSudCatId", categories[2])),
                 "d.rowid", volume);
}

std::unique_ptr<KvBatchItems> KorvaneDB::getContentsOnSearch (const String& words, int types)
{
    // Without words the list is empty rather than the whole catalog.
    return words.isEmpty() ? std::make_unique<KvBatchItems>() : list (sqlForKeys (words, "keywords").add (ofTypes (types)));
}

//---- Training videos

std::unique_ptr<KvBatchItems> KorvaneDB::GetTzTrainingContents (const String& software, const String& product)
{
    return GetTzDownloadedContents (trainingType, software, product);
}

static StringArray valuesOfVideos (const char* all, const char* column)
{
    // Grouping by the first result column gives each value once, and min (rowid) orders the values
    // by first appearance: rows with B, A, B give B, A. The entry for all is put in front
    // afterwards.
    auto values = KorvaneDB::textsOf (SqlStatement ("SELECT ").name (column).text (" FROM Tz_Download_Contents WHERE type1 = '16' GROUP BY "
                                                                                   "1 ORDER BY min (rowid)"));
    values.removeEmptyStrings();
    values.insert (0, all);
    return values;
}

StringArray KorvaneDB::GetSoftwareListForTzTraining()    { return valuesOfVideos (gAllSoftware, "type2"); }
StringArray KorvaneDB::GetProductListForTzTraining()     { return valuesOfVideos (gAllProduct, "type3"); }
