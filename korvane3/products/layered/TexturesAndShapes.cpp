#include <korvane3/products/layered/TexturesAndShapes.h>
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/catalog/PicturesToDrag.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/data/queries/LineKeys.h>
#include <korvane3/data/records/ParentEntry.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/products/cutouts/Cutoutia.h>
#include <korvane3/products/kit/FileMenuEntries.h>
#include <korvane3/products/kit/ItemIcons.h>
#include <korvane3/remixer/export/QuickExport.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>
#include <platform/media/ForeignPicture.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;
using juce::String;

static const LineKeys catalogKeys
{
    { kTextures, kShapebench, kQuilloraCollections },
    { "folderoption", "parentcontentid", "psdFileName", "matteName", "res_dpi", "topFolder", "versionName", "itemType", "extn", "alphaType",
      "seamlesslevel", "lowResx", "lowResy", "midResx", "midResy", "MediumSize", "HighSize", "HighDiscID", "HighDiscNum", "PSDDiscID",
      "PSDDiscNum", "LowZipFileName", "MedZipFileName", "HighZipFileName", "PSDZipFileName" }
};

static InstallChoices getTextureChoices()
{
    return { InstallChoices::usualQualities(), InstallChoice { kInstallHigh, &InstallSizes::high, "Full Installation" }, true };
}

static InstallChoices getCollectionChoices()
{
    auto choices = InstallChoices::usualQualities();
    choices.push_back ({ kInstallFull, &InstallSizes::all,
                         "Install Layered Photoshop files and full Resolution matching graphics and previews" });
    return { choices, InstallChoices::fullInstallation(), true };
}

static InstallChoices getVectorChoices()
{
    return { .choices = { { kInstallLow,    &InstallSizes::previews, "Install all Vectors and Low Resolution Graphics" },
                          { kInstallMedium, &InstallSizes::medium,   "Install all Vectors, Medium and Low Resolution Graphics" },
                          { kInstallHigh,   &InstallSizes::high,     "Install all Vectors, High, Medium and Low Resolution Graphics" } },
             .full = InstallChoices::fullInstallation(), .haveTextures = true, .texturesNeedFull = true };
}

static juce::File folderOfTextures (const juce::String&)    { return getStandardTextureFolder(); }

static const ProductLine::Registration shapebench
{ {
    .type = kShapebench, .facadeName = "Shapebench", .create = newFacade<PictureLibraryFacade>, .kind = ItemKind::layeredPicture,
    .browse = { .holds = "Graphic elements",
                .dragImage = "SBK_drag_icon", .treeLogo = "Sbk_tree_logo", .view = LineView::thumbnails, .libraryBrowser = true,
                .showsSearchResults = true, .search = PictureLibraryFacade::search,
                .thumbnails = ThumbnailView { 300, 3, true, 300, false } },
    .catalog = { .refersToItems = true, .filterTree = true, .numbersDiscs = true },
    .install = { .wizardFrom = 1, .choices = getVectorChoices },
    .store = { .previews = "Low", .others = { { { "Korvane3" }, { "Vectors", "Vectors" } } }, .partFolder = folderOfTextures },
    .settings = { .hasDocuments = true }
} };

static const ProductLine::Registration textures
{ {
    .type = kTextures, .facadeName = "Textures", .create = newFacade<PictureLibraryFacade>, .kind = ItemKind::layeredPicture,
    .browse = { .holds = "Textures",
                .dragImage = "Texture_drag", .treeLogo = "Texture_tree_logo", .view = LineView::thumbnails, .libraryBrowser = true,
                .showsSearchResults = true, .search = PictureLibraryFacade::search,
                .thumbnails = ThumbnailView { 160, 3, true, 160, false } },
    .catalog = { .filterTree = true },
    .install = { .wizardFrom = 1, .choices = getTextureChoices, .banner = "V1 Texture_ver.jpg"_skin },
    .store = { .previews = "Low", .others = { { { "Korvane3" } } }, .partFolder = folderOfTextures }
} };

static const ProductLine::Registration quilloraCollections
{ {
    .type = kQuilloraCollections, .facadeName = "Quillora Collections", .create = newFacade<PictureLibraryFacade>,
    .kind = ItemKind::layeredPicture,
    .browse = { .holds = "Pictures with layers",
                .dragImage = "QD2011_drag_icon", .treeLogo = "QD2011_tree_logo", .view = LineView::thumbnails, .libraryBrowser = true,
                .showsSearchResults = true, .search = PictureLibraryFacade::search,
                .thumbnails = ThumbnailView { 300, 3, true, 300, false } },
    .catalog = { .filterTree = true },
    .install = { .wizardFrom = 1, .choices = getCollectionChoices, .banner = "V1 Texture_ver.jpg"_skin },
    .store = { .previews = "Low", .others = { { { "Korvane3" } } }, .partFolder = collectionFolderOf },
    .settings = { .hasDocuments = true }
} };

static const LibraryPictureData* pictureOf (const KvBatchItemDS& item)
{
    return dynamic_cast<const LibraryPictureData*> (item.productData.get());
}

//---- Record

void LibraryPictureData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    KvQuilloraProductData::fillFromCatalog (category, row);
    parentId.clear();                      // the qualities are the folders
    folderName = row.text ("versionName");
    seamlessLevel = row.integer ("seamlesslevel");
    alphaType = row.integer ("alphaType");
    kindOfOriginal = row.integer ("itemType");
    extension = row.text ("extn");

    if (previewDiscId.isEmpty())
        previewDiscId = category.volumePreviewDiscId;

    low = { row.text ("LowZipFileName"), previewDiscId, previewDiscNumber, { row.integer ("lowResx"), row.integer ("lowResy") } };
    medium = { row.text ("MedZipFileName"), discId, discNumber, { row.integer ("midResx"), row.integer ("midResy") } };
    high = { row.text ("HighZipFileName"), row.text ("HighDiscID"), row.integer ("HighDiscNum"), { width, height } };
    layered = { row.text ("PSDZipFileName"), row.text ("PSDDiscID"), row.integer ("PSDDiscNum"), { width, height } };

    option = category.option;
    catalogFolder = category.catalogFolder + "/" + getPreviewFileName();
}

static float ratioOf (juce::Point<int> part, const KvVideoProductData& whole)
{
    const int longest = std::max (whole.width, whole.height);
    return longest > 0 ? (float) std::max (part.x, part.y) / (float) longest : 0;
}

CutoutiaProductData LibraryPictureData::asCutout() const
{
    CutoutiaProductData cutout (*this);
    cutout.resDpi = resDpi;
    cutout.extension = extension;
    cutout.kindOfOriginal = kindOfOriginal;
    cutout.selectedItemType = selectedItemType;
    cutout.highDiscId = high.discId;
    cutout.highDiscNumber = high.discNumber;
    cutout.fullDiscId = layered.discId;
    cutout.fullDiscNumber = layered.discNumber;
    cutout.zipFiles = { low.zipFile, medium.zipFile, high.zipFile, layered.zipFile };
    cutout.lowRatio = ratioOf (low.size, *this);
    cutout.mediumRatio = ratioOf (medium.size, *this);
    return cutout;
}

String LibraryPictureData::getAttributeText (const String& column) const
{
    if (isFolder)
        return column == "Description" ? folderName : String();

    return KvQuilloraProductData::getAttributeText (column);
}

//---- Pictures and cell

juce::Image LibraryPictureImages::findImage (const KvProductData& picture) const
{
    String folder;
    auto option = kPreviewsOnWeb;
    picture.getPreviewsInstallPath (folder, option);
    return File::isAbsolutePath (folder) ? media::loadForeignPicture (File (folder).getChildFile (picture.getPreviewFileName()))
                                         : juce::Image();
}

// Volumes have a small picture of each, too, which is there at once.
ThumbnailPlace LibraryPictureCell::findThumbnail()
{
    const auto& picture = *item->productData;

    if (! File::isAbsolutePath (picture.catalogFolder))
        return {};

    const File low (picture.catalogFolder), small = low.getParentDirectory().getSiblingFile (picture.itemId + ".jpg");
    const bool isFast = K4BrowserController::GetInstance()->GetPreviewType() != K4BrowserController::standardPreview;
    return { isFast && small.existsAsFile() ? small : low };
}

String LibraryPictureCell::getCaption() const
{
    const auto name = isFolder() ? String() : item->productData->getItemName();
    return isFolder() || name.isNotEmpty() ? name : KvQuilloraThumbnailCell::getCaption();
}

// Drawings and textures may be transparent.
void LibraryPictureCell::paintBehind (juce::Graphics& g)
{
    if (const auto* picture = pictureOf (*item); picture != nullptr && ! picture->isFolder && picture->productType != kQuilloraCollections)
    {
        g.setColour (juce::Colour (0xff4b4b4b));
        g.fillRect (getPictureBox());
    }
    else
    {
        KvQuilloraThumbnailCell::paintBehind (g);
    }
}

void LibraryPictureCell::paintInFront (juce::Graphics& g)
{
    KvQuilloraThumbnailCell::paintInFront (g);

    if (isFolder())
    {
        g.setColour (juce::Colours::white);
        g.setFont (SkinSelector::getSkinInstance().getFont (13));
        g.drawText (pictureOf (*item)->folderName, getPictureBox().reduced (8, 4).removeFromBottom (getPictureBox().getHeight() / 3),
                    juce::Justification::centred);
    }
}

std::vector<LineCell::Mark> LibraryPictureCell::getMarks() const
{
    const auto* picture = pictureOf (*item);

    if (picture == nullptr)
        return {};

    if (isFolder() || isWayOut())
        return FolderCell::getMarks();

    const auto menuOf = [picture] (ItemIcons::Icon icon)
    {
        return icon == ItemIcons::layered ? picture->getDocumentMenu() : icon == ItemIcons::vector ? picture->getVectorMenu()
             : picture->productType != kTextures ? picture->getExportMenu() : MenuTable();
    };

    constexpr int vectors = 1, document = 2;
    const int kind = picture->kindOfOriginal;
    return ItemIcons { .hasQuickExport = true, .seam = picture->seamlessLevel, .graphics = kind == vectors || kind == document ? kind : 0,
                       .menuOf = menuOf,
                       .clicked = [shown = item] (auto) { QuickExport::show (*shown); } }.getMarks();
}

//---- Browser

static PictureLibraryFacade* facadeOf (ProductTypes line)
{
    return dynamic_cast<PictureLibraryFacade*> (KvFacadeFactory::getInstance()->getFacadeByType (line));
}

std::unique_ptr<KvBatchItems> PictureLibraryFacade::getFolderItems (const KvBatchItemDS& item)
{
    const auto* picture = pictureOf (item);
    return picture != nullptr && picture->isFolder ? controller.listFolder (picture->folderName) : nullptr;
}

std::unique_ptr<KvBatchItems> PictureLibraryFacade::search (const String& text)
{
    auto* facade = facadeOf (KvDataModel::getInstance()->getCurrentViewedProduct());
    return facade != nullptr ? facade->controller.getFilterData().CTASearchWord (text) : nullptr;
}

bool PictureLibraryFacade::openItem (KvBatchItemDS& item)
{
    const auto* picture = pictureOf (item);

    if (picture == nullptr || ! (picture->isFolder || ParentEntry::is (*picture)))
        return false;

    controller.openFolder (picture->isFolder ? String (picture->folderName) : String());    // the item is gone after it
    return true;
}

//---- Menus

// What is selected is added in that form.
static MenuEntry addAs (int kindOfOriginal)
{
    return MenuEntries::addToBatch ("Add to Batch", [=]
    {
        if (auto* shown = getItemsInView())
            for (auto* selected : shown->getSelectedItemsData())
                if (auto* picture = dynamic_cast<LibraryPictureData*> (selected->productData.get()))
                    picture->selectedItemType = kindOfOriginal;
    });
}

static MenuEntry exportAs (LibraryPictureData picture, int kindOfOriginal)
{
    KvBatchItemDS item;
    picture.selectedItemType = kindOfOriginal;
    item.productData = picture.createCopy();
    return MenuEntries::quickExport (item);
}

static ItemFile fileOf (const CutoutiaProductData& cutout, const CutoutiaProductData::Version& version,
                        const String& missing = ItemFile().missing)
{
    const auto finder = std::make_shared<CutoutiaProductData> (cutout);
    const bool isInstalled = cutout.findInstalled (version) != File();
    return { .find = [finder, version] { return finder->find (version); }, .disc = cutout.productName + " " + cutout.volumeName + " : "
              + (version.discNumber > 0 ? "Disc " + String (version.discNumber) : String ("Install Disc")),
             .missing = missing, .label = cutout.describe (version, "(Not Installed)"), .isInstalled = isInstalled,
             .isUnpacked = ! isInstalled && version.archive.isNotEmpty() };
}

static std::vector<ItemFile> filesOf (const CutoutiaProductData& cutout)
{
    std::vector<ItemFile> files;

    for (const auto& size : cutout.getSizes())
        files.insert (files.begin(), fileOf (cutout, size));

    return files;
}

static constexpr auto reveal = "Reveal In Finder", send = "Send to External Editor ";

MenuTable LibraryPictureData::getExportMenu() const
{
    const auto files = filesOf (asCutout());
    return { addAs (0), exportAs (*this, 0), MenuEntries::reveal (::reveal, files), MenuEntries::editors (send, kGraphicsEditors, files) };
}

MenuTable LibraryPictureData::getMenu() const
{
    if (productType != kTextures)
        return { addAs (0), exportAs (*this, -1), MenuEntries::info() };

    const auto files = filesOf (asCutout());
    return { addAs (0), MenuEntries::info(), exportAs (*this, 0), MenuEntries::reveal (::reveal, files),
             MenuEntries::editors (send, kGraphicsEditors, files) };
}

MenuTable LibraryPictureData::getDocumentMenu() const
{
    const auto cutout = asCutout();
    const auto document = cutout.getVersion (kCopyDocument, 1);
    const auto installed = ItemFile::at (cutout.findInstalled (document),
                                         "This feature requires you to first make a full installation of the product to the hard - drive");
    auto file = fileOf (cutout, document);
    file.disc = cutout.productName + " : " + cutout.getDiscOf (document);
    return { addAs (2), exportAs (*this, 2), MenuEntries::reveal (::reveal, { installed }),
             MenuEntries::editors (send, kGraphicsEditors, { file }) };
}

MenuTable LibraryPictureData::getVectorMenu() const
{
    const auto cutout = asCutout();
    const std::vector files { ItemFile::at (cutout.findInstalled (cutout.getVersion (kCopyVectors, 1)),
                                            CutoutiaProductData::contentMissing) };
    return { addAs (1), exportAs (*this, 1), MenuEntries::reveal (::reveal, files), MenuEntries::editors (send, kVectorEditors, files) };
}

// The best that is installed.
juce::StringArray PictureLibraryFacade::getFilesToDrag (const KvBatchItemDS& item)
{
    const auto* picture = pictureOf (item);
    File best;

    if (getProductType() == kTextures && picture != nullptr && ! picture->isFolder)
        for (const auto cutout = picture->asCutout(); const auto& size : cutout.getSizes())
            if (const auto file = cutout.findInstalled (size); file.existsAsFile())
                best = file;

    const auto copy = best != File() ? PicturesToDrag::copyOf (best) : File();
    return copy != File() ? juce::StringArray (copy.getFullPathName()) : juce::StringArray();
}

//---- Sources

std::vector<SourceQuality> PictureLibraryFacade::sourceQualities() const
{
    return { { kInstallMedium, "Med" }, { kInstallHigh, "High", "HighDiscID", "HighDiscNum" },
             { kInstallFull, "PSD", "PSDDiscID", "PSDDiscNum" } };
}

//---- As cut-outs

std::unique_ptr<KvBatchItemDS> PictureLibraryFacade::convert (const KvBatchItemDS& item, ProductTypes line)
{
    const auto* picture = pictureOf (item);

    if (picture == nullptr || line != kCutoutia)
        return {};

    auto cutout = std::make_unique<KvBatchItemDS>();
    cutout->productData = picture->asCutout().createCopy();
    return cutout;
}

std::unique_ptr<KvBatchItemDS> PictureLibraryFacade::getBatchFromFile (juce::InputStream& in, ProductTypes type)
{
    const auto stored = LineFacadeOf::getBatchFromFile (in, type);
    auto item = stored != nullptr ? convert (*stored, kCutoutia) : nullptr;

    if (item != nullptr)
    {
        const auto& before = dynamic_cast<const KvQuilloraSettings&> (*stored->itemSettings);
        CutoutiaFacade::giveSettings (*item, (double) before.composition->width / std::max (1, pictureOf (*stored)->width),
                                      before.copyPSD ? kCopyDocument : kRenderPicture, *stored->outputSettings);
    }

    return item;
}
