#include <korvane3/products/cutouts/Cutoutia.h>
#include <korvane3/browser/library/K4BrowserController.h>
#include <korvane3/catalog/ImageScaling.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/products/kit/DefaultPairs.h>
#include <korvane3/products/kit/ItemIcons.h>
#include <korvane3/remixer/export/QuickExport.h>
#include <kit/files/FileJobs.h>
#include <widgetry/skin/SkinImage.h>

using juce::File;
using juce::String;

//---- Record

static constexpr CutoutiaProductData::Size sizes[] { { kInstallLow, "Low", 0.125 }, { kInstallMedium, "Med", 0.25 }, { kInstallHigh, "High", 0.5 },
                                                     { kInstallFull, "Full", 1 } };
static constexpr auto documentFolder = "PSD", vectorFolder = "Vectors";

std::span<const CutoutiaProductData::Size> CutoutiaProductData::getSizes()    { return sizes; }

const CutoutiaProductData::Size& CutoutiaProductData::getSizeFor (double scale)
{
    const auto found = std::find_if (std::begin (sizes), std::end (sizes), [=] (auto& size) { return scale <= size.scale; });
    return found != std::end (sizes) ? *found : sizes[3];
}

void CutoutiaProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    KvVideoProductData::fillFromCatalog (category, row);
    frames = 1;
    resDpi = row.integer ("res_dpi");
    kindOfOriginal = row.integer ("contentType");
    fullDiscId = row.text ("FulldiscId");
    fullDiscNumber = row.integer ("FulldiscNum");
    zipFiles = { row.text ("LowZipFileName"), row.text ("MedZipFileName"), row.text ("HighZipFileName"), row.text ("FullZipFileName") };
    canvasWidth = row.integer ("CanvasWidth");
    canvasHeight = row.integer ("CanvasHeight");
    topLeftX = row.integer ("topleftX");
    topLeftY = row.integer ("topleftY");

    for (const auto& [key, value] : { std::pair ("NewX", &newX), { "NewY", &newY }, { "ScaleValue", &scaleValue } })
        if (! row.value (key).empty())
            *value = row.decimal (key);

    previewDiscId = category.volumePreviewDiscId;
    option = category.option;
    catalogFolder = category.catalogFolder + "/" + getPreviewFileName();
}

template <typename Self, typename Archive>
void CutoutiaProductData::fields (Self& record, Archive& archive)
{
    archive (record.resDpi, record.parentId, record.type, record.contentIndex, record.fullDiscId, record.fullDiscNumber);
    archive.above (14, [&] { archive (record.zipFiles[0], record.zipFiles[1], record.zipFiles[2], record.zipFiles[3]); });
}

template void CutoutiaProductData::fields (const CutoutiaProductData&, RecordWriter&);
template void CutoutiaProductData::fields (CutoutiaProductData&, RecordReader&);

RenderType CutoutiaProductData::findOriginal() const
{
    static constexpr RenderType originals[] { kRenderPicture, kCopyVectors, kCopyDocument };
    const int kind = kindOfOriginal != unknown ? kindOfOriginal
                                               : NewKorvaneDB::GetContentsForItemId (itemId, discId)[String (KorvaneDB::columnOfKey (kCutoutia, "contentType"))].getIntValue();
    return juce::isPositiveAndBelow (kind, (int) std::size (originals)) ? originals[kind] : kRenderPicture;
}

String CutoutiaProductData::getVariant() const    { return "Cta"; }

String CutoutiaProductData::getAttributeText (const String& column) const
{
    return column == "Resolution" ? String (resDpi) + " dpi" : KvVideoProductData::getAttributeText (column);
}

std::vector<KvProductData::InfoLine> CutoutiaProductData::getInfo() const
{
    return { { "Name", getAttributeText ("Song Name") }, { "Class", volumeName }, { "File Name", itemId },
             { "Resolution", getAttributeText ("Source Resolution") }, KvProductData::getInfo().back() };
}

static String describeDisc (const String& volume, int number)    { return volume + (number > 0 ? " Disc " + String (number) : String (" Install Disc")); }

String CutoutiaProductData::getDiscIDWithProductName() const     { return describeDisc (volumeName, soughtDisc > 0 ? soughtDisc : discNumber); }

String CutoutiaProductData::getDiscOf (const Size& size) const
{
    return describeDisc (volumeName, size.type == kInstallFull ? fullDiscNumber : size.type == kInstallHigh ? discNumber : 1);
}

//---- Sources

File CutoutiaProductData::getSourceFile (const String& root) const
{
    if (! File::isAbsolutePath (root))
        return {};

    const File folder (root);
    const auto name = folder.getFileName();
    return findBelow (folder, itemId + (name.equalsIgnoreCase (documentFolder) ? String (".psd") : name.equalsIgnoreCase (vectorFolder) ? String (".ai")
                                                                                                  : "_" + name + ".tzcta"));
}

String CutoutiaProductData::getInstalled (const char* folder) const
{
    String previews;
    auto previewOption = kPreviewsOnWeb;
    getPreviewsInstallPath (previews, previewOption);
    const auto path = previews + "/" + folder;
    return isValidPath (path) ? path : String();
}

String CutoutiaProductData::findSourceFolder (RenderType what, double scale)
{
    const auto& size = getSizeFor (scale);
    const auto folder = what == kCopyDocument ? documentFolder : what == kCopyVectors ? vectorFolder : size.folder;
    const bool isWhole = what != kRenderPicture || size.type == kInstallFull;

    if (const auto installed = getInstalled (folder); installed.isNotEmpty())
        return installed;

    soughtDisc = isWhole ? fullDiscNumber : size.type == kInstallHigh ? discNumber : 1;
    const auto disc = Utilities::findDvdRoot (isWhole ? fullDiscId : size.type == kInstallHigh ? discId : previewDiscId);

    if (disc == File())
        return {};

    const auto onDisc = disc.getChildFile (folder);

    if (const auto archive = zipFiles[(size_t) (&size - sizes)]; what == kRenderPicture && archive.isNotEmpty() && ! isValidPath (onDisc.getFullPathName()))
    {
        unpacked = makeFolderForNow();
        Utilities::UnZipTempFileLoc (onDisc.getChildFile (archive).getFullPathName(), getFileName (size), size.folder, false, unpacked->getFullPathName() + "/");
        return unpacked->getChildFile (size.folder).getFullPathName();
    }

    return onDisc.getFullPathName();
}

//---- Settings

static const SettingsRow defaults { .canvases = { { 1000, 1000, 29.97, 1, "" } }, .isStill = true };
static const SettingsLayout settingsLayout { .tagNumber = kCutoutia, .accepted = { kCutoutia }, .version = 3,
                                             .blocks = { Blocks::taggedSources, Blocks::composition, Blocks::compositionEffects, Blocks::layers, Blocks::misc },
                                             .miscMarker = 33 };

CutoutiaSettings::CutoutiaSettings() : LineSettingsOf (defaults, settingsLayout) {}

template <typename Self, typename Archive>
void CutoutiaSettings::misc (Self& s, Archive& archive)
{
    archive (s.flipType, s.videoPreset);
    archive.inList ([&] { archive.littleEndian (s.sourceWidth); archive.littleEndian (s.sourceHeight); });
    archive (s.useSourceResolution);
    archive.inList ([&] { archive (s.presetInformation); });
    archive (s.resolution, s.canvasUnit, s.resolutionUnit, s.presetName);
}

void CutoutiaSettings::writeMisc (SettingsWriter& write) const    { misc (*this, write); }
void CutoutiaSettings::readMisc (SettingsReader& read)
{
    misc (*this, read);
    openPackage();
}

//---- Browser

static CutoutiaBrowserController* getController()
{
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (kCutoutia);
    return facade != nullptr ? dynamic_cast<CutoutiaBrowserController*> (facade->getBrowserController()) : nullptr;
}

std::unique_ptr<KvBatchItems> CutoutiaFacade::getFolderItems (const KvBatchItemDS& item)
{
    return item.productData->isFolder ? getController()->listFolder (item.productData->filterId) : nullptr;
}

std::unique_ptr<KvBatchItems> CutoutiaFacade::search (const String& text)    { return getController()->search (text); }

ThumbnailPlace CutoutiaCell::findThumbnail()
{
    constexpr int wholePicture = -2;    // kept apart from the package's small one
    auto place = PackagedStillCell::findThumbnail();

    if (place.isSomewhere() && K4BrowserController::GetInstance()->GetPreviewType() == K4BrowserController::standardPreview)
        place = { place.file, wholePicture, [] (const File& package, int) { return Utilities::ExtractCTAImage (package); } };

    return place;
}

String CutoutiaCell::getCaption() const
{
    const auto& data = *item->productData;

    if (! data.isFolder)
        return PackagedStillCell::getCaption();

    return getController()->getFolderName (data.filterId) + " - " + String (data.itemCount) + (data.itemCount == 1 ? " Item" : " Items");
}

std::vector<LineCell::Mark> CutoutiaCell::getMarks() const
{
    if (item->productData->isFolder)
        return { { .icon = "mylist_folder_nor.png"_skin, .clicked = [id = item->productData->filterId] { getController()->openFolder (id); },
                   .overIcon = "mylist_folder_over.png"_skin, .place = Mark::beforeCaption } };

    return ItemIcons { .hasQuickExport = item->productData->detailsLoaded, .clicked = [shown = item] (auto) { QuickExport::show (*shown); } }.getMarks();
}

bool CutoutiaFacade::openItem (KvBatchItemDS& item)
{
    const bool isFolder = item.productData->isFolder;

    if (isFolder)
        getController()->openFolder (item.productData->filterId);    // the item is gone after it

    return isFolder;
}

//---- Facade

PreviewFiles CutoutiaFacade::previewFiles (KvBatchItemDS& item, const String& folder)
{
    const auto package = File::isAbsolutePath (folder) ? findBelow (File (folder), item.productData->getPreviewFileName()) : File();
    return { package != File() ? package.getFullPathName() : folder + "/" + item.productData->getPreviewFileName(), {} };
}

std::optional<String> CutoutiaFacade::sourceRoot (KvBatchItemDS& item)
{
    auto* picture = dynamic_cast<CutoutiaProductData*> (item.productData.get());
    const auto* settings = dynamic_cast<const CutoutiaSettings*> (item.itemSettings.get());
    const auto* output = dynamic_cast<const StillOutputValues*> (item.outputSettings.get());

    if (picture == nullptr || settings == nullptr || output == nullptr || picture->isFromContainer())
        return {};

    return picture->findSourceFolder (output->getWhatToRender(), settings->getScale());
}

// With the disc in the drive, asking for it again doesn't help.
String CutoutiaFacade::askForSources (const KvBatchItemDS& item)
{
    const auto* picture = dynamic_cast<const CutoutiaProductData*> (item.productData.get());
    const auto* output = dynamic_cast<const StillOutputValues*> (item.outputSettings.get());
    const bool lacksVectors = picture != nullptr && output != nullptr && output->getWhatToRender() == kCopyVectors
                               && Utilities::findDvdRoot (picture->fullDiscId) != File();
    return lacksVectors ? "Korvane is not able to find the associated content of selected item(s).Please re-install the product." : "";
}

bool CutoutiaFacade::editInOwnWindow (KvBatchItemDS& item)
{
    QuickExport::edit (item);
    return true;
}

std::vector<SourceQuality> CutoutiaFacade::sourceQualities() const
{
    return { { kInstallHigh, "High" }, { kInstallFull, "Full", "FulldiscId", "FulldiscNum" } };    // "Med" comes with the previews
}

// The kinds of stills that may be rendered as cut-outs, each with defaults of its own
std::unique_ptr<AdditionalSettings> CutoutiaFacade::getDefaultAdditionalSettingsForUserPrefs()
{
    auto sets = std::make_unique<DefaultPairs>();

    for (auto* kind : { "Abk", "Cta", "QDC", "QDKAe", "QDKMotion", "SBK" })
        sets->add (kind, getDefaultItemSettingsForUserPrefs(), getDefaultOutputSettingsForUserPrefs());

    return sets;
}
