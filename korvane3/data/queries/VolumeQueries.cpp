/*
 * Answers questions about single volumes and changes their rows in All_Products_Table. A volume is
 * named either by name and version or by the id of its preview disc, and several rows may fit.
 * Lookups of a value therefore sort the row that is meant to the end and read the last one, while
 * the yes or no questions only ask whether a fitting row exists. Nearly everything turns on
 * productInfo, the state of the volume, which the functions for changes move from one value to
 * another.
 */
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/LineRoles.h>

using juce::String;
using juce::StringArray;
using juce::StringPairArray;

// Since the last row counts. A stranger's disc may bring a volume of the same name and version: the one that the user has stays meant.
static constexpr char inOrder[] = " ORDER BY productInfo IN (1, 3), rowid";

// An installed row sorts last, whatever its age: of row 5 in state 1 and row 8 in state 0, row 5
// is read. The column goes in through name(), since SQL can't take a column's name as a bound
// value.
static SqlStatement column (const char* name, const String& volume, const String& version)
{
    return SqlStatement ("SELECT ").name (name).text (" FROM All_Products_Table WHERE volumeName = ? AND version = ?", volume, version)
        .text (inOrder);
}

// By disc id only the age counts: the highest rowid is read, in whatever state it is.
static SqlStatement column (const char* name, const String& previewDiscId)
{
    return SqlStatement ("SELECT ").name (name).text (" FROM All_Products_Table WHERE previewDiscId = ? ORDER BY rowid", previewDiscId);
}

bool KorvaneDB::isVolumeValid (const String& volume)    { return exists ("SELECT 1 FROM All_Products_Table WHERE volumeName = ?", volume); }

bool KorvaneDB::isVolumeVersionAvailable (const String& volume, const String& version)
{
    // Any state will do, even -1 or -2; the column only gives the query something to select.
    return exists (column ("productInfo", volume, version));
}

bool KorvaneDB::isVolumeInstalled (const String& volume, const String& version)
{
    // Installed is state 1 or 3. isVolumeInUse is wider and takes 0 and 2 too, isPreviewsInstalled
    // is narrower and takes 1 alone, so a volume in state 3 is installed without its previews.
    return exists ("SELECT 1 FROM All_Products_Table WHERE volumeName = ? AND version = ? AND productInfo IN (1, 3)", volume, version);
}

bool KorvaneDB::isVolumeInUse (const String& volume, const String& version)
{
    return exists ("SELECT 1 FROM All_Products_Table WHERE volumeName = ? AND version = ? AND productInfo NOT IN (-1, -2)",
                   volume, version);
}

bool KorvaneDB::isPreviewsInstalled (const String& volume, const String& version)
{
    return exists ("SELECT 1 FROM All_Products_Table WHERE volumeName = ? AND version = ? AND productInfo = 1", volume, version);
}

VolumeState KorvaneDB::getQuilloraVolumeState (const String& volume, const String& version)
{
    // An unknown volume gives 0, which is also a state that rows have. Ask
    // isVolumeVersionAvailable to tell the two apart.
    return (VolumeState) integerOf (column ("productInfo", volume, version));
}

// Any version will do. An installed row wins first, then one with a number other than 0, then the
// newest: among rows that aren't installed, number 12 beats a later 0.
int KorvaneDB::getVolNumberOnVolume (const String& volume)
{
    // Templates may be called like any volume, and have none.
    return integerOf ("SELECT volumeNumber FROM All_Products_Table WHERE volumeName = ? ORDER BY productInfo IN (1, 3), CAST (volumeNumber "
                      "AS INTEGER) <> 0, rowid", volume);
}

String KorvaneDB::getKTLVolumeType (const String& volume, const String& version)
{
    return textOf (column ("volumeType", volume, version));
}

int KorvaneDB::GetInstalledPreviewsType (const String& volume, const String& version)
{
    return integerOf (column ("installedPreviewsType", volume, version));
}

KorvaneDB::ProductOfVolume KorvaneDB::getProdDetailOnVolume (const String& volume, const String& version)
{
    // The LEFT JOIN keeps a volume whose product is unknown, so its disc id is still returned,
    // beside an empty category.
    const auto rows = select ("SELECT p.productCategory, v.previewDiscId FROM All_Products_Table v "
                              "LEFT JOIN Products_Schema_Table p ON p.productIdentifier = v.productIdentifier "
                              "WHERE v.volumeName = ? AND v.version = ? ORDER BY v.productInfo IN (1, 3), v.rowid", volume, version);
    return { rows.last().text (0), rows.last().text (1) };
}

KorvaneDB::VolumeVersion KorvaneDB::getVolumeAndVerForPreviewDiscID (const String& previewDiscId)
{
    const auto rows = select ("SELECT volumeName, version FROM All_Products_Table WHERE previewDiscId = ? ORDER BY rowid", previewDiscId);
    return { rows.last().text (0), rows.last().text (1) };
}

KorvaneDB::VolumeSize KorvaneDB::getTotalPreviewAndSourceSize (const String& previewDiscId)
{
    constexpr int megabyte = 1 << 20;
    const auto rows = select ("SELECT totalPreviewSize, totalSourceSize FROM All_Products_Table WHERE previewDiscId = ? ORDER BY rowid",
                              previewDiscId);
    // The table holds megabytes with decimals. Multiplying before the cast keeps the fraction: 1.5
    // becomes 1572864 bytes, where casting first would give 1048576.
    return { (juce::int64) (rows.last().decimal (0) * megabyte), (juce::int64) (rows.last().decimal (1) * megabyte) };
}

String KorvaneDB::GetNewProdNameForDiscId (const String& previewDiscId)    { return textOf (column ("newProductName", previewDiscId)); }

bool KorvaneDB::comesWithoutDisc (const String& discId, const String& volume)
{
    // A missing newProductName is NULL, for which <> is not true, so it counts like an empty one.
    return exists ("SELECT 1 FROM All_Products_Table WHERE previewDiscId = ? AND volumeName = ? AND newProductName <> ''", discId, volume);
}

std::optional<String> KorvaneDB::isPreviewDiscExists (const String& discId)
{
    // A volume's disc is tried first, and the id is taken for a master disc only if that gives no
    // product above 0.
    const auto volume = select (column ("productIdentifier", discId));
    auto product = volume.last().integer (0);

    if (product <= 0)
        product = integerOf ("SELECT productIdentifier FROM Master_disc_info WHERE masterDiscId = ? ORDER BY rowid", discId);

    if (product > 0)
        return textOf ("SELECT productCategory FROM Products_Schema_Table WHERE productIdentifier = ?", product);

    // A volume that is known but has no product gives an empty text, so callers can tell it from
    // an id that isn't found at all.
    return volume.isEmpty() ? std::nullopt : std::optional (String());
}

static void readAttributes (StringPairArray& values, const SqlStatement& condition)
{
    SqlStatement columns;

    // The keys become the columns in their own order, so column i of the row belongs to key i when
    // the values are written back below.
    for (const auto& column : values.getAllKeys())
        columns.add (columns.isEmpty() ? SqlStatement() : ", ").name (column.toStdString());

    // Without keys the statement would have no columns and would not be valid SQL.
    if (columns.isEmpty())
        return;

    auto statement = SqlStatement ("SELECT ").add (columns).text (" FROM All_Products_Table WHERE ").add (condition);
    const auto rows = KorvaneDB::select (statement.text (inOrder));

    // If no row fits, the values keep what the caller put in, which can serve as defaults.
    if (! rows.isEmpty())
        for (int i = 0; i < values.size(); ++i)
            values.set (values.getAllKeys()[i], rows.last().text (i));
}

void KorvaneDB::GetVolumeAttributes (const String& volume, const String& version, StringPairArray& values)
{
    readAttributes (values, SqlStatement ("volumeName = ? AND version = ?", volume, version));
}

void KorvaneDB::GetVolumeAttributes (const String& previewDiscId, StringPairArray& values)
{
    readAttributes (values, SqlStatement ("previewDiscId = ?", previewDiscId));
}

// Changes --------------------------------------------------------------------------------------------------------------

void KorvaneDB::SetVolumeState (const String& previewDiscId, VolumeState state)
{
    execute ("UPDATE All_Products_Table SET productInfo = ? WHERE previewDiscId = ?", state, previewDiscId);
    Databasefunc::closeUnlessInTransaction();
}

void KorvaneDB::SetVolumeState (const String& volume, const String& previewDiscId)
{
    // Versions share the name, so one of them in state 0 or above is enough to leave the disc as
    // it is. Mind the order of the arguments: the disc id comes second here, but first in the
    // overload that this calls.
    if (! exists ("SELECT 1 FROM All_Products_Table WHERE volumeName = ? AND productInfo >= 0", volume))
        SetVolumeState (previewDiscId, kVolumeCatalogued);
}

// Takes the keys as column names, like GetVolumeAttributes, so values read there can be changed
// and handed back here.
void KorvaneDB::SetVolumeAttributes (const String& previewDiscId, const StringPairArray& values)
{
    InsertItems items;

    for (const auto& column : values.getAllKeys())
        items.push_back ({ column.toStdString(), values[column] });

    Databasefunc::Instance()->UpdateRecordW ("All_Products_Table", items, { { "previewDiscId", previewDiscId } });
    Databasefunc::closeUnlessInTransaction();
}

void KorvaneDB::UpdateInstalledPreviewsType (const String& volume, const String& version, int type)
{
    execute ("UPDATE All_Products_Table SET installedPreviewsType = ? WHERE volumeName = ? AND version = ?", type, volume, version);
}

void KorvaneDB::updateQuilloraVolumeState (const String& volume, const String& version)
{
    const auto name = volume.trim();

    Databasefunc::Instance()->inTransaction ([&]
    {
        // Moves state 0 to 2 and state 3 to 1. The first step takes one version, or all of them if
        // the version is empty, since ? IN ('', version) is then true; the second goes by the name
        // alone. No row is moved twice, as neither step makes a state that the other looks for.
        return execute ("UPDATE All_Products_Table SET productInfo = 2 WHERE volumeName = ? AND productInfo = 0 AND ? IN ('', version)",
                        name, version)
                && execute ("UPDATE All_Products_Table SET productInfo = 1 WHERE volumeName = ? AND productInfo = 3", name);
    });
    Databasefunc::closeUnlessInTransaction();
}

void KorvaneDB::upgradeNWX3Version()
{
    // Takes version 1 out of use and puts version 2 at 0, whatever their states were.
    // SetVolumeInstallationState then asks for version 2, as isVolumeInUse no longer holds for
    // version 1.
    execute ("UPDATE All_Products_Table SET productInfo = CASE version WHEN '1' THEN -1 ELSE 0 END "
             "WHERE volumeName = ? AND version IN ('1', '2')", "Noisewell III");
}

void KorvaneDB::SetVolumeInstallationState (const String& category)
{
    // An empty category means that any may have changed. One of another line can't affect these
    // volumes, so the flags stay as they are.
    if (category.isNotEmpty() && category != ProductNames::getProductNameOnProductType (LineRoles::soundEffects))
        return;

    auto& state = *KvStateManager::getInstance();
    state.nwxTwoInstalled   = isVolumeInstalled ("Noisewell II", "1");
    // Only one version counts: version 1 as long as it is in use, even if it isn't installed, and
    // otherwise version 2.
    state.nwxThreeInstalled = isVolumeInstalled ("Noisewell III", isVolumeInUse ("Noisewell III", "1") ? "1" : "2");
    state.nwxFourInstalled  = isVolumeInstalled ("Noisewell IV", "1");
}

bool KorvaneDB::updateDBWithNewCatalogLocation (const String& oldFolder, const String& newFolder)
{
    auto& database = *Databasefunc::Instance();
    // With the slash at its end "/Discs/A" matches "/Discs/A/V1" but not its neighbour
    // "/Discs/AB".
    const auto below = oldFolder + "/";
    const auto volumes = database.Select ("SELECT volumeIdentifier, catalogFolder, previewDiscId || '.tzproject' FROM All_Products_Table "
                                          "WHERE productInfo IN (1, 3)");

    // If the volumes can't be read, nothing is begun. Inside, the first update that fails ends the
    // work with false.
    return ! volumes.failed() && database.inTransaction ([&]
    {
        for (const auto volume : volumes)
            if (const auto folder = volume.text (1); folder == oldFolder || folder.startsWith (below))
            {
                // From "/Old" to "/New", "/Old/V1" becomes "/New/V1" and "/Old" itself "/New". The
                // new folder has to be an absolute path, as juce::File expects. The template of
                // "/New/V1" then gets "/New" as its folder.
                const juce::File now (newFolder + folder.substring (oldFolder.length()));

                // Templates are looked for beside the folder of their volume.
                if (! execute ("UPDATE All_Products_Table SET catalogFolder = ? WHERE volumeIdentifier = ?", now.getFullPathName(),
                               volume.integer (0))
                     || ! execute ("UPDATE Tz_Download_Contents SET source_folder_path = ? WHERE qff_file_name = ?",
                                   now.getParentDirectory().getFullPathName(), volume.text (2)))
                    return false;
            }

        // Moves the other downloads in the same way: for "/Old/T" substr starts at character 5 and
        // gives "/T", which goes behind the new folder. Comparing with substr instead of LIKE
        // keeps % and _ in folder names from acting as wildcards, and upper and lower case apart.
        return execute ("UPDATE Tz_Download_Contents SET source_folder_path = ?1 || substr (source_folder_path, length (?2) + 1) "
                        "WHERE source_folder_path = ?2 OR substr (source_folder_path, 1, length (?3)) = ?3", newFolder, oldFolder, below);
    });
}
