/*
 * Builds lists of volumes from the catalog's tables, for a product category, a group or given disc
 * ids. Many of the queries start from the text of volumes(), add their own condition, and turn
 * each row into a VolumeInfo with volumeIn. getVolumes and getInstalledVolumes take the same path
 * with different conditions on the state: volumesOf first, then the second identities if the
 * category has them, then the volumes of getTzDVolumes at the end.
 */
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacade.h>
#include <korvane3/data/state/LineRoles.h>

using juce::String;

// Each volume with its product, and the master disc that its preview disc belongs to.
static SqlStatement volumes()
{
    // Ends in an open WHERE, so a caller must add a condition. A volume without a product drops
    // out, one without a master disc stays. The subquery keeps it to one row for each volume: if
    // rows 4 and 9 of Master_disc_info name its preview disc, 9 is joined.
    return "SELECT v.*, p.productCategory, m.masterLableName, m.masterDiscId FROM All_Products_Table v "
           "JOIN Products_Schema_Table p ON p.productIdentifier = v.productIdentifier "
           "LEFT JOIN Master_disc_info m ON m.rowid = (SELECT max (rowid) FROM Master_disc_info WHERE previewDiscId = v.previewDiscId) "
           "WHERE ";
}

// Leaves the fields for the master disc alone; volumesOf fills those itself when it is asked to.
static VolumeInfo volumeIn (const SqlRow& row)
{
    VolumeInfo volume;
    volume.volumeName = row.text ("volumeName");
    volume.volumeDisplayName = row.text ("volumeDisplayName");
    volume.version = row.text ("version");
    volume.volumeType = row.text ("volumeType");
    volume.volumeNumber = row.integer ("volumeNumber");
    volume.previewDiscId = row.text ("previewDiscId");
    volume.productCategory = row.text ("productCategory");
    volume.catalogFolder = row.text ("catalogFolder");
    volume.productInfo = row.integer ("productInfo");
    volume.productGroupId = row.integer ("productGroupId");
    return volume;
}

// Volumes of other lines that "Moodbench" has too, under names, numbers and states of its own.
static void insertSecondIdentities (std::vector<VolumeInfo>& list, const SqlStatement& condition)
{
    // Number and state come from s, while v lends only name, version and type. The text ends in
    // AND, so there must be a condition; "1" is true for every row.
    SqlStatement statement ("SELECT s.*, v.volumeName, v.version, v.volumeType FROM Multi_Product_Line_Volumes s "
                            "JOIN All_Products_Table v ON v.previewDiscId = s.previewDiscId AND v.productInfo NOT IN (-1, -2) "
                            "WHERE s.productInfo <> -2 AND ");

    for (const auto row : KorvaneDB::select (statement.add (condition).text (" ORDER BY s.volumeNumber")))
    {
        auto volume = volumeIn (row);
        volume.productCategory = ProductNames::getProductNameOnProductType (LineRoles::secondHome);
        // Relies on the list being in order of volumeNumber, as volumesOf leaves it. A new 3 put
        // into 1, 3, 3, 5 lands before the 5, behind its equals. The place is looked up afresh for
        // each row, since an insert makes older iterators invalid.
        const auto next = std::find_if (list.begin(), list.end(),
                                        [&] (const VolumeInfo& v) { return v.volumeNumber > volume.volumeNumber; });
        list.insert (next, std::move (volume));
    }
}

static std::vector<VolumeInfo> volumesOf (const String& category, bool masterDiscs, int groupMask, const SqlStatement& state)
{
    // A mask of 0 takes all groups; any other takes those that share at least one bit with it. So
    // 6 takes the groups 2, 4 and 12, but not 8.
    auto statement = volumes().text ("p.productCategory = ?1 AND (?2 = 0 OR (v.productGroupId & ?2) <> 0) AND ", category, groupMask);
    std::vector<VolumeInfo> list;
    std::set<String> labels;

    for (const auto row : KorvaneDB::select (statement.add (state).text (" ORDER BY v.volumeNumber, v.rowid")))
    {
        auto& volume = list.emplace_back (volumeIn (row));

        if (masterDiscs)
        {
            volume.masterLabelName = row.text ("masterLableName");
            volume.masterDiscId = row.text ("masterDiscId");
            // Marks the first volume of each label, wherever the others follow: labels A, B, A
            // give true, true, false. An empty label never starts a group.
            volume.startsLabelGroup = volume.masterLabelName.isNotEmpty() && labels.insert (volume.masterLabelName).second;
        }
    }

    return list;
}

static void append (std::vector<VolumeInfo>& list, std::vector<VolumeInfo> others)
{
    std::move (others.begin(), others.end(), std::back_inserter (list));
}

std::vector<VolumeInfo> KorvaneDB::getVolumes (const String& category, bool masterDiscs, int groupMask)
{
    auto list = volumesOf (category, masterDiscs, groupMask, "v.productInfo NOT IN (-1, -2)");

    // This has to come before the append below: insertSecondIdentities places by number, and the
    // appended volumes are not sorted in.
    if (category == ProductNames::getProductNameOnProductType (LineRoles::secondHome))
        insertSecondIdentities (list, "1");

    append (list, getTzDVolumes (category));
    return list;
}

std::vector<VolumeInfo> KorvaneDB::getInstalledVolumes (const String& category, bool masterDiscs, int groupMask)
{
    // Narrower than getVolumes, which also takes state 0: the state must be above 0 and the option
    // 1 or 2. The second identities below are asked the same of their own state and option.
    auto list = volumesOf (category, masterDiscs, groupMask, "v.productInfo > 0 AND v.option IN (1, 2)");

    if (category == ProductNames::getProductNameOnProductType (LineRoles::secondHome))
        insertSecondIdentities (list, "s.productInfo > 0 AND s.option IN (1, 2)");

    append (list, getTzDVolumes (category));

    if (list.empty())
    {
        const auto* facade = KvDataModel::getInstance()->getCurrentFacade();
        juce::Logger::writeToLog ("No VolumeList Details found " + (facade != nullptr ? facade->getFacadeName() : String()));
    }

    return list;
}

std::vector<VolumeInfo> KorvaneDB::GetMasterDiscVolumes (const String& category, int group)
{
    std::vector<VolumeInfo> list;

    // One row for each label, with the smallest of its disc ids, which also gives the order: a
    // label on M3 and M1 is listed under M1. One shared bit with the group is enough.
    for (const auto row : select ("SELECT m.masterLableName, min (m.masterDiscId) AS disc FROM Master_disc_info m "
                                  "JOIN Products_Schema_Table p ON p.productIdentifier = m.productIdentifier "
                                  "WHERE p.productCategory = ? AND (m.productGroupId & ?) <> 0 GROUP BY m.masterLableName ORDER BY disc",
                                  category, group))
    {
        auto& volume = list.emplace_back();
        // No single volume stands behind such an entry, so the label serves as its name too, and
        // the version is a fixed "1".
        volume.volumeName = volume.volumeDisplayName = volume.masterLabelName = row.text (0);
        volume.masterDiscId = row.text (1);
        volume.version = "1";
        volume.productCategory = category;
        volume.productGroupId = group;
    }

    return list;
}

juce::StringArray KorvaneDB::GetMasterDiscVolumesOnProductGroupId (const String& label, int group)
{
    // Here a row must have all bits of the group, not just one: 6 takes rows of group 6 or 7, but
    // not 2.
    return textsOf ("SELECT previewDiscId FROM Master_disc_info WHERE masterLableName = ?1 AND (productGroupId & ?2) = ?2 ORDER BY rowid",
                    label, group);
}

std::vector<VolumeInfo> KorvaneDB::GetVolumeInfoOnPreviewDiscIds (const juce::StringArray& previewDiscIds)
{
    std::map<String, VolumeInfo> found;

    // Rows come by rising rowid and overwrite each other, so of several with one disc id the
    // newest row stays.
    for (const auto row : select (volumes().text ("v.previewDiscId IN ").values (previewDiscIds).text (" ORDER BY v.rowid")))
        found[row.text ("previewDiscId")] = volumeIn (row);

    std::vector<VolumeInfo> list;

    // Goes through the ids and not the map, so the result keeps the caller's order. Unknown ids
    // are left out, and an id given twice is listed twice.
    for (const auto& id : previewDiscIds)
        if (const auto volume = found.find (id); volume != found.end())
            list.push_back (volume->second);

    return list;
}

std::vector<ContentInformation> KorvaneDB::GetAllTzFontVolumes()
{
    std::vector<ContentInformation> list;

    // Volumes that aren't installed are listed too, as only the states -1 and -2 are shut out.
    for (const auto row : select (volumes().text ("p.productCategory = ? AND v.productInfo NOT IN (-1, -2) ORDER BY v.rowid",
                                                  ProductNames::getProductNameOnProductType (LineRoles::fonts))))
    {
        auto& volume = list.emplace_back();
        volume.productIdentifier = row.integer ("productIdentifier");
        volume.volumeIdentifier = row.integer ("volumeIdentifier");
        volume.volumeName = row.text ("volumeName");
        volume.version = row.text ("version");
        volume.catalogFolder = row.text ("catalogFolder");
    }

    return list;
}

int KorvaneDB::GetNumOfProductsOnProductGroupId (int group, ProductTypes type, bool installed)
{
    const auto category = ProductNames::getProductNameOnProductType (type);
    auto statement = volumes().text ("p.productCategory = ? AND (v.productGroupId & ?) <> 0 AND ", category, group);
    // Counts rows, so two versions of a volume count as two. Installed means state 1 or 3 here,
    // and the option isn't asked.
    return (int) select (statement.add (installed ? SqlStatement ("v.productInfo IN (1, 3)") : "v.productInfo NOT IN (-1, -2)")).size();
}

bool KorvaneDB::IsVolInstalledForProd (const String& category, const String& newProductName)
{
    // A product named like its category, in any case, is looked up as the empty name, and ifnull
    // lets a missing name count as empty as well.
    return exists (volumes().text ("p.productCategory = ? AND v.productInfo IN (1, 3) AND ifnull (v.newProductName, '') = ?", category,
                                   newProductName.equalsIgnoreCase (category) ? String() : newProductName));
}

bool KorvaneDB::IsMultiProductLineVolume (const String& previewDiscId)    { return GetMultiProductLineVolume (previewDiscId).has_value(); }

std::optional<VolumeInfo> KorvaneDB::GetMultiProductLineVolume (const String& previewDiscId)
{
    // Reads this table alone, without the join by which insertSecondIdentities gets name, version
    // and type.
    const auto rows = select ("SELECT * FROM Multi_Product_Line_Volumes WHERE previewDiscId = ?", previewDiscId);
    return rows.isEmpty() ? std::nullopt : std::optional (volumeIn (rows.last()));
}
