/*
 * Adds the button for sharing to the cells of the user's own fonts, and prepares what an upload
 * needs. `getMarks` builds the button from two closures: one makes the item to upload through
 * `GetBatchItemToUpload`, the other sends the package. `UploadFontLayout` does the sending for a
 * layout, with the preset data read from the package itself.
 */
#include <korvane3/products/type/ShareableFontCell.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/products/kit/ShareButton.h>
#include <korvane3/products/type/FontLayout.h>
#include <korvane3/products/type/TextSettings.h>
#include <widgetry/grid/RUiBrowserListBox.h>

using juce::File;
using juce::String;
using Record = LettrifyProductData;

std::unique_ptr<KvBatchItemDS> PresetUtilities::GetBatchItemToUpload (const Record& font)
{
    if (! font.getPreset().hasFileExtension ("tzfont") || ! TextureImporter (font.getPreset()).isSound())
        return nullptr;

    auto item = std::make_unique<KvBatchItemDS>();
    item->productData = font.createCopy();
    item->itemSettings = std::make_unique<LettrifySettings>();
    item->itemSettings->applySettingsFromProductData (font);
    return item;
}

bool PresetUtilities::UploadFontLayout (const File& package, const String& productId, const LYPresetData* edited)
{
    const TextureImporter layout (package);
    const auto entry = layout.open (gLayoutFileName, QFFContentType::xml);
    // Each step needs the one before: without a readable entry nothing is loaded, and without an
    // item the function returns false before anything is sent.
    const auto item = entry != nullptr ? LoadFontLayout (*entry) : nullptr;
    return item != nullptr
        && UploadPreset (package, productId, {}, static_cast<LettrifySettings&> (*item->itemSettings).presetData, edited);
}

std::vector<ShareableFontCell::Mark> ShareableFontCell::getMarks() const
{
    auto marks = LettrifyThumbnailCell::getMarks();
    const auto& font = static_cast<const Record&> (*item->productData);

    if (font.isFolder || font.statusInfo != Record::my || ! font.package.hasFileExtension ("tzfont"))
        return marks;

    // Reading the package at every repaint would be slow, so the id is kept. It is mutable because
    // this method is const.
    if (! uniqueId)
        uniqueId = TextureImporter (font.package).GetUniqueIdForTzX();

    // Both closures hold a copy of the record, since they run later, when the cell may show
    // another item or be gone.
    const auto upload = [font] (const LYPresetData& edited, const String& volumes, auto ended)
    {
        return PresetUtilities::UploadFont (font.getPreset(), PresetUtilities::getCommunityProductId (font.volumeName), volumes, &edited,
                                            std::move (ended));
    };
    const auto getItem = [font] { return PresetUtilities::GetBatchItemToUpload (font); };
    marks.push_back (ShareButton { "Font", "Uploading Font..", "TzFonts", font.getPreset(), getItem,
                                   upload }.getMark (*uniqueId, getGrid()));
    marks.back().place = Mark::topLeft;
    return marks;
}
