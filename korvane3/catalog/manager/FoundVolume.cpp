#include <korvane3/catalog/manager/FoundVolume.h>
#include <korvane3/catalog/install/ProductDescription.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/MyProductsDB.h>
#include <korvane3/data/queries/VolumeQueries.h>

using juce::File;
using juce::String;

std::optional<FoundVolume> FoundVolume::withDisc (const String& previewDiscId)
{
    const auto [name, version] = KorvaneDB::getVolumeAndVerForPreviewDiscID (previewDiscId);
    const auto product = KorvaneDB::isPreviewDiscExists (previewDiscId).value_or (String());

    if (name.isEmpty() || isUnsupportedEdition (ProductNames::getProductTypeOnProductName (product), name, version))
        return {};

    return FoundVolume { previewDiscId, product, name, version };
}

// Which qualities of the pictures are there: each needs the one before it.
static int findInstalledQuality (const File& folder)
{
    static constexpr std::pair<InstallationType, const char*> qualities[] { { kInstallLow, "Low" }, { kInstallMedium, "Med" }, { kInstallHigh, "High" }, { kInstallFull, "Full" } };
    int installed = 0;

    for (const auto& [type, name] : qualities)
    {
        if (! folder.getChildFile (name).isDirectory())
            break;

        installed = type;
    }

    return installed;
}

bool FoundVolume::ownIn (const File& folder, bool withLayerPreviews) const
{
    const auto line = ProductNames::getProductTypeOnProductName (product);

    if (const int quality = line == kCutoutia ? findInstalledQuality (folder) : 0; quality != 0)
        KorvaneDB::UpdateInstalledPreviewsType (name, version, quality);

    if (line == kPsalmhum || (line == kLayerhum && KorvaneDB::getVolNumberOnVolume (name) > 40))
        KorvaneDB::UpdateInstalledPreviewsType (name, version, 1);

    if (line == kTunecrate)
        KorvaneDB::UpdateInstalledPreviewsType (name, version, folder.getChildFile ("Source").exists() ? 1 : 2);

    if (isTemplateLine (line) && line != kQuickdeck)
        KorvaneDB::execute ("UPDATE Tz_Download_Contents SET source_folder_path = ? WHERE qff_file_name = ?", folder.getParentDirectory().getFullPathName(),
                            previewDiscId + ".tzproject");

    MyProductData volume;
    volume.previewDiscId = previewDiscId;
    volume.volumeName = name;
    volume.version = version;
    volume.catalogFolder = folder.getFullPathName();
    volume.option = kPreviewsInstalled;
    return MyProductsDB::addMyProduct (volume, withLayerPreviews ? String() : product);
}
