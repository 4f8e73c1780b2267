#include <korvane3/products/type/ShareableFontCell.h>
#include <korvane3/downloads/community/PresetSharing.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/products/type/FontLayout.h>
#include <korvane3/products/type/LettrifySettings.h>
#include <kit/ProgramFolders.h>
#include <typeshelf/GeneralUtils.h>
#include <typeshelf/forms/CommunityForms.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/grid/RUiBrowserListBox.h>
#include <widgetry/skin/SkinImage.h>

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
    const auto item = entry != nullptr ? LoadFontLayout (*entry) : nullptr;
    return item != nullptr && UploadPreset (package, productId, {}, static_cast<LettrifySettings&> (*item->itemSettings).presetData, edited);
}

static void askAndUpload (const Record& font, const std::function<void()>& showState)
{
    if (! GeneralUtils::isUserLoggedIn())
        return (void) Utilities::showErrorMessageDialog (InfoDialog, "Please Sign-In to upload.");

    const auto info = TextureImporter (font.getPreset()).getInfo();
    const auto agreement = File (Utilities::getProductSpecificFolder()).getChildFile ("TzFonts/License/CommunitySharingAgreement.txt");
    LYPresetData edited;
    edited.name = info.getStringAttribute ("presetName");
    edited.description = info.getStringAttribute ("description");
    edited.keywords = info.getStringAttribute ("keywords");

    if (! RUiAlertWindowManager::ShowUploadPresetDialog ("Korvane 3 - Upload Font", edited.name, edited.description, edited.keywords, agreement))
        return;

    juce::StringArray volumes;
    const auto item = PresetUtilities::GetBatchItemToUpload (font);

    if (item != nullptr)
        item->itemSettings->SetVolumeDependencyDescription (volumes);

    if (item == nullptr || ! PresetUtilities::UploadFont (font.getPreset(), PresetUtilities::getCommunityProductId (font.volumeName), volumes.joinIntoString (","),
                                                          &edited, [showState] (bool) { showState(); }))
        GeneralUtils::tellUser ("Failed to upload file : " + edited.name);

    showState();
}

std::vector<ShareableFontCell::Mark> ShareableFontCell::getMarks() const
{
    using enum PresetUtilities::UploadState;
    auto marks = LettrifyThumbnailCell::getMarks();
    const auto& font = static_cast<const Record&> (*item->productData);

    if (font.isFolder || font.statusInfo != Record::my || ! font.package.hasFileExtension ("tzfont"))
        return marks;

    if (! uniqueId)
        uniqueId = TextureImporter (font.package).GetUniqueIdForTzX();

    // The cell may be gone before the form is closed.
    const auto upload = [font, grid = SafePointer<Component> (getGrid())]
    {
        askAndUpload (font, [grid] { if (grid != nullptr) grid.getComponent()->repaint(); });
    };

    const auto state = PresetUtilities::getUploadState (*uniqueId);
    marks.push_back (state == uploaded    ? Mark { .icon = "Uploaded.png"_skin, .tip = "Uploaded", .place = Mark::beforeCaption }
                     : state == uploading ? Mark { .icon = "Uploading.png"_skin, .tip = "Uploading Font..", .place = Mark::beforeCaption }
                                          : Mark { .icon = "Upload.png"_skin, .tip = "Upload Font", .clicked = upload, .place = Mark::beforeCaption });
    return marks;
}
