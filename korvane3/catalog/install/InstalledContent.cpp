/*
 * Finds an item's installed preview and notes it in the item's record. The first overload looks up
 * the preview folder and passes it to the second, which asks the product line's facade for the
 * movie file there and needs productData to be set.
 */
#include <korvane3/catalog/install/InstalledContent.h>
#include <korvane3/data/state/KvFacadeFactory.h>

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
    if (isMultitrackSongLine (data.productType) && juce::File::isAbsolutePath (folder))
        for (const auto* suffix : { ".ogg", ".lhm" })
            if (const auto source = juce::File (folder).getChildFile ("Source/" + data.getItemID() + suffix); source.existsAsFile())
                data.sourceInstallPath = source.getFullPathName();

    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (data.productType);
    const auto file = facade != nullptr && folder.isNotEmpty() ? facade->previewFiles (item, folder).movieFile : juce::String();

    // An empty name, from a missing facade or an empty folder, ends here too. The catalog folder
    // and option then keep their old values, though sourceInstallPath may already be set.
    if (! juce::File::isAbsolutePath (file) || ! juce::File (file).exists())
        return false;

    data.catalogFolder = file;
    data.option = option;
    return true;
}
