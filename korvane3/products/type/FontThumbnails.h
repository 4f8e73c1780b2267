// The pictures of what the type line lists: packages bring their own, and the usual folders have one in the skin.
#pragma once

#include <korvane3/products/kit/FolderCell.h>
#include <korvane3/products/kit/LineBatchImages.h>
#include <korvane3/products/type/FontRecord.h>

// Invalid when there is none. Any thread.
namespace LettrifyDataHandler
{
    juce::File getPackageToShow (const LettrifyProductData&);    // its own; of a folder one that it holds
    juce::Image GetLettrifyThumbnailImage (const LettrifyProductData&);
    juce::Image GetLettrifyPreviewImage (const LettrifyProductData&);
}

class LettrifyThumbnailCell : public FolderCell
{
public:
    using FolderCell::FolderCell;

protected:
    ThumbnailPlace findThumbnail() override;
    juce::Image getPlaceholder() const override;
    void pictureIsMissing() override {}    // no pack could bring it
    juce::String getCaption() const override;
    std::vector<Mark> getMarks() const override;
    eLEDType getLamp() override;
    void deleteKeyPressed() override;
    juce::Colour getCellColour() const override;
    bool canBeDragged() const override;
    void showMenu() override;

private:
    bool isDraft() const;
    std::optional<bool> hasLargePictures;    // on this machine
    const LettrifyProductData& getFont() const    { return static_cast<const LettrifyProductData&> (*item->productData); }
};

class LettrifyBatchImages : public LineBatchImages
{
    juce::Image findImage (const KvProductData&) const override;
};
