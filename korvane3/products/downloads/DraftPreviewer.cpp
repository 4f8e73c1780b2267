/*
 * Renders a still of a draft through ThumbnailRenderer. Load clears the last picture, takes the
 * composition from settings that the facade for the draft's product type fills in, and starts the
 * renderer. The result arrives later through onFinished, which hands it to show.
 */
#include <korvane3/products/downloads/DraftPreviewer.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/state/KvFacadeFactory.h>

DraftPreviewer::DraftPreviewer()
{
    constexpr int size = 326;
    renderer.thumbnailWidth = renderer.thumbnailHeight = size;
    renderer.onFinished = [this] (const juce::Image& picture)
    {
        show (picture);

        if (! picture.isValid())
            juce::Logger::writeToLog ("The preview of a draft could not be rendered");
    };
}

bool DraftPreviewer::canShow (const KvBatchItemDS& item, const juce::File& preview)
{
    constexpr int draft = 2;
    return item.productData->statusInfo == draft && preview.hasFileExtension ("tzGrainblend");
}

bool DraftPreviewer::Load (const KvBatchItemDS& draft)
{
    UnLoad();
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (draft.productData->productType);
    const auto settings = facade != nullptr ? facade->getDefaultItemSettingsForUserPrefs() : nullptr;
    // A cast of null gives null, so a product type without a facade and settings of another kind
    // both end at the next test.
    const auto* drawn = dynamic_cast<const KvVideoItemSettings*> (settings.get());

    if (drawn == nullptr)
        return false;

    facade->getItemSettingsForBatch (*draft.productData, *settings);
    settings->setPreviewPath (*draft.productData);

    if (drawn->composition == nullptr || drawn->composition->GetAllLayers().isEmpty())
        return false;

    renderer.LoadComposition (drawn->composition.get());
    // The waiting begins before the renderer starts, so that onFinished can't come ahead of it.
    await();
    renderer.start();
    return true;
}

void DraftPreviewer::UnLoad()
{
    renderer.Unload();
    show ({});
}
