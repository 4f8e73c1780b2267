#include <korvane3/products/cutouts/Grainbench.h>
#include <korvane3/downloads/community/PresetSharing.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/products/kit/ItemIcons.h>
#include <kit/ProgramFolders.h>
#include <typeshelf/GeneralUtils.h>
#include <typeshelf/forms/CommunityForms.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinImage.h>

using juce::File;
using juce::String;

static const GbkProductData* textureOf (const KvBatchItemDS& item)    { return dynamic_cast<const GbkProductData*> (item.productData.get()); }
static const GBKSettings* settingsOf (const KvBatchItemDS& item)      { return dynamic_cast<const GBKSettings*> (item.itemSettings.get()); }

//---- Items of presets

std::unique_ptr<KvBatchItemDS> GBKUtils::GetBatchItem (const juce::XmlElement& preset)
{
    auto settings = std::make_unique<GBKSettings>();
    settings->LoadPresetXml (preset);
    const GbkProductData* first = nullptr;

    for (const auto* layer : settings->composition->GetAllLayers())
        first = first != nullptr ? first : settings->getTexture (*layer);

    auto item = std::make_unique<KvBatchItemDS>();
    item->productData = first != nullptr ? first->createCopy() : nullptr;
    item->itemSettings = std::move (settings);
    return item;
}

std::unique_ptr<KvBatchItemDS> GBKUtils::GetBatchItemFromGrainblend (const File& package)
{
    auto record = package.hasFileExtension ("tzGrainblend") ? GbkProductData::GetProductDataFromGrainblend (package) : nullptr;

    if (record == nullptr)
        return nullptr;

    auto item = std::make_unique<KvBatchItemDS>();
    item->itemSettings = std::make_unique<GBKSettings>();
    item->itemSettings->applySettingsFromProductData (*record);
    item->productData = std::move (record);
    return item;
}

//---- Sharing

void GBKUtils::UploadButtonHandling (const GbkProductData& blend, std::function<void()> stateChanged)
{
    if (! GeneralUtils::isUserLoggedIn())
        return (void) Utilities::showErrorMessageDialog (InfoDialog, "Please Sign-In to upload.");

    const auto package = blend.findPackage();
    const auto info = TextureImporter (package).getInfo();
    const auto agreement = File (Utilities::getProductSpecificFolder()).getChildFile ("Textures/License/CommunitySharingAgreement.txt");
    LYPresetData edited;
    edited.name = info.getStringAttribute ("presetName");
    edited.keywords = info.getStringAttribute ("keywords");
    edited.description = info.getStringAttribute ("description");

    if (! RUiAlertWindowManager::ShowUploadPresetDialog ("Korvane 3 - Upload Grainblend", edited.name, edited.description, edited.keywords, agreement))
        return;

    juce::StringArray volumes;
    const auto item = GetBatchItemFromGrainblend (package);

    if (item != nullptr)
        item->itemSettings->SetVolumeDependencyDescription (volumes);

    if (item == nullptr || ! PresetUtilities::UploadGrainblend (package, "Grainblend", edited, volumes.joinIntoString (","), [stateChanged] (bool) { stateChanged(); }))
        GeneralUtils::tellUser ("Failed to upload file : " + edited.name);

    stateChanged();
}

std::vector<LineCell::Mark> TextureCell::getMarks() const
{
    using enum PresetUtilities::UploadState;
    const auto* texture = textureOf (*item);

    if (texture == nullptr)
        return {};

    const int seam = texture->seamId == 1 ? 4 : texture->seamId;    // "Seamless" is so both ways
    auto marks = ItemIcons { .alphaKind = texture->alphaType, .seam = seam }.getMarks();

    if (texture->kind != GbkProductData::blend || texture->statusInfo != GbkProductData::my)
        return marks;

    // The cell may be gone before the form is closed.
    const auto upload = [blend = *texture, grid = SafePointer<Component> (getGrid())]
    {
        GBKUtils::UploadButtonHandling (blend, [grid] { if (grid != nullptr) grid.getComponent()->repaint(); });
    };

    const auto state = PresetUtilities::getUploadState (texture->fileUniqueId);
    marks.push_back (state == uploaded    ? Mark { .icon = "Uploaded.png"_skin, .tip = "Uploaded", .place = Mark::beforeCaption }
                     : state == uploading ? Mark { .icon = "Uploading.png"_skin, .tip = "Uploading Grainblend", .place = Mark::beforeCaption }
                                          : Mark { .icon = "Upload.png"_skin, .tip = "Upload Grainblend", .clicked = upload, .place = Mark::beforeCaption });
    return marks;
}

//---- Renderer

bool GBKRenderer::bindTexture (Layer& layer, const GbkProductData& texture, const File& installed)
{
    auto package = installed;

    if (texture.isFromContainer())
    {
        const auto& folder = *unpacked.emplace_back (makeFolderForNow());
        QFFileReader download;

        if (download.LoadFile (rootPath + ".tzd") && download.ExtractDataFiletoLocation (texture.getPreviewFileName(), folder.getFullPathName(), QFFContentType::source, true))
            package = folder.getChildFile (texture.getPreviewFileName());
    }

    const TextureImporter importer (package);
    auto& source = bindStill (layer, texture);
    source.alphaType = Straight;

    if (importer.isSound() && importer.showPicture (source))
        return true;

    juce::Logger::writeToLog (texture.getItemID() + ": its picture can't be read from " + package.getFullPathName());
    return false;
}

// Copies of layers have no sources.
bool GBKRenderer::bindMedia (const KvVideoProductData&, const KvVideoItemSettings& settings, Composition& copy)
{
    const auto& blend = dynamic_cast<const GBKSettings&> (settings);
    unpacked.clear();

    for (int i = 0; i < copy.GetAllLayers().size(); ++i)
    {
        const auto& shown = *settings.composition->GetLayerAt (i);

        if (const auto* texture = shown.visible ? blend.getTexture (shown) : nullptr; texture != nullptr && ! bindTexture (*copy.GetLayerAt (i), *texture, blend.findPackage (shown)))
            return false;
    }

    return true;
}

//---- Facade

GrainbenchFacade::GrainbenchFacade (const ProductLine& row) : LineFacadeOf (row)
{
    Grainblends::GetXmlElementFor = [] (const KvBatchItemDS& item) { const auto* blend = settingsOf (item); return blend != nullptr ? blend->GetXmlElementFor() : nullptr; };
    Grainblends::GetBatchItem = GBKUtils::GetBatchItem;
    Grainblends::GetAllTextureUIds = [] (const KvBatchItemDS& item) { const auto* blend = settingsOf (item); return blend != nullptr ? blend->GetAllTextureUIds() : juce::StringArray(); };
    Grainblends::getPackage = [] (const KvBatchItemDS& item) { const auto* texture = textureOf (item); return texture != nullptr ? texture->findPackage() : File(); };
}

void GrainbenchFacade::UpdatePreviewInstallPathOnVolume (const String& volume, const String& version, KvBatchItems& items)
{
    LineFacadeOf::UpdatePreviewInstallPathOnVolume (volume, version, items);

    for (auto* item : items)
        if (const auto* texture = textureOf (*item); texture != nullptr && ! texture->isFromContainer())
            item->productData->catalogFolder = texture->findPackage().getFullPathName();
}

std::optional<String> GrainbenchFacade::sourceRoot (KvBatchItemDS& item)
{
    const auto* texture = textureOf (item);
    return texture != nullptr && ! texture->isFromContainer() ? std::optional<String> (getFacadeName()) : std::nullopt;
}

KvFacade::Disc GrainbenchFacade::getNeededDisc (const KvBatchItemDS& item)
{
    const auto* settings = settingsOf (item);
    const auto missing = settings != nullptr ? settings->getMissing() : std::vector<const GbkProductData*>();
    return missing.empty() ? Disc() : Disc { missing.front()->discId, missing.front()->getDiscIDWithProductName() };
}

String GrainbenchFacade::refusal (const KvBatchItemDS& item)
{
    const auto* settings = settingsOf (item);

    if (settings == nullptr)
        return {};

    for (const auto* texture : settings->getMissing())
        if (texture->discId.isEmpty())
            return "Rendering failed. The texture " + texture->itemId + " of " + texture->volumeName + " is missing. Install this volume and try again.";

    return settings->isBlend() && settings->composition->GetAllLayers().isEmpty() ? "Rendering failed. The Grainblend " + item.productData->getItemName() + " can't be read." : String();
}
