/*
 * Tells which volumes the user has and where their previews lie, and moves volumes between the
 * states of owning. Ownership is the productInfo column of All_Products_Table, where these queries
 * take 1 and 3 as the user's own; installed downloads come from Tz_Download_Contents. Adding,
 * updating and removing a volume go through store, which settles waiting jobs and notes the drive
 * before it writes folder, option and state in one transaction. The state before has to be read
 * ahead of that, because the new one is worked out from it.
 */
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <platform/desktop/BegunJob.h>
#include <toolkit/ForeignName.h>

using namespace KorvaneDB;
using juce::File;
using juce::String;

static std::vector<MyProductData> installedVolumes()
{
    // The subquery picks the newest Master_disc_info record of a disc; a plain join would bring
    // the volume once for each such record. LEFT JOIN keeps the volumes that have none.
    const auto rows = select ("SELECT v.*, p.productCategory, p.productDisplayName, m.masterLableName, m.masterDiscId FROM "
                              "All_Products_Table v JOIN Products_Schema_Table p ON p.productIdentifier = v.productIdentifier "
                              "LEFT JOIN Master_disc_info m ON m.rowid = (SELECT max (rowid) FROM Master_disc_info WHERE previewDiscId = "
                              "v.previewDiscId) WHERE v.productInfo IN (1, 3) ORDER BY v.productIdentifier, v.volumeNumber, v.rowid");
    std::vector<MyProductData> volumes;
    std::set<String> labels;

    for (const auto row : rows)
    {
        auto& volume = volumes.emplace_back();
        volume.productIdentifier = row.integer ("productIdentifier");
        volume.productName = row.text ("productCategory");
        volume.productDisplayName = row.text ("productDisplayName");
        volume.volumeName = row.text ("volumeName");
        volume.volumeDisplayName = row.text ("volumeDisplayName");
        volume.volumeType = row.text ("volumeType");
        volume.version = row.text ("version");
        volume.option = (PlayOption) row.integer ("option");
        volume.catalogFolder = row.text ("catalogFolder");
        volume.previewDiscId = row.text ("previewDiscId");
        volume.libraryDiscId = row.text ("masterDiscId");
        volume.libraryVolumeName = row.text ("masterLableName");
        // True for the first volume of each label. The left side keeps empty names out of the set,
        // so labels A, A, none, B give true, false, false, true. This relies on the order of the
        // rows.
        volume.startsLabelGroup = volume.libraryVolumeName.isNotEmpty() && labels.insert (volume.libraryVolumeName).second;
        volume.volumeNumber = row.integer ("volumeNumber");
        volume.installationType = kInstallLow;
        volume.productGroupId = row.integer ("productGroupId");
        volume.totalPreviewSize = row.decimal ("totalPreviewSize");
        volume.totalSourceSize = row.decimal ("totalSourceSize");
    }

    return volumes;
}

static std::vector<MyProductData> downloadedVolumes()
{
    const auto rows = select ("SELECT d.*, p.productCategory, p.productDisplayName FROM Tz_Download_Contents d "
                              "JOIN Products_Schema_Table p ON p.productIdentifier = d.PID "
                              "WHERE d.PID > 0 AND d.isInstalled = 1 GROUP BY d.VID, d.Version, d.PID ORDER BY min (d.rowid)");
    std::vector<MyProductData> volumes;

    for (const auto row : rows)
    {
        auto& volume = volumes.emplace_back();
        volume.productIdentifier = row.integer ("PID");
        volume.productName = row.text ("productCategory");
        volume.productDisplayName = row.text ("productDisplayName");
        volume.volumeName = row.text ("VID");
        volume.volumeDisplayName = row.text ("VDName");
        volume.volumeType = row.text ("VType");
        volume.version = row.text ("Version");
        volume.option = kPreviewsInstalled;
        volume.catalogFolder = row.text ("source_folder_path") + "/" + row.text ("qff_file_name");
        volume.volumeNumber = row.integer ("VNum");
        volume.installationType = kInstallLow;
        volume.isDownloaded = true;
    }

    return volumes;
}

std::vector<MyProductData> MyProductsDB::getMyProducts()
{
    auto volumes = installedVolumes();
    auto downloaded = downloadedVolumes();
    std::move (downloaded.begin(), downloaded.end(), std::back_inserter (volumes));
    // The installed volumes were put in first and the sort is stable, so where product and number
    // are the same, the installed volume stays ahead of the downloaded one.
    std::stable_sort (volumes.begin(), volumes.end(), [] (const MyProductData& a, const MyProductData& b)
                      { return std::tie (a.productIdentifier, a.volumeNumber) < std::tie (b.productIdentifier, b.volumeNumber); });
    return volumes;
}

// Rows of templates sort first, then the rowid decides, so the last row is the newest that is no
// template. With a volume in row 5 and a template in row 9, the order is 9, 5 and row 5 is taken.
// Only name, version, option and folder are filled in the result.
std::optional<MyProductData> MyProductsDB::getMyProduct (const String& name)
{
    // The last one counts. Templates may be called like any volume.
    const auto rows = select ("SELECT version, option, catalogFolder FROM All_Products_Table WHERE volumeName = ? AND productInfo IN (1, 3) "
                              "ORDER BY NOT EXISTS (SELECT 1 FROM Tz_Download_Contents WHERE qff_file_name = previewDiscId || "
                              "'.tzproject'), rowid", name);

    if (rows.isEmpty())
        return {};

    MyProductData volume;
    volume.volumeName = name;
    volume.version = rows.last().text (0);
    volume.option = (PlayOption) rows.last().integer (1);
    volume.catalogFolder = rows.last().text (2);
    return volume;
}

bool MyProductsDB::isMyProduct (const String& volume, const String& version)    { return isVolumeInstalled (volume, version); }

bool MyProductsDB::isMyProduct (juce::StringArray& previewDiscIds)
{
    SqlStatement statement ("SELECT previewDiscId FROM All_Products_Table WHERE productInfo IN (1, 3) AND previewDiscId IN ");
    const auto owned = textsOf (statement.values (previewDiscIds));

    // From the end, so that a removal doesn't move the entries still to be checked.
    for (int i = previewDiscIds.size(); --i >= 0;)
        if (! owned.contains (previewDiscIds[i]))
            previewDiscIds.remove (i);

    return ! previewDiscIds.isEmpty();
}

void MyProductsDB::getPreviewLocation (const String& volume, const String& version, String& catalogFolder, PlayOption& option)
{
    // The comparison in ORDER BY gives 0 or 1, so the user's own row comes last and is read. If
    // there is none, the newest other row still answers.
    const auto rows = select ("SELECT catalogFolder, option FROM All_Products_Table WHERE volumeName = ? AND version = ? ORDER BY "
                              "productInfo IN (1, 3), rowid", volume, version);

    if (rows.isEmpty())
        return;

    catalogFolder = rows.last().text (0);
    option = (PlayOption) rows.last().integer (1);
}

void MyProductsDB::findPreviews (const String& volume, const String& version, String& catalogFolder, PlayOption& option)
{
    // A version that is here and not superseded is used as asked. Otherwise the owned one of that
    // name takes over: for 1.0, superseded by an owned 2.0, the location of 2.0 is returned. If
    // none is owned, the version asked for is tried.
    const bool isHere = isVolumeVersionAvailable (volume, version) && getQuilloraVolumeState (volume, version) != kVolumeSuperseded;
    const auto other = isHere ? std::nullopt : getMyProduct (volume);
    getPreviewLocation (volume, other ? other->version : version, catalogFolder, option);
}

// Ownership ----------------------------------------------------------------------------------------------------------

// Lines whose layers can be looked at without owning the volume.
static bool showsLayers (const String& category)
{
    const auto& line = ProductLine::named (category);
    return line.kind == ItemKind::layeredPicture && line.store.layerPreviews != nullptr;
}

static bool hasPreviews (VolumeState state)    { return state == kVolumeOwned || state == kVolumeWithPreviews; }

// The argument must be the state from before any change: a layered volume that was merely
// catalogued becomes kVolumeWithoutPreviews, while one at kVolumeWithPreviews becomes
// kVolumeOwned.
static VolumeState ownedState (const String& category, VolumeState before)
{
    return showsLayers (category) && ! hasPreviews (before) ? kVolumeWithoutPreviews : kVolumeOwned;
}

// Several discs may bring a volume of this name and version. If the record doesn't say which is meant, it is the one that the user has.
static int findIdentifier (const MyProductData& volume)
{
    // The sort keys go by weight: a row of the record's disc outranks an owned row, and an owned
    // row outranks a newer one.
    return integerOf ("SELECT volumeIdentifier FROM All_Products_Table WHERE volumeName = ? AND version = ? ORDER BY previewDiscId = ?, "
                      "productInfo IN (1, 3), rowid", volume.volumeName, volume.version, volume.previewDiscId);
}

void MyProductsDB::keepAwaited (const String& folder)
{
    // juce::File expects an absolute path. Anything else becomes an empty File, which the test
    // below lets match no job.
    const juce::File place (juce::File::isAbsolutePath (folder) ? folder : juce::String());
    desktop::BegunJob::settle (awaitingDrive, [&] (auto& note)
    {
        return place != juce::File() && desktop::isSamePlace (juce::File (note[1]), note[2], place);
    });
}

// Its textures, presets or templates for hosts, which lie in no folder that is called like its disc.
void MyProductsDB::keepAwaitedExtras (const String& previewDiscId)
{
    desktop::BegunJob::settle (awaitingDrive, [&] (auto& note)
    {
        // note[0] is the disc's id and note[1] the path of the job. Paths that end in the id
        // itself are passed over here, because keepAwaited finds those by place.
        return note[0] == previewDiscId && juce::File (note[1]).getFileName() != previewDiscId;
    });
}

// Its backup can have the same name or place, and isn't the volume.
void MyProductsDB::noteDriveOf (const MyProductData& volume, desktop::Drive drive)
{
    const juce::File folder (juce::File::isAbsolutePath (volume.catalogFolder) ? volume.catalogFolder : juce::String());

    if (folder != juce::File() && desktop::isOnDriveOfItsOwn (folder) && folder.isDirectory())
        desktop::noteDriveOf (folder, drive);
}

// Templates are looked for beside the folder of their volume, so they go with it.
static bool store (int identifier, const MyProductData& volume, VolumeState state)
{
    // Settled before the catalog says that the volume is in use there, so that no waiting job
    // removes previews to which the row already points.
    MyProductsDB::keepAwaited (volume.catalogFolder);

    MyProductsDB::noteDriveOf (volume, desktop::Drive::inUse);

    // For a volume without previews, or one being removed, the jobs for the extras go on waiting.
    // The id is read from the row, as the record may lack it.
    if (state == kVolumeOwned)
        MyProductsDB::keepAwaitedExtras (textOf ("SELECT previewDiscId FROM All_Products_Table WHERE volumeIdentifier = ?", identifier));

    // The row and the folder of its templates change together or not at all. For disc AB12 in
    // /Vol/Sets/AB12, the rows of AB12.tzproject get /Vol/Sets. An empty or relative folder leaves
    // the templates' path as it is.
    return Databasefunc::Instance()->inTransaction ([&]
    {
        return execute ("UPDATE All_Products_Table SET catalogFolder = ?, option = ?, productInfo = ? WHERE volumeIdentifier = ?",
                        volume.catalogFolder, volume.option, state, identifier)
                && (! juce::File::isAbsolutePath (volume.catalogFolder)
                     || execute ("UPDATE Tz_Download_Contents SET source_folder_path = ? WHERE qff_file_name = "
                                 "(SELECT previewDiscId || '.tzproject' FROM All_Products_Table WHERE volumeIdentifier = ?)",
                                 juce::File (volume.catalogFolder).getParentDirectory().getFullPathName(), identifier));
    });
}

bool MyProductsDB::addMyProduct (const MyProductData& volume, const String& category)
{
    return Databasefunc::Instance()->inTransaction ([&]
    {
        // Read before the first update, which marks rows of this name as superseded. Afterwards
        // ownedState would take a layered volume that had its previews for one without them.
        const auto before = getQuilloraVolumeState (volume.volumeName, volume.version);
        const auto identifier = findIdentifier (volume);

        // The chain stops at the first step that fails. Superseding comes ahead of store because
        // it can also hit the row that is meant, which store then raises again with its new folder
        // and option. In an owned row that is superseded, option 2 is kept and option 1 becomes 0.
        return isVolumeVersionAvailable (volume.volumeName, volume.version)
                // Of its own line: templates, for one, can be called like any volume, and also like those of another package. What played
                // from elsewhere can come back there.
                && execute ("UPDATE All_Products_Table SET productInfo = ?, option = CASE WHEN productInfo IN (-1, 1, 3) AND option > 1 "
                            "THEN option ELSE 0 END, catalogFolder = '' WHERE volumeName = ? AND "
                            "productIdentifier = (SELECT productIdentifier FROM All_Products_Table WHERE volumeIdentifier = ?) AND "
                            "NOT EXISTS (SELECT 1 FROM Tz_Download_Contents WHERE qff_file_name = previewDiscId || '.tzproject')",
                            kVolumeSuperseded, volume.volumeName, identifier)
                && store (identifier, volume, ownedState (category, before))
                // The tree shows only lines that have something installed.
                && execute ("UPDATE Products_Schema_Table SET productState = ? WHERE productIdentifier IN "
                            "(SELECT productIdentifier FROM All_Products_Table WHERE volumeName = ?)", kSomethingInstalled,
                            volume.volumeName);
    });
}

// Other versions of the name and the state of the line stay untouched, in contrast to
// addMyProduct.
bool MyProductsDB::updateMyProduct (const MyProductData& volume)
{
    const auto category = getProdDetailOnVolume (volume.volumeName, volume.version).category;
    return store (findIdentifier (volume), volume, ownedState (category, getQuilloraVolumeState (volume.volumeName, volume.version)));
}

// The row stays in the catalog and gets the folder and option of the record passed in. A layered
// volume with previews goes back to kVolumeWithPreviews, so that its layers can still be looked
// at.
bool MyProductsDB::removeMyProduct (const MyProductData& volume)
{
    const bool staysVisible = showsLayers (getProdDetailOnVolume (volume.volumeName, volume.version).category)
                               && hasPreviews (getQuilloraVolumeState (volume.volumeName, volume.version));
    return store (findIdentifier (volume), volume, staysVisible ? kVolumeWithPreviews : kVolumeCatalogued);
}

bool MyProductsDB::IsMultiProductLineVolumeIsInUse (const String& previewDiscId, const String& name)
{
    const auto identity = GetMultiProductLineVolume (previewDiscId);

    if (identity.has_value() && identity->productInfo == kVolumeCatalogued)
        if (auto volume = getMyProduct (name))
        {
            // getMyProduct leaves the disc id empty, but the update finds its row by it.
            volume->previewDiscId = previewDiscId;
            UpdateMultiProductLineVolume (*volume, kVolumeOwned);
        }

    return ! identity.has_value() || identity->productInfo != kVolumeDownloaded;
}

void MyProductsDB::UpdateMultiProductLineVolume (const MyProductData& volume, VolumeState state)
{
    execute ("UPDATE Multi_Product_Line_Volumes SET catalogFolder = ?, option = ?, productInfo = ? WHERE previewDiscId = ?",
             volume.catalogFolder, volume.option, state, volume.previewDiscId);
    Databasefunc::closeUnlessInTransaction();
}

// --------------------------------------------------------------------------------------------------------------------

std::optional<String> MyProductsDB::IsProductForSale (const String& category, const String& volume, const String& version)
{
    const auto rows = select ("SELECT message FROM Messages_Table WHERE productName = ? AND volumeName = ? AND version = ?", category,
                              volume, version);
    // A row with an empty message still counts, so callers must ask whether there is a value, not
    // whether the text is empty.
    return rows.isEmpty() ? std::nullopt : std::optional (rows.last().text (0));
}

// An unknown volume leaves the folder empty, which is no absolute path, so the result is empty
// too. With folder /Vol/AB12 and item X7, a volume numbered 1 gives /Vol/AB12/Vectors/X7.ai, and
// others give /Vol/AB12/ with the slash.
String MyProductsDB::GetSourcePathForProject (const String& category, const String& volume, const String& version, const String& contentId)
{
    String folder;
    PlayOption option {};
    getPreviewLocation (volume, version, folder, option);

    if (! File::isAbsolutePath (folder) || ! ProductLine::named (category).install.manyDiscs)
        return {};

    // The item's name may come from a stranger's project.
    return KorvaneDB::getVolNumberOnVolume (volume) == 1
               ? ForeignName (contentId + ".ai").in (File (folder).getChildFile ("Vectors")).getFullPathName() : folder + "/";
}
