// Of a line whose volumes are browsed together, by filters: its tab has no rows below it.
#pragma once

#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/products/kit/LineFacade.h>
#include <kit/KvEventHandler.h>

template <typename Line>
class TogetherFacade : public LineFacadeOf<Line>
{
public:
    using LineFacadeOf<Line>::LineFacadeOf;

    void addTreeItems (KvProductTreeItem&) override {}

    void LoadBrowser() override
    {
        KvDataModel::getInstance()->choose (this->getProductType(), {});
        KvEventHandler::getInstance()->handleEvent (Event::categoryChosen);
    }

    std::unique_ptr<KvBatchItems> getPlayItemList() override
    {
        return K4BrowserController::GetInstance()->listItems (this->getProductType());
    }
};
