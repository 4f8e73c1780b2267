// Thumbnails in the batch list: by default from the volume's pack, scaled down to the cells there.
#pragma once

#include <korvane3/data/records/KvBatchImages.h>

class KvProductData;

class LineBatchImages : public KvBatchImages
{
public:
    void loadImages (KvBatchItemDS&) override;

protected:
    virtual juce::Image findImage (const KvProductData&) const;    // invalid: there is none
    virtual juce::Point<int> fit (int width, int height) const;
};

// For a line that keeps them inside the cell, even where their proportions suffer.
class BoundedBatchImages : public LineBatchImages
{
protected:
    juce::Point<int> fit (int width, int height) const override;
};
