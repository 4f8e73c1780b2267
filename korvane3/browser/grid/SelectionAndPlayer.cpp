/*
 * Passes a selected grid item to the player. Both entries lead to show(), which empties the
 * player, sets its sound control, hands the item over and starts it only if asked. The player can
 * vanish with its page and show() does not test it, so the callers do.
 */
#include <korvane3/browser/grid/SelectionAndPlayer.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/preferences/KvUserPreferences.h>

void KvThumbnailViewController::setDataForController (KvThumbnailViewDataSource& source, KvPlayer* newPlayer)
{
    player = newPlayer;
    source.getNumOfItems();    // it answers from the list that it counted last
    const auto& selected = KvDataModel::getInstance()->getIndexNumbers();

    if (auto* item = selected.empty() ? nullptr : source.getDataForItem (selected.front()); item != nullptr && player != nullptr)
        show (*item, false);
}

void KvThumbnailViewController::setCurrentItem (KvBatchItemDS* item, bool force)
{
    // show() reads the product type, so an item without product data stops here. Unless forced,
    // the preference decides about playing.
    if (item != nullptr && item->productData != nullptr && player != nullptr)
        show (*item, force || KvUserPreferences::getInstance()->general().autoPlay);
}

void KvThumbnailViewController::show (KvBatchItemDS& item, bool play)
{
    player->stopPlaying();
    player->unloadMovie();

    player->volumeEnableControl (ProductLine::of (item.productData->productType).preview.sound);    // the item may know better
    player->playItem (&item);

    if (play)
        player->startPlaying();
}
