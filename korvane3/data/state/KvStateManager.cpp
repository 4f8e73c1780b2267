/*
 * Works out which view the browser uses for the product in view, and lets go of the current batch
 * item once the batch list is empty.
 */
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/preferences/KvUserPreferences.h>

KvStateManager* KvStateManager::instance = nullptr;

KvStateManager* KvStateManager::getInstance()
{
    if (instance == nullptr)
        instance = new KvStateManager();

    return instance;
}

KvStateManager::~KvStateManager()    { instance = nullptr; }

int KvStateManager::getViewType() const
{
    constexpr int inPlace = 0, list = 1, thumbnails = 2;

    switch (ProductLine::of (KvDataModel::getInstance()->getCurrentViewedProduct()).browse.view)
    {
        case LineView::chosen:               return viewType;
        // 0 is also the value before any choice, so it can't count as one here: 0 gives 2, while 1
        // and 2 stay as they are.
        case LineView::thumbnailsAtFirst:    return viewType == inPlace ? thumbnails : viewType;
        case LineView::inPlace:              return inPlace;
        case LineView::list:                 return list;
        case LineView::thumbnails:           return thumbnails;
        case LineView::asDownloads:          return KvUserPreferences::getInstance()->general().tzdView;
    }

    return viewType;
}

void KvStateManager::setBatchHaveItems (bool has)
{
    batchHasItems = has;

    if (has)
        return;

    // Cleared before the callback, so panels that look here while they let go find no current
    // item.
    currentBatchItem = nullptr;

    if (unbindSettingsPanels != nullptr)
        unbindSettingsPanels();
}
