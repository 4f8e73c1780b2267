// A cell that may stand for a folder of items, or for the way out of one. A folder is drawn around the picture that it shows.
#pragma once

#include <korvane3/data/records/ParentEntry.h>
#include <korvane3/products/kit/LineCell.h>

class FolderCell : public LineCell
{
public:
    using LineCell::LineCell;

protected:
    juce::Image getPlaceholder() const override;
    juce::Rectangle<int> getPlaceOf (const juce::Image&) const override;
    void paintBehind (juce::Graphics&) override;
    void paintInFront (juce::Graphics&) override;
    bool hasFrame() const override                { return ! isFolder(); }
    std::vector<Mark> getMarks() const override;

    juce::Rectangle<int> getFolderBox() const     { return getPictureBox().expanded (inset); }
    bool isFolder() const        { return item->productData->isFolder; }
    bool isWayOut() const        { return ParentEntry::is (item); }
};

// A cell for a folder of items that the catalog doesn't know as an item.
struct FolderRecord
{
    KvBatchItemDS folder;
};

class FolderSetCell : FolderRecord, public FolderCell
{
public:
    FolderSetCell (std::unique_ptr<KvProductData>, const folderDataJuceStr&, const ThumbnailPlace&);

private:
    std::vector<Mark> getMarks() const override { return {}; }
    juce::String getCaption() const override;
    juce::String getItemTip() const override    { return shown.name; }
    ThumbnailPlace findThumbnail() override     { return picture; }
    eLEDType getLamp() override                 { return shown.isListed ? eActive : eNoLED; }

    const folderDataJuceStr shown;
    const ThumbnailPlace picture;
};
