/*
 * Fetches the play list from the shared data model and builds a preview movie's path from folder
 * and item ID, without checking that the file exists.
 */
#include <korvane3/data/KvDataModel.h>
#include <korvane3/data/KvFacade.h>

KvBatchItems* KvFacade::itemsToComplete()    { return KvDataModel::getInstance()->getPlayItemsList(); }

PreviewFiles KvFacade::previewFiles (KvBatchItemDS& item, const juce::String& folder)
{
    return { folder + "/" + item.productData->getItemID() + ".mov", {} };
}
