// A cell of the thumbnail grid for an item of a line: its picture from the volume's pack, centred where it is smaller than the cells of
// the line, and small marks at the bottom right.
#pragma once

#include <korvane3/browser/grid/ItemCell.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/KvVideoProductData.h>

class LineCell : public KvThumbnailPreviewCell
{
public:
    explicit LineCell (KvBatchItemDS& shown) : KvThumbnailPreviewCell (&shown) {}

protected:
    std::vector<Mark> getMarks() const override;    // by default for the sounds that play with the item
    // What the list has in that column. It is faded while a preview is missing that it needs.
    void addSwitches (std::vector<Mark>&, const char* column, bool needsPreview = false) const;

    const KvVideoProductData* getRecord() const    { return dynamic_cast<const KvVideoProductData*> (item->productData.get()); }

    ThumbnailPlace findThumbnail() override;
    juce::Colour getCellColour() const override;
};

// Of lines whose backgrounds may be transparent: a mark says so.
class BackgroundCell : public LineCell
{
public:
    using LineCell::LineCell;

private:
    std::vector<Mark> getMarks() const override;
};
