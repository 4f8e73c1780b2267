/*
 * Default answers about an item's disc and preview files, for product lines that don't override
 * them. They read the item's productData unchecked, so it must be set.
 */
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/web/WebLinks.h>

KvBatchItems* KvFacade::itemsToComplete()    { return KvDataModel::getInstance()->getPlayItemsList(); }

KvFacade::Disc KvFacade::getNeededDisc (const KvBatchItemDS& item)
{
    if (! needsDisc (item))
        return {};

    // Prompts name the product before the disc, so some records leave it out there.
    const auto& data = *item.productData;
    // With product "Foo" and volume "Foo Vol 1", the name "Vol 1 Disc 2" becomes "Foo Vol 1 Disc
    // 2". The trim keeps a leading blank from doubling the space.
    const auto name = data.getDiscIDWithProductName();
    const bool lacksProduct = data.volumeName.startsWith (data.productName) && ! name.startsWith (data.productName);
    return { data.discId, lacksProduct ? data.productName + " " + name.trim() : name };
}

PreviewFiles KvFacade::previewFiles (KvBatchItemDS& item, const juce::String& folder)
{
    return { folder + "/" + item.productData->getPreviewFileName(), {} };
}

PreviewFiles KvFacade::previewFilesOnDisc (KvBatchItemDS& item, const juce::String& root)
{
    return { root + item.productData->getPreviewsPathInDisc(), {} };
}

juce::String KvFacade::previewAddress (KvBatchItemDS& item)
{
    const auto linkOfLine = ProductLine::of (productType).preview.link;

    if (linkOfLine == nullptr)
        return {};

    // The line's table holds a pointer to a member of KvPathsManager, so the link's present value
    // is read at each call.
    const auto& link = KvPathsManager::getInstance()->*linkOfLine;
    return link.isEmpty() ? juce::String() : link + item.productData->getPreviewNameOnWeb();
}
