// Typefaces have no pack of thumbnails: their previews are small enough.
#pragma once

#include <korvane3/products/kit/LineBatchImages.h>
#include <korvane3/products/kit/LineCell.h>

class LettrifyThumbnailCell : public LineCell
{
public:
    using LineCell::LineCell;

protected:
    ThumbnailPlace findThumbnail() override;
};

class LettrifyBatchImages : public LineBatchImages
{
    juce::Image findImage (const KvProductData&) const override;
};
