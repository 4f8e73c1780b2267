/*
 * Shows lists that can hold items of several products. Each item gets the cell of its own
 * product's facade, and a general cell if there is no such facade or it makes none. The general
 * cell looks for its placeholder among the item's batch images first.
 */
#include <korvane3/products/lists/UserLists.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <widgetry/skin/SkinImage.h>

juce::Image KvMyListsThumbnailCell::getPlaceholder() const
{
    auto* images = item->getBatchImages();

    // The picture of a sound depends on its category.
    if (images != nullptr && images->image.isNull() && item->productData->detailsLoaded)
        images->loadImages (*item);

    // Loading may have been skipped or have failed, so the image is checked again before the base
    // class's placeholder is used.
    return images != nullptr && images->image.isValid() ? images->image : KvThumbnailPreviewCell::getPlaceholder();
}

KvMyListsBrowserUI::KvMyListsBrowserUI()
    : GridPage (usualColumns ({ { "Noisewell", 50 }, { "Speed", 60, false }, { "Matte", 45, false } })) {}

juce::Image KvMyListsFacade::loadProductItemImages()    { return skinImage ("Korvane-Lists.png", getFacadeName()); }

std::unique_ptr<juce::Component> KvMyListsFacade::newCell (KvBatchItemDS& item)
{
    auto* own = KvFacadeFactory::getInstance()->getFacadeByType (item.productData->productType);
    auto cell = own != nullptr ? own->newCell (item) : nullptr;
    return cell != nullptr ? std::move (cell) : std::make_unique<KvMyListsThumbnailCell> (&item);
}
