/*
 * Looks for an item's preview movie where the facade of its line expects it, and changes the
 * record only once the file is found.
 */
#include <korvane3/catalog/InstalledContent.h>
#include <korvane3/data/KvFacadeFactory.h>

bool Utilities::doesContentsExists (KvBatchItemDS& item)
{
    auto* facade = item.productData != nullptr ? KvFacadeFactory::getInstance()->getFacadeByType (item.productData->productType) : nullptr;

    if (facade == nullptr)
        return false;

    auto& data = *item.productData;
    juce::String folder;
    auto option = kPreviewsOnWeb;
    data.getPreviewsInstallPath (folder, option);

    if (folder.isEmpty())
        return false;

    const auto file = facade->previewFiles (item, folder).movieFile;

    // Testing for an absolute path first keeps relative names and web addresses out of juce::File,
    // which expects a full path.
    if (! juce::File::isAbsolutePath (file) || ! juce::File (file).exists())
        return false;

    data.catalogFolder = file;
    data.option = option;
    return true;
}
