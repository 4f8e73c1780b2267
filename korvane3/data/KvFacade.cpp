#include <korvane3/data/KvFacade.h>

PreviewFiles KvFacade::previewFiles (KvBatchItemDS& item, const juce::String& folder)
{
    return { folder + "/" + item.productData->getItemID() + ".mov", {} };
}
