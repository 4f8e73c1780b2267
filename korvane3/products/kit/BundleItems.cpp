/*
 * Ties a line's page to the editing bundle whose media is shown there. makeWayBack stores the
 * bundle's product type in the entry, and goBack reads it from there to switch the view back.
 */
#include <korvane3/products/kit/BundleItems.h>
#include <korvane3/data/records/ParentEntry.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacade.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/ItemsInView.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>
#include <widgetry/skin/SkinImage.h>

std::unique_ptr<KvBatchItemDS> BundleItems::makeWayBack (KvFacade& line, ProductTypes bundle)
{
    auto item = ParentEntry::make (line.getProductType(), line.newRecord());
    item->productData->itemProductType = bundle;
    return item;
}

bool BundleItems::goBack (const KvBatchItemDS& item)
{
    const auto bundle = item.productData->itemProductType;

    // A parent entry of another kind than a bundle is left to the caller, with nothing changed
    // yet.
    if (! ParentEntry::is (*item.productData) || kindOf (bundle) != ItemKind::bundle)
        return false;

    if (auto* shown = getItemsInView())
        shown->clearBrowser();

    KvDataModel::getInstance()->clearIndex();
    KvDataModel::getInstance()->setCurrentViewedProduct (bundle);
    KvEventHandler::getInstance()->handleEvent (Event::folderChosen);    // the item is gone after it
    return true;
}

juce::Image BundleItems::getDragImage()
{
    const auto inView = KvDataModel::getInstance()->getActualProductType();
    // A bundle other than kMoodbench gets the Cutbench Pro picture, so a third bundle would need a
    // case of its own.
    return kindOf (inView) == ItemKind::bundle
               ? skinImage ("cbk_icon_verysml_star.png", inView == kMoodbench ? "Moodbench" : "Cutbench Pro") : juce::Image();
}
