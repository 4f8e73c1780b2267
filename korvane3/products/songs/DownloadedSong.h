// The players of songs know only the line's own records. A downloaded song gets one for them, which keeps the tracks that the user
// switches.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/TzDownloadProductData.h>
#include <korvane3/products/songs/SongRecord.h>
#include <kit/ProductNumbers.h>

// Null: it is no download.
inline std::shared_ptr<KvBatchItemDS> getDownloadedSong (KvBatchItemDS& item)
{
    auto* download = dynamic_cast<TzDownloadProductData*> (item.productData.get());

    if (download != nullptr && download->asSong == nullptr)
    {
        auto song = std::make_unique<KvLayerhumProductData> (kLayerhum);
        song->KvProductData::operator= (*download);
        song->productType = kLayerhum;
        song->CopyFromTzDProductData (*download);
        download->asSong = std::make_shared<KvBatchItemDS>();
        download->asSong->productData = std::move (song);
    }

    return download != nullptr ? download->asSong : nullptr;
}
