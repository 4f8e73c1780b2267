#include <korvane3/products/cutouts/CutoutiaBrowserController.h>
#include <korvane3/browser/library/K4BrowserController.h>
#include <korvane3/browser/library/RUITreeView.h>
#include <korvane3/data/state/KvDataModel.h>
#include <kit/KvEventHandler.h>

static void listAnew()    { KvEventHandler::getInstance()->handleEvent (Event::categoryChosen); }

std::unique_ptr<FilterTree> CutoutiaBrowserController::newFilterTree()    { return std::make_unique<RUITreeView> (filters); }

void CutoutiaBrowserController::openFolder (int filterId)
{
    if (folders.open (filterId))
        listAnew();
}

std::function<void()> CutoutiaBrowserController::getWayUp()
{
    if (folders.isAtTop())
        return {};

    return [this]
    {
        folders.goUp();
        listAnew();
    };
}

static void addContent (CutoutFolders folders, int filterId, KvBatchItems& content)
{
    folders.open (filterId);
    const auto shown = folders.PopulateFolderData();

    for (auto*& item : *shown)
        if (item->productData->isFolder)
            addContent (folders, item->productData->filterId, content);
        else
            content.add (std::exchange (item, nullptr));
}

std::unique_ptr<KvBatchItems> CutoutiaBrowserController::listFolder (int filterId) const
{
    auto content = std::make_unique<KvBatchItems>();
    addContent (folders, filterId, *content);
    return content;
}

std::unique_ptr<KvBatchItems> CutoutiaBrowserController::PrdctFilterSelectionChanged (ProductTypes line, const std::vector<int>& ticked)
{
    if (std::exchange (volume, KvDataModel::getInstance()->getActiveVolume()) != volume)
        folders.goToTop();

    auto* top = filters->GetFolderRootNode();

    if (top == nullptr || top->isLeaf())
        return K4BaseProductBrowserController::PrdctFilterSelectionChanged (line, ticked);

    folders.showItemsTogether (K4BrowserController::GetInstance()->GetShowMatteBtnStatus());
    auto items = folders.PopulateFolderData();

    for (auto* item : *items)
        if (const auto* folder = item->productData->isFolder ? top->GetFilterPointer (item->productData->filterId) : nullptr)
            item->productData->itemName = folder->GetDisplayName();

    return items;
}
