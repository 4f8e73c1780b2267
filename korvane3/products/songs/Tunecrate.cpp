#include <korvane3/products/songs/Tunecrate.h>
#include <korvane3/browser/library/K4BrowserController.h>
#include <korvane3/data/queries/LibraryQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductTabInfo.h>
#include <kit/KvEventHandler.h>
#include <widgetry/skin/SkinImage.h>

static const char *const folder = "Tunecrate", *const otherName = "Venomhum";

static KvDataModel& model()    { return *KvDataModel::getInstance(); }

juce::Component& TunecratePage::frameItems (juce::Component& list)
{
    auto& browser = *K4BrowserController::GetInstance();
    browser.showItems (unseenGrid, list);
    return browser;
}

// The row that asks has given the facade its own name.
juce::Image TunecrateFacade::loadProductItemImages()    { return skinImage (getFacadeName().equalsIgnoreCase (otherName) ? "Venomhum.png" : "TC.png", folder); }

juce::Image TunecrateFacade::getBrowserDragImage()
{
    return skinImage (NewKorvaneDB::GetNewProductName (kTunecrate) == otherName ? "VNH_drag.png" : "Tunecrate_drag.png", folder);
}

// The catalog tells the two rows apart by the node that was clicked last. That may have been a heading, and keys click none.
static void takeSelectedRow()
{
    if (auto* node = model().selectedTabInfo; node != nullptr && node->productType == kTunecrate)
        model().shyProductTabInfo = node;
}

void TunecrateFacade::LoadBrowser()
{
    model().forgetChoice();
    model().setCurrentViewedProduct (kTunecrate);
    KvEventHandler::getInstance()->handleEvent (Event::categoryChosen);
}

std::unique_ptr<KvBatchItems> TunecrateFacade::getPlayItemList()
{
    takeSelectedRow();
    return K4BrowserController::GetInstance()->listItems (kTunecrate);
}

std::unique_ptr<KvBatchItems> TunecrateFacade::search (const juce::String& text)
{
    takeSelectedRow();
    return static_cast<KvLayerhumBrowserController*> (K4BrowserController::GetProductSpecBrowserController (kTunecrate))->search (text);
}
