/*
 * Turns a disc id or a saved document into a volume with its name and version, and makes that
 * volume the user's. Both ways in pass the same check for editions that can't be used. To own a
 * volume in a folder, what belongs to the folder is dealt with first, and the product is entered
 * last, so an early false leaves it unentered. To own it again takes only that entry.
 */
#include <korvane3/catalog/manager/FoundVolume.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/NamesInUse.h>
#include <korvane3/catalog/packages/TemplateVolume.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/KnownEditions.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/files/RealFolders.h>
#include <platform/desktop/Answers.h>

using juce::File;
using juce::String;

// An empty name, as of a disc that isn't known, gives nothing before KnownEditions is asked.
static std::optional<FoundVolume> ifSupported (const FoundVolume& volume)
{
    const auto line = ProductNames::getProductTypeOnProductName (volume.product);
    const bool isSupported = volume.name.isNotEmpty()
                          && ! KnownEditions::isUnsupported (line, volume.name, volume.version, volume.previewDiscId);
    return isSupported ? std::optional (volume) : std::nullopt;
}

std::optional<FoundVolume> FoundVolume::withDisc (const String& previewDiscId)
{
    const auto [name, version] = KorvaneDB::getVolumeAndVerForPreviewDiscID (previewDiscId);
    // Despite its name the query gives the product, and none becomes an empty text. All four
    // fields are strings, so only their order (disc, product, name, version) tells them apart.
    return ifSupported ({ previewDiscId, KorvaneDB::isPreviewDiscExists (previewDiscId).value_or (String()), name, version });
}

std::optional<FoundVolume> FoundVolume::in (const SavedDocument& document)
{
    return ifSupported ({ document.getDiscId(), document.product, document.volume, document.version });
}

static bool isInOtherPlace (const MyProductData& owned, const File& folder)
{
    // juce::File wants an absolute path, so an empty or relative one becomes File(), which counts
    // as no other place.
    const File place (File::isAbsolutePath (owned.catalogFolder) ? owned.catalogFolder : String());
    // A drive that doesn't answer, or a folder that is gone, doesn't count either: the volume
    // found now then replaces nothing that could be used.
    return place != File() && desktop::answers (place) && place.isDirectory() && ! Utilities::isSameFolder (place, folder);
}

// Its items are no longer listed once the user has a volume of that name and version.
static bool isDownload (const String& volume)
{
    // Rows without a file name don't count, as NOT LIKE gives NULL for them.
    return KorvaneDB::exists ("SELECT 1 FROM Tz_Download_Contents WHERE VID = ? AND PID > 0 AND qff_file_name NOT LIKE '%.tzproject'", volume);
}

VolumeCheckList::Entry FoundVolume::toChoose (const String& name, const String& previewDiscId, const File& folder, const String& size)
{
    if (const auto alike = NamesInUse::findAlike (previewDiscId, name); alike.isNotEmpty())
        return { name + ", which can't be added beside " + alike, size, false };

    const auto owned = MyProductsDB::getMyProduct (name);
    // If the user's version belongs to disc A, finding disc B is "instead". So is finding A while
    // the recorded folder still exists elsewhere; A in that same folder is ticked. Downloads
    // matter only when no volume of the name is owned.
    const bool isInstead = owned ? KorvaneDB::getProdDetailOnVolume (name, owned->version).previewDiscId != previewDiscId
                                       || isInOtherPlace (*owned, folder)
                                 : isDownload (name);
    return { name + (isInstead ? ", instead of the one that you have" : ""), size, ! isInstead };
}

// Leaves catalogFolder alone: ownIn fills it afterwards, ownAgain has none to give.
static MyProductData asProduct (const FoundVolume& found, PlayOption option)
{
    MyProductData volume;
    volume.previewDiscId = found.previewDiscId;
    volume.volumeName = found.name;
    volume.version = found.version;
    volume.option = option;
    return volume;
}

// Another volume may have used the names of these fonts since.
static bool own (const MyProductData& volume, const String& product, const String& category)
{
    return Databasefunc::Instance()->inTransaction ([&]
    {
        // The fonts are stored only if the product could be added.
        return MyProductsDB::addMyProduct (volume, category)
            && storeWhatOthersCanTake (ProductLine::named (product), SavedDocument::placeOf (volume.previewDiscId));
    });
}

bool FoundVolume::ownIn (const File& folder, bool withLayerPreviews) const
{
    if (leadsElsewhere (folder))
        return false;

    const auto& line = ProductLine::named (product);

    // Not every line has such a function. Without one, or if it finds nothing, the stored type
    // stays as it is.
    if (const auto type = line.install.findPreviewsType != nullptr ? line.install.findPreviewsType (folder, name) : std::nullopt)
        KorvaneDB::UpdateInstalledPreviewsType (name, version, *type);

    if (line.kind == ItemKind::project && ! restoreTemplates (previewDiscId, folder))
        return false;

    MadeForVolume (previewDiscId).tellOthersOfUse (folder);
    MadeForVolume::noteAsFound (folder, previewDiscId);
    MadeForVolume::noteReplaced (name, previewDiscId);

    auto volume = asProduct (*this, kPreviewsInstalled);
    // Has to be set before the drive is noted and the product is entered, as both get this record.
    volume.catalogFolder = folder.getFullPathName();

    MyProductsDB::noteDriveOf (volume, desktop::Drive::chosenAlone);

    // The empty category marks the layered previews as lacking, while the product still goes along
    // to find its line.
    if (! own (volume, product, withLayerPreviews ? String() : product))
        return false;

    MadeForVolume::noteShown (previewDiscId);
    return true;
}

bool FoundVolume::ownAgain (PlayOption option) const    { return own (asProduct (*this, option), product, product); }
