/*
 * Finds installed previews, for one item or for many. For one, the facade of its product line
 * names the movie file, and path and option go into the record only if that file exists. For many,
 * items are grouped by volume, so the facade searches once per volume, and each item's settings
 * are then set from its updated record.
 */
#include <korvane3/catalog/install/InstalledPreviews.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>

bool Utilities::doesContentsExists (KvBatchItemDS& item)
{
    if (item.productData == nullptr)
        return false;

    juce::String folder;
    auto option = kPreviewsOnWeb;
    item.productData->getPreviewsInstallPath (folder, option);
    return doesContentsExists (item, folder, option);
}

bool Utilities::doesContentsExists (KvBatchItemDS& item, const juce::String& folder, PlayOption option)
{
    auto& data = *item.productData;

    // The tracks of a song may be there without its preview.
    if (kindOf (data.productType) == ItemKind::song && juce::File::isAbsolutePath (folder))
        for (const auto* suffix : { ".ogg", ".lhm" })
            if (const auto source = juce::File (folder).getChildFile ("Source/" + data.getItemID() + suffix); source.existsAsFile())
                data.sourceInstallPath = source.getFullPathName();

    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (data.productType);
    const auto file = facade != nullptr && folder.isNotEmpty() ? facade->previewFiles (item, folder).movieFile : juce::String();

    // The path is tested first, as an empty or relative name must not be made into a File.
    if (! juce::File::isAbsolutePath (file) || ! juce::File (file).exists())
        return false;

    data.catalogFolder = file;
    data.option = option;
    return true;
}

void Utilities::findPreviewsAgain (const std::vector<KvBatchItemDS*>& items)
{
    // Three items of which two share type, name and version make two groups, and so two searches.
    std::map<std::tuple<ProductTypes, juce::String, juce::String>, std::vector<KvBatchItemDS*>> volumes;

    for (auto* item : items)
        if (item->productData != nullptr && item->itemSettings != nullptr)
            volumes[{ item->productData->productType, item->productData->volumeName, item->productData->volumeVersion }].push_back (item);

    for (const auto& [volume, its] : volumes)
    {
        const auto& [type, name, version] = volume;
        auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (type);

        // Items of a type without a facade keep their records and settings as they were.
        if (facade == nullptr)
            continue;

        KvBatchItems borrowed;

        for (auto* item : its)
            borrowed.add (item);

        facade->UpdatePreviewInstallPathOnVolume (name, version, borrowed);
        // The items belong to the caller. Emptying the array without deleting them keeps its
        // destructor from destroying them.
        borrowed.clearQuick (false);

        for (auto* item : its)
            item->itemSettings->setPreviewPath (*item->productData);
    }
}
