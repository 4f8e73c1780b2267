// Saves a cut-out or a blend of textures as a look or as a layout.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/editor/library/SavePanel.h>
#include <kit/ProductNumbers.h>

class CTASaveComp : public SavePanel
{
public:
    // The item outlives it. The picture, which may be invalid, is shown and becomes the package's.
    CTASaveComp (const KvBatchItemDS& item, SaveDialogType type, const juce::Image& picture)
        : SavePanel (type, wordingFor (type, isBlend (item)),
                     dynamic_cast<const KvVideoItemSettings&> (*item.itemSettings).composition.get())
    {
        previewImage = picture;
        seamlessButton.setVisible (type == SaveFont && isBlend (item));
    }

    void SetDestinationDirectory (const juce::File& folder)
    {
        SetDestination (folder, dialogType == SaveLayout ? ".tzlayout" : ".tzLooks");
    }

    juce::Image GetThumbnailImage() const                      { return previewImage; }

private:
    static bool isBlend (const KvBatchItemDS& item)            { return item.productData->productType == kGrainbench; }

    static Wording wordingFor (SaveDialogType type, bool ofBlend)
    {
        const bool isLayout = type == SaveLayout;
        return { isLayout ? "Layout" : ofBlend ? "Grainblend" : "Look Preset",
                 ofBlend ? "Leave a comment on your Grainblend" : "Leave a comment",
                 isLayout ? "Layout" : ofBlend ? "Grainblend" : "Look", isLayout ? "Layout" : "Look", {}, {}, true };
    }
};
