#include <korvane3/products/animbench/KvAbkFacade.h>

bool KvAbkFacade::openItem (KvBatchItemDS& item)
{
    return item.productData != nullptr && static_cast<KvAbkBrowserController*> (getBrowserController())->openFolder (*item.productData);
}

PreviewFiles KvAbkFacade::previewFiles (KvBatchItemDS& item, const juce::String& folder)
{
    const auto name = item.productData->getPreviewFileName();

    for (const auto* quality : { "/24bit_Preview/", "/32bit_Previews/" })
        if (const auto path = folder + quality + name; juce::File::isAbsolutePath (path) && juce::File (path).existsAsFile())
            return { path, {} };

    return { folder + "/24bit_Preview/" + name, {} };
}
