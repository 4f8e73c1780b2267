/*
 * Redraws outdated thumbnails of batch items, tells whether an item looks different from its clip,
 * and loads missing pictures within a budget of time. updateThumbnail asks isThumbnailOutdated
 * first, then draws off screen, either by the item's own drawing or from a copy of its
 * composition. The flag imageChanged is cleared only once a valid picture is stored, so an item
 * whose drawing failed stays marked.
 */
#include <korvane3/batch/ItemThumbnail.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/data/records/DrawnItem.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/KvVideoProductData.h>
#include <korvane3/data/records/LayerMasks.h>
#include <korvane3/data/records/LayerUserData.h>
#include <korvane3/data/records/NamedAfterText.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <mediagate/StillConversion.h>
#include <motionstage/render/OffscreenRenderer.h>
#include <platform/WorkTime.h>
#include <platform/media/InTime.h>
#include <toolkit/WorkPool.h>

static constexpr int enough = 512;

// The composition is drawn at about the size that is needed.
static float getDivisor (const Composition& composition)
{
    // The divisor doubles until the longer side is below 512; from 16 on it is enough that the
    // side is at most 1024. So 1920 gives 4 (480 pixels), while 20000 gives 32 (625 pixels),
    // because 1250 at 16 is still too long.
    const int size = juce::jmax ((int) (composition.width * composition.pixelAspect), composition.height);
    int divisor = 1;

    // Panoramas keep more of their length. Lists of others can claim any.
    while (size / divisor >= enough && (divisor < 16 || size / divisor > 2 * enough))
        divisor *= 2;

    return (float) divisor;
}

static juce::Image drawComposition (const KvBatchItemDS& item, KvFacade& facade, const Composition& original)
{
    // Mask and preparation go into a copy, as the item goes on using its own composition.
    const auto composition = original.CreateCopy();
    Utilities::applyMask (*composition, *item.productData);    // items out of a file have only the shapes
    const auto frame = facade.prepareThumbnail (item, *composition);
    const auto renderer = OffscreenRenderer::create();

    if (! renderer->LoadComposition (composition.get()) || ! renderer->SetOffScreenResolution (getDivisor (*composition)))
        return {};

    const auto* drawn = renderer->GetRenderedCanvas (frame);
    return drawn != nullptr ? KvBatchImages::convert24To32 (Utility::toImage (*drawn)) : juce::Image();
}

static KvFacade* facadeOf (const KvBatchItemDS& item)
{
    return KvFacadeFactory::getInstance()->getFacadeByType (item.productData->productType);
}

bool isThumbnailOutdated (KvBatchItemDS& item)
{
    constexpr int previewIsThere = 1;
    auto* settings = dynamic_cast<KvVideoItemSettings*> (item.itemSettings.get());

    // updateThumbnail relies on these tests: it casts the settings statically and dereferences the
    // composition and the facade without asking again.
    if (! item.imageChanged || settings == nullptr || settings->composition == nullptr || item.getBatchImages() == nullptr
         || facadeOf (item) == nullptr)
        return false;

    findPreviewOf (item);    // nobody has looked for it when the item came out of a file
    return settings->previewState == previewIsThere;
}

// False means only that media came too late and another try may succeed. True also covers items
// that need no drawing and those whose drawing gave no picture; the latter keep their old one.
bool updateThumbnail (KvBatchItemDS& item, int patienceMs)
{
    if (! isThumbnailOutdated (item))
        return true;

    const media::Patience patience (media::Patience::ofWindow (patienceMs));
    // Noted before the drawing and compared afterwards: a changed counter means that the picture
    // may lack something, so it is dropped.
    const auto timesLate = media::timesLate.load();
    const auto& settings = static_cast<const KvVideoItemSettings&> (*item.itemSettings);
    const auto* own = dynamic_cast<const DrawnItem*> (&settings);
    const auto picture = OffscreenRenderer::drawThumbnail ([&]
    {
        return own != nullptr ? own->drawThumbnail (enough) : drawComposition (item, *facadeOf (item), *settings.composition);
    });

    if (timesLate != media::timesLate)    // the list keeps it
        return false;

    if (picture.isValid())
    {
        item.getBatchImages()->image = picture;
        item.batchListImage = {};    // the cell fits it anew
        item.imageChanged = false;
    }

    return true;
}

static bool isMasked (const Layer& layer)
{
    const auto* data = LayerUserData::of (layer);
    return ! layer.GetAllMasks().isEmpty() || (data != nullptr && ! data->maskModels.isEmpty());
}

// Or by a preset of the user's; not by a rule such as "Auto Scale to Canvas".
static bool isPlacedByHand (const Layer& layer)
{
    const auto* data = LayerUserData::of (layer);
    // The opacity is tested on its own, so a layer that is only made translucent counts, too.
    return data != nullptr && data->scaleType == kActualSize
        && (! layer.transformation.HasDefaultTransformations() || layer.transformation.opacity.value < 100);
}

// A text shows the letters of its font, and has its name, until it is edited.
static bool isEditedText (const KvBatchItemDS& item)
{
    // The name decides: an output that is still called what the facade would call it counts as
    // unedited. The cast comes first because it gives null for missing settings, and saveName is
    // read only after it.
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (item.productData->productType);
    return dynamic_cast<const NamedAfterText*> (item.outputSettings.get()) != nullptr && facade != nullptr
        && item.outputSettings->saveName != facade->nameOfOutput (*item.productData);
}

bool isShownOtherwise (const KvBatchItemDS& item)
{
    if (isEditedText (item))
        return true;

    constexpr double leastDifference = 0.02;
    const auto* settings = dynamic_cast<const KvVideoItemSettings*> (item.itemSettings.get());
    const auto* clip = dynamic_cast<const KvVideoProductData*> (item.productData.get());
    const auto* canvas = settings != nullptr ? settings->composition.get() : nullptr;
    const auto* layer = canvas != nullptr ? canvas->GetLayerAt (0) : nullptr;

    // Keeps the divisions below from a height of zero, and from a clip without width, whose ratio
    // of 0 would be a divisor itself.
    if (clip == nullptr || layer == nullptr || clip->width <= 0 || clip->height <= 0 || canvas->height <= 0)
        return false;

    // Shapes are compared as displayed, with the pixel aspect. With square pixels a clip of 1920 x
    // 1080 on a canvas of 1080 x 1080 differs by 0.44 and counts; on 1920 x 1088 it differs by
    // 0.007 and doesn't. Beyond the shape only the first layer is looked at.
    const double own = clip->width * clip->getPixelAspect() / clip->height, shown = canvas->width * canvas->pixelAspect / canvas->height;
    return std::abs (shown / own - 1) > leastDifference
        || isPlacedByHand (*layer) || isMasked (*layer) || ! layer->GetAllEffects().isEmpty();
}

void loadThumbnails (const std::vector<KvBatchItemDS*>& items, double secondsOfWork)
{
    constexpr long inPiece = 8;
    // One budget for all bands, hence atomic. It is tested before each picture, so one that has
    // begun is finished: with 1 second and pictures of 0.4 a single thread loads three. Items that
    // are left over stay without a picture.
    std::atomic<double> secondsLeft { secondsOfWork };

    for (auto* item : items)
        item->getBatchImages();    // lines are made here, not on the pool

    inBands ((long) items.size(), inPiece, [&] (long first, long end)
    {
        for (auto i = first; i < end && secondsLeft > 0; ++i)
            if (auto* images = items[(size_t) i]->getBatchImages(); images != nullptr && images->image.isNull())
            {
                const auto start = desktop::secondsOfWork();
                images->loadImages (*items[(size_t) i]);
                secondsLeft -= desktop::secondsOfWork() - start;
            }
    });
}
