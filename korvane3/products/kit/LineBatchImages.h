// Thumbnails in the batch list: by default from the volume's pack, scaled down to the cells there.
#pragma once

#include <korvane3/data/records/KvBatchImages.h>

class KvProductData;
class KvVideoProductData;

class LineBatchImages : public KvBatchImages
{
public:
    void loadImages (KvBatchItemDS&) override;

protected:
    virtual juce::Image findImage (const KvProductData&) const;    // invalid: there is none
    virtual juce::Point<int> fit (int width, int height) const;
};

// The file of small pictures that the item's is in.
juce::File getThumbnailPack (const KvVideoProductData&);
