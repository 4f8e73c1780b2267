/*
 * Registers the line of textures and does its work on items: makes them from presets and packages,
 * draws the marks of their cells, binds pictures to layers for a render and tells what a render
 * lacks. Everything starts from textureOf() and settingsOf(), which give null for an item of
 * another kind, so their callers check. The facade's constructor also sets the functions of
 * Grainblends, through which other code reaches blends without knowing these classes. For a
 * render, the settings say which package each layer needs, and the renderer reads the picture from
 * it.
 */
#include <korvane3/products/cutouts/Grainbench.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/products/kit/ItemIcons.h>
#include <korvane3/products/kit/ShareButton.h>
#include <korvane3/remixer/layers/AddEffectMenu.h>
#include <kit/ProductNumbers.h>
#include <widgetry/grid/RUiBrowserListBox.h>
#include <widgetry/skin/SkinImage.h>

using juce::File;
using juce::String;

// The type line goes on using the essential ones.
static File findUnneededTextures (const String& volume)
{
    // Both halves must hold: the essential volume is kept while at least one volume of the type
    // line is installed. No file as the answer means that there is nothing to name as unneeded.
    const bool isNeeded = volume == essentialTextures
                       && ! KorvaneDB::getInstalledVolumes (ProductNames::getProductNameOnProductType (kTzFonts)).empty();
    return isNeeded ? File() : textureFolderOf (volume);
}

// A static object, so the line is registered during static initialisation, before anything can ask
// for it. The designated initialisers have to stay in the order in which the members are declared,
// or this doesn't compile.
static const ProductLine::Registration line
{ {
    .type = kGrainbench, .facadeName = "Grainbench", .create = newFacade<GrainbenchFacade>,
    .browse = { .holds = "Textures", .cellWidth = 164, .cellHeight = 144, .dragImage = "GBK_icon_verysml_star", .treeLogo = "Grainbench",
                .view = LineView::thumbnails, .libraryBrowser = true, .showsSearchResults = true,
                .thumbnails = ThumbnailView { 120, 5, true, 120 }, .notSearched = true },
    .catalog = { .keepsSourceSize = true },
    .install = { .wizardFrom = 1, .banner = "GB_Image_Vertical.png"_skin, .extrasOf = findUnneededTextures },
    .store = { .previews = "Standard", .ownFolder = textureFolderOf },
    .settings = { .effects = AddEffectMenu::tile }
} };

static const GbkProductData* textureOf (const KvBatchItemDS& item)
{
    // A cast of a null pointer gives null, so an item without product data needs no check of its
    // own.
    return dynamic_cast<const GbkProductData*> (item.productData.get());
}

// The settings can be changed even through a const item, as a unique_ptr doesn't pass its
// constness on; useWholePictures below changes them.
static GBKSettings* settingsOf (const KvBatchItemDS& item)            { return dynamic_cast<GBKSettings*> (item.itemSettings.get()); }

//---- Items of presets

std::unique_ptr<KvBatchItemDS> GBKUtils::GetBatchItem (const juce::XmlElement& preset)
{
    auto settings = std::make_unique<GBKSettings>();
    settings->LoadPresetXml (preset);
    const GbkProductData* first = nullptr;

    // The first layer whose texture is known stands for the whole preset. If layer 0 shows an
    // unknown texture and layer 1 a known one, the item gets the record of layer 1.
    for (const auto* layer : settings->composition->GetAllLayers())
        first = first != nullptr ? first : settings->getTexture (*layer);

    if (first != nullptr && settings->composition->GetAllLayers().size() == 1)
        settings->wasReadFromList (*first);    // a single texture still follows its canvas

    auto item = std::make_unique<KvBatchItemDS>();
    // If no layer has a known texture, the item is still made, with settings but without product
    // data. Users of such an item have to expect the null.
    item->productData = first != nullptr ? first->createCopy() : nullptr;
    item->itemSettings = std::move (settings);
    return item;
}

std::unique_ptr<KvBatchItemDS> GBKUtils::GetBatchItemFromGrainblend (const File& package)
{
    // The extension is tested here because GetProductDataFromGrainblend() would accept other
    // packages as well and call them textures.
    auto record = package.hasFileExtension ("tzGrainblend") ? GbkProductData::GetProductDataFromGrainblend (package) : nullptr;

    if (record == nullptr)
        return nullptr;

    auto item = std::make_unique<KvBatchItemDS>();
    item->itemSettings = std::make_unique<GBKSettings>();
    // This must come before the move in the next line, which leaves the record null.
    item->itemSettings->applySettingsFromProductData (*record);
    item->productData = std::move (record);
    return item;
}

//---- Cells

static bool isDraft (const KvBatchItemDS& item)
{
    return textureOf (item) != nullptr && textureOf (item)->statusInfo == GbkProductData::draft;
}

// Works together with getPlaceholder(): a draft gets an empty place here, and its common picture
// there.
ThumbnailPlace TextureCell::findThumbnail()         { return isDraft (*item) ? ThumbnailPlace() : PackagedStillCell::findThumbnail(); }

juce::Image TextureCell::getPlaceholder() const
{
    return isDraft (*item) ? juce::Image ("Draft.png"_skin) : PackagedStillCell::getPlaceholder();
}

std::vector<LineCell::Mark> TextureCell::getMarks() const
{
    const auto* texture = textureOf (*item);

    if (texture == nullptr)
        return {};

    const int seam = texture->seamId == 1 ? 4 : texture->seamId;    // "Seamless" is so both ways
    auto marks = ItemIcons { .alphaKind = texture->alphaType, .seam = seam }.getMarks();

    // The button for sharing is only for blends in the user's own folder; textures and blends of
    // any other status end here with the plain marks.
    if (texture->kind != GbkProductData::blend || texture->statusInfo != GbkProductData::my)
        return marks;

    // The functions for the button hold copies of the file, since they can run long after this
    // call, when the cell shows another item.
    const auto upload = [package = texture->findPackage()] (const LYPresetData& edited, const String& volumes, auto ended)
    {
        return PresetUtilities::UploadGrainblend (package, "Grainblend", edited, volumes, std::move (ended));
    };
    const auto getItem = [package = texture->findPackage()] { return GBKUtils::GetBatchItemFromGrainblend (package); };
    marks.push_back (ShareButton { "Grainblend", "Uploading Grainblend", "Textures", texture->findPackage(), getItem,
                                   upload }.getMark (texture->fileUniqueId, getGrid()));
    return marks;
}

//---- Renderer

bool GBKRenderer::bindTexture (Layer& layer, const GbkProductData& texture, const File& installed)
{
    auto package = installed;

    if (texture.isFromContainer())
    {
        // The reference is to the file that the shared pointer holds, so it stays valid when the
        // vector grows for later layers. The entry keeps the folder until bindMedia() starts the
        // next item.
        const auto& folder = *unpacked.emplace_back (makeFolderForNow());
        QFFileReader download;

        // If the download can't be loaded or unpacked, the package remains the one that was passed
        // in, and the importer below decides whether it is usable.
        if (download.LoadFile (rootPath + ".tzd")
             && download.ExtractDataFiletoLocation (texture.getPreviewFileName(), folder.getFullPathName(), QFFContentType::source, true))
            package = folder.getChildFile (texture.getPreviewFileName());
    }

    const TextureImporter importer (package);
    auto& source = bindStill (layer, texture);
    source.alphaType = Straight;

    // showPicture() is tried only on a package that passed isSound(); a failure of either ends in
    // the same message.
    if (importer.isSound() && importer.showPicture (source))
        return true;

    return refuse ("The picture of " + texture.getItemID() + " can't be read from " + package.getFileName() + ".");
}

// Copies of layers have no sources.
bool GBKRenderer::bindMedia (const KvVideoProductData&, const KvVideoItemSettings& settings, Composition& copy)
{
    // A cast to a reference throws std::bad_cast for settings of another line instead of giving
    // null.
    const auto& blend = dynamic_cast<const GBKSettings&> (settings);
    unpacked.clear();

    for (int i = 0; i < copy.GetAllLayers().size(); ++i)
    {
        // Layers are paired by index, so the copy must have them in the same order as the
        // original. The original is the one asked for texture and package.
        const auto& shown = *settings.composition->GetLayerAt (i);

        // Hidden layers and those without a known texture are skipped and don't fail the render.
        // The first texture that can't be bound does, and the layers after it are left unbound.
        if (const auto* texture = shown.visible ? blend.getTexture (shown) : nullptr; texture != nullptr
             && ! bindTexture (*copy.GetLayerAt (i), *texture, blend.findPackage (shown)))
            return false;
    }

    return true;
}

//---- Facade

GrainbenchFacade::GrainbenchFacade (const ProductLine& row) : LineFacadeOf (row)
{
    Grainblends::GetXmlElementFor = [] (const KvBatchItemDS& item) { const auto* blend = settingsOf (item); return blend != nullptr
                                                                         ? blend->GetXmlElementFor() : nullptr; };
    Grainblends::GetBatchItem = GBKUtils::GetBatchItem;
    Grainblends::GetBatchItemFromGrainblend = GBKUtils::GetBatchItemFromGrainblend;
    Grainblends::GetAllTextureUIds = [] (const KvBatchItemDS& item) { const auto* blend = settingsOf (item); return blend != nullptr
                                                                          ? blend->GetAllTextureUIds() : juce::StringArray(); };
    Grainblends::getPackage = [] (const KvBatchItemDS& item) { const auto* texture = textureOf (item); return texture != nullptr
                                                                   ? texture->findPackage() : File(); };
    Grainblends::useWholePictures = [] (KvBatchItemDS& item) { if (auto* blend = settingsOf (item)) blend->useWholePictures(); };
}

void GrainbenchFacade::UpdatePreviewInstallPathOnVolume (const String& volume, const String& version, KvBatchItems& items)
{
    LineFacadeOf::UpdatePreviewInstallPathOnVolume (volume, version, items);

    // Runs after the base class so that its value is replaced. Here the folder is the path of the
    // package itself, and empty if none was found.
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
    // Only the disc of the first missing texture is named, even if the others lie on different
    // ones. A texture without a disc id is left to refusal().
    const auto missing = settings != nullptr ? settings->getMissing() : std::vector<const GbkProductData*>();
    return missing.empty() ? Disc() : Disc { missing.front()->discId, missing.front()->getDiscIDWithProductName() };
}

String GrainbenchFacade::refusal (const KvBatchItemDS& item)
{
    const auto* settings = settingsOf (item);

    // An empty text means that nothing speaks against rendering.
    if (settings == nullptr)
        return {};

    // Textures that have a disc are passed over, as getNeededDisc() can name it; for the rest,
    // installing the volume is the only way.
    for (const auto* texture : settings->getMissing())
        if (texture->discId.isEmpty())
            return "Rendering failed. The texture " + texture->itemId + " of " + texture->volumeName
                 + " is missing. Install this volume and try again.";

    return settings->isBlend() && settings->composition->GetAllLayers().isEmpty()
               ? "Rendering failed. The Grainblend " + item.productData->getItemName() + " can't be read." : String();
}
