/*
 * Shows items of different lines in one grid. newCell asks the facade of the item's own line for a
 * cell and makes a KvMyListsThumbnailCell only where none comes. That cell draws the item's batch
 * image, or the usual placeholder if there is no valid one.
 */
#include <korvane3/products/search/SearchResults.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProductNumbers.h>
#include <widgetry/skin/SkinImage.h>

static const ProductLine::Registration line
{ {
    .type = kMyLists, .facadeName = "MyLists", .create = newFacade<KvMyListsFacade>,
    .browse = { .cellWidth = 164, .cellHeight = 144 }
} };

juce::Image KvMyListsThumbnailCell::getPlaceholder() const
{
    // Loading waits until the details are there. While the image stays null, a later call tries
    // again.
    auto* images = item->getBatchImages();

    // The picture of a sound depends on its category.
    if (images != nullptr && images->image.isNull() && item->productData->detailsLoaded)
        images->loadImages (*item);

    return images != nullptr && images->image.isValid() ? images->image : KvThumbnailPreviewCell::getPlaceholder();
}

static std::vector<HeaderInfo> getColumns()
{
    auto columns = GridPage::usualColumns ({ { "Noisewell", 100 } });

    // This must come before the loops, while back() is still the last of the usual columns.
    columns.back().width = 100;

    for (const auto* title : { "Speed Options", "Matte Options" })
        columns.push_back ({ title, 90, false });

    for (const auto* title : { "Artist(s)", "Composer(s)", "Lyricist(s)", "Publisher", "Copyright Info", "Tempo/Meter" })
        columns.push_back ({ title, 100, false });

    return columns;
}

KvMyListsBrowserUI::KvMyListsBrowserUI() : GridPage (getColumns())
{
    getGrid().inPlacePlayer.isLooped = [] (const KvBatchItemDS& item) { return item.productData->productType != kKinetilesPro; };
}

juce::Image KvMyListsFacade::loadProductItemImages (const ProductTabInfo&)    { return skinImage ("Korvane-Lists.png", getFacadeName()); }

std::unique_ptr<juce::Component> KvMyListsFacade::newCell (KvBatchItemDS& item)
{
    // An item mustn't have kMyLists as its own type, or the lookup would lead back to this method.
    auto* own = KvFacadeFactory::getInstance()->getFacadeByType (item.productData->productType);
    auto cell = own != nullptr ? own->newCell (item) : nullptr;
    return cell != nullptr ? std::move (cell) : std::make_unique<KvMyListsThumbnailCell> (&item);
}
