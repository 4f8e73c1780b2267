// A cell that may stand for a folder of items, or for the way out of one. A folder is drawn around the picture that it shows.
#pragma once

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
    std::vector<Mark> getMarks() const override;

    bool isFolder() const        { return item->productData->isFolder; }
    bool isWayOut() const        { return item->productData->getItemID() == ".."; }
};
