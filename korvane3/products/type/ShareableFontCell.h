// A cell of the type line's browser. On the user's own fonts it has the button that shares them, and says how far that has got.
#pragma once

#include <korvane3/products/type/FontThumbnails.h>

class LYPresetData;

class ShareableFontCell : public LettrifyThumbnailCell
{
public:
    using LettrifyThumbnailCell::LettrifyThumbnailCell;

    std::vector<Mark> getMarks() const override;

private:
    mutable std::optional<juce::String> uniqueId;    // read from the package when it is first drawn
};

namespace PresetUtilities
{
    // The item has no output settings. Null: the package is damaged.
    std::unique_ptr<KvBatchItemDS> GetBatchItemToUpload (const LettrifyProductData& font);

    // As UploadFont. The layout's own preset says which textures and patterns go with it. Nothing in the program calls this.
    bool UploadFontLayout (const juce::File& package, const juce::String& productId, const LYPresetData* edited);
}
