#include <korvane3/catalog/manager/FoundVolume.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/packages/TemplateVolume.h>
#include <korvane3/data/queries/KnownEditions.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>

using juce::File;
using juce::String;

std::optional<FoundVolume> FoundVolume::withDisc (const String& previewDiscId)
{
    const auto [name, version] = KorvaneDB::getVolumeAndVerForPreviewDiscID (previewDiscId);
    return unlessUnsupported ({ previewDiscId, KorvaneDB::isPreviewDiscExists (previewDiscId).value_or (String()), name, version });
}

std::optional<FoundVolume> FoundVolume::unlessUnsupported (const FoundVolume& volume)
{
    if (volume.name.isEmpty()
         || KnownEditions::isUnsupported (ProductNames::getProductTypeOnProductName (volume.product), volume.name, volume.version))
        return {};

    return volume;
}

VolumeCheckList::Entry FoundVolume::toChoose (const String& name, const String& previewDiscId, const String& size)
{
    const auto owned = MyProductsDB::getMyProduct (name);
    const bool isInstead = owned && KorvaneDB::getProdDetailOnVolume (name, owned->version).previewDiscId != previewDiscId;
    return { name + (isInstead ? ", instead of the one that you have" : ""), size, ! isInstead };
}

bool FoundVolume::ownIn (const File& folder, bool withLayerPreviews) const
{
    const auto& line = ProductLine::named (product);

    if (const auto type = line.install.findPreviewsType != nullptr ? line.install.findPreviewsType (folder, name) : std::nullopt)
        KorvaneDB::UpdateInstalledPreviewsType (name, version, *type);

    if (line.kind == ItemKind::project && ! restoreTemplates (previewDiscId, folder))
        return false;

    MadeForVolume::noteAsFound (folder, previewDiscId);

    MyProductData volume;
    volume.previewDiscId = previewDiscId;
    volume.volumeName = name;
    volume.version = version;
    volume.catalogFolder = folder.getFullPathName();
    volume.option = kPreviewsInstalled;
    return MyProductsDB::addMyProduct (volume, withLayerPreviews ? String() : product);
}
