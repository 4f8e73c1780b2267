// What records and data model ask of the catalog.
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/KnownEditions.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/queries/VolumesAskedOnce.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProgramFolders.h>
#include <platform/WorkTime.h>
#include <toolkit/ForeignName.h>

using juce::String;

// There are three sources, tried in this order: the package that a container item came from, the
// catalog folder for downloads outside of projects, and the records of volumes. The last can leave
// both arguments as they were, so callers set them beforehand.
void KvProductData::getPreviewsInstallPath (String& path, PlayOption& play) const
{
    if (isFromContainer())
    {
        // The previews lie beside the package, in a folder of the same name without the extension:
        // AB12.tzproject leads to AB12.
        path = KorvaneDB::findPackage (qffFileName).withFileExtension ({}).getFullPathName();
        play = kPreviewsInstalled;
    }
    else if (isDownloadedContent && kindOf (KvDataModel::getInstance()->getCurrentViewedProduct()) != ItemKind::project)
    {
        path = ForeignName (volumeName).in (juce::File (Utilities::getDefaultKorvane3CatalogPath())).getFullPathName();
        play = kPreviewsInstalled;
    }
    else
    {
        MyProductsDB::findPreviews (volumeName, volumeVersion, path, play);
    }
}

String KvProductData::getPreviewSuffix() const
{
    // The record's own suffix spares the query. The usual one has to do when the catalog knows
    // none either.
    if (previewSuffix.isNotEmpty())
        return previewSuffix;

    const auto suffix = KorvaneDB::getPreviewSuffixOnVolumeAndVersion (volumeName, volumeVersion);
    return suffix.isNotEmpty() ? suffix : String (getUsualPreviewSuffix());
}

// Each thread has its own, so the answers need no lock. While it is null nothing is remembered,
// and each question goes to the catalog.
thread_local VolumesAskedOnce* VolumesAskedOnce::current = nullptr;

// Where the catalog names none for the volume or the item, the name has to do.
static bool hasVolumeOfDisc (const String& volume, const String& discId)
{
    // Three ways to be true: the volume lists this disc, no disc is asked for, or the volume has
    // no disc with an id. A volume that lists only D1 is thus refused for D2, while one that lists
    // none is accepted.
    return KorvaneDB::exists ("SELECT 1 FROM All_Products_Table v WHERE v.volumeName = ? AND (? IN (SELECT c.discId FROM Category_Info_Table c "
                              "WHERE c.volumeIdentifier = v.volumeIdentifier) OR ? = '' OR NOT EXISTS (SELECT 1 FROM Category_Info_Table c "
                              "WHERE c.volumeIdentifier = v.volumeIdentifier AND c.discId != ''))", volume, discId, discId);
}

bool VolumesAskedOnce::isVolumeOfDisc (const String& volume, const String& discId)
{
    if (current == nullptr)
        return hasVolumeOfDisc (volume, discId);

    // Whether the entry is new decides, not its value, so that a remembered false isn't asked for
    // again.
    const auto [known, isNew] = current->ofDiscs.try_emplace ({ volume, discId });

    if (isNew)
        known->second = hasVolumeOfDisc (volume, discId);

    return known->second;
}

static String findVersionHere (const String& volume, const String& version)
{
    // For 1.0 with only 2.0 owned, the answer is 2.0. If the version is here, or no version of the
    // name is owned, it comes back unchanged.
    const auto here = KorvaneDB::isVolumeVersionAvailable (volume, version) ? std::nullopt : MyProductsDB::getMyProduct (volume);
    return here ? here->version : version;
}

String VolumesAskedOnce::findVersion (const String& volume, const String& version)
{
    if (current == nullptr)
        return findVersionHere (volume, version);

    const auto [known, isNew] = current->versions.try_emplace ({ volume, version });

    if (isNew)
        known->second = findVersionHere (volume, version);

    return known->second;
}

// A stranger's disc may name the one that the item lies on, but hardly the item. A disc has thousands: the item is looked up first. It can
// have several volumes, too: one that lists others there isn't that of an item which isn't among them.
static String findVolumeWith (const String& itemId, const String& discId)
{
    // SQLite keeps the order of the tables in a CROSS JOIN, which makes it start from the few rows
    // of the item. An owned volume sorts last. The second query goes by the disc alone, and takes
    // just contents for which no items are listed.
    const auto volume = KorvaneDB::textOf ("SELECT v.volumeName FROM Products_Data_Table i CROSS JOIN Category_Info_Table c ON "
                                           "c.contentIdentifier = i.contentIdentifier JOIN All_Products_Table v ON v.volumeIdentifier = "
                                           "c.volumeIdentifier WHERE i.field1 = ? AND c.discId = ? ORDER BY v.productInfo IN (1, 3), i.rowid",
                                           itemId, discId);
    return volume.isNotEmpty() ? volume
        : KorvaneDB::textOf ("SELECT v.volumeName FROM Category_Info_Table c JOIN All_Products_Table v ON v.volumeIdentifier = "
                             "c.volumeIdentifier WHERE c.discId = ? AND NOT EXISTS (SELECT 1 FROM Products_Data_Table i WHERE "
                             "i.contentIdentifier = c.contentIdentifier) ORDER BY v.productInfo IN (1, 3), c.rowid", discId);
}

// Another edition can have other discs.
static bool hasItem (const String& volume, const String& itemId)
{
    return KorvaneDB::exists ("SELECT 1 FROM Products_Data_Table i CROSS JOIN Category_Info_Table c ON c.contentIdentifier = "
                              "i.contentIdentifier JOIN All_Products_Table v ON v.volumeIdentifier = c.volumeIdentifier "
                              "WHERE i.field1 = ? AND v.volumeName = ?", itemId, volume);
}

// Any disc can have the name of a volume that the user doesn't have here.
bool KvProductData::findVolume()
{
    if (containerState != 0)
        return KorvaneDB::GetWatchFolderPathOnQFF (qffFileName).isNotEmpty();

    // The name stands if either the disc or the item fits; then only the version may change.
    if (VolumesAskedOnce::isVolumeOfDisc (volumeName, discId) || hasItem (volumeName, itemId))
    {
        volumeVersion = VolumesAskedOnce::findVersion (volumeName, volumeVersion);    // an element's parts are looked up by it
        return true;
    }

    const auto present = findVolumeWith (itemId, discId);

    if (present.isEmpty())
        return false;

    // The record takes on the name of the volume found, and the version is looked up anew for that
    // name. When nothing was found, the record has been left unchanged.
    setVolumeProperties (present, present, VolumesAskedOnce::findVersion (present, volumeVersion));
    return true;
}

static VolumeInfo entry (const char* name, int number)
{
    VolumeInfo volume;
    volume.volumeName = volume.volumeDisplayName = name;
    volume.volumeNumber = number;
    return volume;
}

std::vector<VolumeInfo> KvDataModel::getVolumeList (ProductTypes type, bool masterDiscs, int group) const
{
    if (type == kTzDownloads)    return { entry ("Downloads", 3), entry ("Download Queue", 32) };
    if (type == kTzTraining)     return { entry ("TzTraining", 1) };

    const auto category = getProductNameOnProductType (type);

    if (group == 8 || group == 12)
        return KorvaneDB::GetMasterDiscVolumes (category, group);

    auto volumes = KorvaneDB::getVolumes (category, masterDiscs, group);

    // NewKorvaneDB::GetFontItems answers a volume of this name with the list of volumes, so the
    // two texts must stay alike.
    if (type == kPlugIns)
        volumes.insert (volumes.begin(), entry ("Show All", 1));

    return volumes;
}

// The catalog has "Blue Set 10" before "Blue Set 9". Real volumes have some dozens of categories, a stranger's may have 100,000.
static void sortOnLastDigits (std::vector<categoryDataJuceStr>& categories)
{
    constexpr double mostSeconds = 0.5;
    constexpr int digits = 3, longestName = 200;
    const auto end = desktop::secondsOfWork() + mostSeconds;
    const auto isAfter = [] (const String& name, const String& next)
    {
        // Goes by length, not by the value of the digits. "Blue Set 10" is one character longer
        // than "Blue Set 9", and without its last three characters it is "Blue Set", which the
        // other contains, so the two are swapped. Very long names are left where they are to keep
        // the comparison short.
        const int length = name.length(), longer = length - next.length();
        return length <= longestName && longer > 0 && longer <= digits && name.containsIgnoreCase ("set") && next.containsIgnoreCase ("set")
                && next.containsIgnoreCase (name.dropLastCharacters (digits));
    };

    // Passes repeat until one swaps nothing. A swap moves a longer name behind a shorter one, so
    // no later swap can undo it and the passes come to an end. The time is checked between passes;
    // when it runs out, the list is complete but may be sorted only in part.
    for (bool isSorted = false; ! isSorted && desktop::secondsOfWork() < end;)
    {
        isSorted = true;

        // Adding to i instead of subtracting from size() keeps an empty list from wrapping around
        // to a huge count.
        for (size_t i = 0; i + 1 < categories.size(); ++i)
            if (isAfter (categories[i].name, categories[i + 1].name))
            {
                std::swap (categories[i], categories[i + 1]);
                isSorted = false;
            }
    }
}

// Just the top level is put in this order; the lists below it come as the catalog gives them.
std::vector<categoryDataJuceStr> KvDataModel::getCategoryList (const String& volume, const String& version) const
{
    auto categories = KorvaneDB::getCategories (volume, version);
    sortOnLastDigits (categories);
    return categories;
}

std::vector<categoryDataJuceStr> KvDataModel::getSubCategoryList (const String& volume, const String& version, const String& category) const
{
    return KorvaneDB::getCategories (volume, version, category);
}

std::vector<categoryDataJuceStr> KvDataModel::getSubSubCategoryList (const String& volume, const String& version,
                                                                     const String& category, const String& subCategory) const
{
    return KorvaneDB::getCategories (volume, version, category, subCategory);
}

std::vector<folderDataJuceStr> KvDataModel::getFolderList (const String& volume, const String& version, const String& category) const
{
    return KorvaneDB::getFolderSet (volume, version, category);
}

String KvDataModel::patchWork (const String& volumeName) const
{
    return KnownEditions::getNumberedName (volumeName);
}
