#include <korvane3/products/cutouts/Cutoutia.h>
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/catalog/ImageScaling.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/data/records/StillForm.h>
#include <korvane3/data/records/StillSize.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/kit/DefaultPairs.h>
#include <korvane3/products/kit/ItemIcons.h>
#include <korvane3/remixer/export/QuickExport.h>
#include <kit/ProductNumbers.h>
#include <platform/media/ForeignPicture.h>
#include <markupscan/ForeignXml.h>

using juce::File;
using juce::String;

static InstallChoices getInstallChoices()
{
    return { { { kInstallLow,    &InstallSizes::previews, "Basic Installation - Only Low Resolution files will be installed." },
               { kInstallMedium, &InstallSizes::medium,   "Compact Installation - Low and Medium Resolution files will be installed." },
               { kInstallHigh,   &InstallSizes::high,
                 "Standard Installation - Low, Medium and High Resolution files will be installed." },
               { kInstallFull,   &InstallSizes::all,
                 "Full Installation - Low, Medium, High and Full Resolution files will be installed." } } };
}

// Each quality needs the one before it.
static std::optional<int> findInstalledQuality (const File& folder, const String&)
{
    static constexpr std::pair<InstallationType, const char*> qualities[]
    {
        { kInstallLow, "Low" }, { kInstallMedium, "Med" }, { kInstallHigh, "High" }, { kInstallFull, "Full" }
    };

    std::optional<int> installed;

    for (const auto& [type, name] : qualities)
    {
        if (! folder.getChildFile (name).isDirectory())
            break;

        installed = type;
    }

    return installed;
}

static const ProductLine::Registration line
{ {
    .type = kCutoutia, .facadeName = "Cutoutia", .create = newFacade<CutoutiaFacade>,
    .browse = { .holds = "Photos of things without their background",
                .cellWidth = 164, .cellHeight = 144, .dragImage = "cta_icon_verysml_star", .treeLogo = "Cutoutia",
                .view = LineView::thumbnails, .libraryBrowser = true, .showsSearchResults = true, .search = CutoutiaFacade::search,
                .thumbnails = ThumbnailView { 160, 3, true, 160 } },
    .catalog = { .filterTree = true, .foldersAreFilters = true },
    .install = { .wizardFrom = 1, .choices = getInstallChoices, .ownedWithPreviews = true, .banner = "CTA_Projects.png"_skin,
                 .findPreviewsType = findInstalledQuality },
    .store = { .previews = "Low", .others = { { { "Med", "Med", kInstallMedium } } } }
} };

//---- Settings

static const SettingsRow defaults { .canvases = { { 1000, 1000, 29.97, 1, "" } }, .isStill = true };
static const SettingsLayout settingsLayout { .tagNumber = kCutoutia, .accepted = { kCutoutia }, .version = 3,
                                             .blocks = { Blocks::taggedSources, Blocks::composition, Blocks::compositionEffects,
                                                         Blocks::layers, Blocks::misc },
                                             .miscMarker = 33 };

CutoutiaSettings::CutoutiaSettings() : LineSettingsOf (defaults, settingsLayout) {}

template <typename Self, typename Archive>
void CutoutiaSettings::misc (Self& s, Archive& archive, bool& followsPicture, String& presetInformation)
{
    archive (s.flipType, s.videoPreset);
    archive.inList ([&] { archive.littleEndian (s.sourceWidth); archive.littleEndian (s.sourceHeight); });
    archive (followsPicture);
    archive.inList ([&] { archive (presetInformation); });
    archive (s.resolution, s.canvasUnit, s.resolutionUnit, s.presetName);
}

void CutoutiaSettings::writeMisc (SettingsWriter& write) const
{
    auto information = presetData.GetXml()->toString();
    bool followsPicture = write.isList ? useSourceResolution : ! isArranged (*this);
    misc (*this, write, followsPicture, information);
}

void CutoutiaSettings::readMisc (SettingsReader& read)
{
    String information;
    bool followsPicture = false;
    misc (*this, read, followsPicture, information);

    if (read.isList)
        useSourceResolution = followsPicture;
    else if (followsPicture)    // that which gets the settings, whatever its shape
        showWholePicture (*this, getPartOfSource (*this));

    presetData.LoadFromXml (xml::parseForeign (information).get());
    openPackage();
}

// Another picture may have another shape.
void CutoutiaSettings::assignOwnValues (const LineSettings& other)
{
    PackagedStillSettings::assignOwnValues (other);

    if (! isArranged (other))
        showWholePicture (*this, getPartOfSource (*this));
}

// Where the user has put this picture on its canvas, and how large, is for this one. Others become as large as they fit there.
void CutoutiaSettings::removeEditingHelpers()
{
    PackagedStillSettings::removeEditingHelpers();

    if (isArranged (*this) && sourceWidth > 0 && sourceHeight > 0)
        showWholePicture (*this, std::min ({ 1.0, (double) composition->width / sourceWidth, (double) composition->height / sourceHeight }));
}

void CutoutiaSettings::copyOwnValues (const LineSettings& other)
{
    PackagedStillSettings::assignOwnValues (other);

    if (const auto* same = dynamic_cast<const CutoutiaSettings*> (&other))
        presetData = same->presetData;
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
        place = { place.file, wholePicture, [] (const File& package, auto&)
        {
            return std::vector { Utilities::ExtractCTAImage (package) };
        } };

    return place;
}

// The picture stands where it stood on the one that it was cut from, or where the user has put it.
juce::Rectangle<int> CutoutiaCell::getPlaceOf (const juce::Image& picture) const
{
    constexpr double workArea = 902;    // of that adjustment
    const auto* cutout = dynamic_cast<const CutoutiaProductData*> (item->productData.get());
    const auto view = getPictureBox();

    if (cutout == nullptr || cutout->isFolder
         || K4BrowserController::GetInstance()->GetPreviewType() != K4BrowserController::standardPreview)
        return PackagedStillCell::getPlaceOf (picture);

    const bool isWide = cutout->canvasWidth > cutout->canvasHeight;

    if (cutout->scaleValue > 0)
    {
        const double s = (isWide ? view.getWidth() : view.getHeight()) / workArea;
        return (picture.getBounds().toDouble() * (cutout->scaleValue * s)).translated (s * cutout->newX, s * cutout->newY).toNearestInt()
             + view.getPosition();
    }

    const juce::Rectangle<int> canvas (cutout->canvasWidth, cutout->canvasHeight);
    const juce::RectanglePlacement centred;
    const auto isEighth = [] (int whole, int part) { return std::abs (whole / 8 - part) <= 2; };

    if (canvas.isEmpty() || (cutout->width == 0 && cutout->topLeftX == 0 && cutout->topLeftY == 0))
        return centred.appliedTo (picture.getBounds(), view.reduced (8));

    const auto fitted = centred.appliedTo (canvas, view);

    if (isEighth (canvas.getWidth(), picture.getWidth()) && isEighth (canvas.getHeight(), picture.getHeight()))
        return centred.appliedTo (picture.getBounds(), fitted);

    const double s = isWide ? (double) fitted.getWidth() / canvas.getWidth() : (double) fitted.getHeight() / canvas.getHeight();
    const double k = std::max (1, (int) (cutout->width / picture.getWidth() + 0.5));
    return juce::Rectangle<double> (cutout->topLeftX * s, cutout->topLeftY * s, picture.getWidth() * s * k,
                                    picture.getHeight() * s * k).toNearestInt() + fitted.getPosition();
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
    if (isFolder())
        return PackagedStillCell::getMarks();

    const auto exportPicture = [shown = item] (auto)
    {
        const auto copy = shown->createCopy();

        if (auto* picture = dynamic_cast<CutoutiaProductData*> (copy->productData.get()))
            picture->selectedItemType = 0;    // and not its document, whatever the default is

        QuickExport::show (*copy);
    };
    return ItemIcons { .hasQuickExport = item->productData->detailsLoaded, .clicked = exportPicture }.getMarks();
}

bool CutoutiaFacade::openItem (KvBatchItemDS& item)
{
    const bool isFolder = item.productData->isFolder;

    if (isFolder)
        getController()->openFolder (item.productData->filterId);    // the item is gone after it

    return isFolder;
}

//---- Facade

// Static textures of animated elements are known by the names of their files.
std::unique_ptr<KvOutputSettings> CutoutiaFacade::getOutputSettingsForBatch (const KvProductData& data)
{
    auto output = LineFacadeOf::getOutputSettingsForBatch (data);

    if (data.itemProductType == kAnimbench)
        output->saveName = output->saveName.upToLastOccurrenceOf (".", false, false);

    return output;
}

PreviewFiles CutoutiaFacade::previewFiles (KvBatchItemDS& item, const String& folder)
{
    const auto* picture = dynamic_cast<const CutoutiaProductData*> (item.productData.get());
    return { picture != nullptr && File::isAbsolutePath (folder) ? picture->getPreviewIn (File (folder)).getFullPathName()
                                                                 : folder + "/" + item.productData->getPreviewFileName(), {} };
}

// What the item's settings need of it
static std::optional<CutoutiaProductData::Version> getVersionFor (const KvBatchItemDS& item)
{
    const auto* picture = dynamic_cast<const CutoutiaProductData*> (item.productData.get());
    const auto* settings = dynamic_cast<const CutoutiaSettings*> (item.itemSettings.get());
    const auto* output = dynamic_cast<const StillOutputValues*> (item.outputSettings.get());

    if (picture == nullptr || settings == nullptr || output == nullptr || picture->isFromContainer())
        return {};

    return picture->getBestVersion (output->getWhatToRender(), getPartOfSource (*settings));
}

std::optional<String> CutoutiaFacade::sourceRoot (KvBatchItemDS& item)
{
    const auto version = getVersionFor (item);

    if (! version)
        return {};

    auto& picture = dynamic_cast<CutoutiaProductData&> (*item.productData);
    picture.wanted = version;
    const auto file = picture.find (*version);
    return file != File() ? file.getParentDirectory().getFullPathName() : String();
}

KvFacade::Disc CutoutiaFacade::getNeededDisc (const KvBatchItemDS& item)
{
    const auto version = getVersionFor (item);

    if (! version)
        return LineFacadeOf::getNeededDisc (item);

    const auto& picture = dynamic_cast<const CutoutiaProductData&> (*item.productData);
    return picture.findInstalled (*version) != File() ? Disc() : Disc { version->discId, picture.getDiscOf (*version) };
}

// With the disc in the drive, asking for it again doesn't help.
String CutoutiaFacade::askForSources (const KvBatchItemDS& item)
{
    const auto* picture = dynamic_cast<const CutoutiaProductData*> (item.productData.get());
    const bool lacksVectors = picture != nullptr && picture->wanted && picture->wanted->what == kCopyVectors
                           && Utilities::findDvdRoot (picture->wanted->discId) != File();
    return lacksVectors ? CutoutiaProductData::contentMissing : "";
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

// The kinds of stills that may be rendered as cut-outs, each with defaults and a folder of its own
std::unique_ptr<AdditionalSettings> CutoutiaFacade::getDefaultAdditionalSettingsForUserPrefs()
{
    auto sets = std::make_unique<DefaultPairs> (DefaultPairs::Folders::oneForEach);

    for (auto* kind : { "Abk", "Cta", "QDC", "QDKAe", "QDKMotion", "SBK" })
        sets->add (kind, getDefaultItemSettingsForUserPrefs(), getDefaultOutputSettingsForUserPrefs());

    return sets;
}

void CutoutiaFacade::prepareDefaultSettingsForUse (ItemProductSettings& defaults, const KvBatchItemDS& item)
{
    LineFacadeOf::prepareDefaultSettingsForUse (defaults, item);
    const auto* picture = dynamic_cast<const CutoutiaProductData*> (item.productData.get());
    auto* output = dynamic_cast<StillOutputValues*> (defaults.outputSettings.get());

    if (picture == nullptr || output == nullptr)
        return;

    // To ask for one form of one picture doesn't decide it for the others yet.
    if (const int undecided = output->renderType & kRenderUndecided; picture->selectedItemType >= 0)
        output->renderType = undecided | (picture->selectedItemType == 1 ? kCopyVectors
                                          : picture->selectedItemType == 2 ? kCopyDocument : kRenderPicture);

    renderWhatThereIs (*picture, *defaults.outputSettings);
}

// Whoever saves them has chosen: no export replaces them as the first one. A picture that doesn't come with what the others are copied as
// was offered no such choice.
void CutoutiaFacade::updateAdditionalDefaultSettings (ItemProductSettings& defaults, KvBatchItemDS& item)
{
    const auto chosen = item.createCopy();
    const auto* picture = dynamic_cast<const CutoutiaProductData*> (item.productData.get());
    auto* kinds = dynamic_cast<DefaultPairs*> (defaults.additionalSettings.get());
    const auto* former = picture != nullptr && kinds != nullptr
                             ? dynamic_cast<const StillOutputValues*> (kinds->getOutputSettings (picture->getVariant())) : nullptr;
    const auto before = former != nullptr ? former->getWhatToRender() : kRenderPicture;
    const bool couldChoose = before == kRenderPicture || picture->findOriginal() == before;

    for (auto* settings : { defaults.outputSettings.get(), chosen->outputSettings.get() })
        if (auto* output = dynamic_cast<StillOutputValues*> (settings))
            output->renderType = couldChoose || output->getWhatToRender() != kRenderPicture ? output->renderType & ~kRenderUndecided : before;

    LineFacadeOf::updateAdditionalDefaultSettings (defaults, *chosen);
}

// Documents that had a folder of their own go there, too. Whether they are copied isn't for this item to say.
void CutoutiaFacade::defaultFolderChosen (ItemProductSettings& defaults, const KvBatchItemDS& item)
{
    const auto* picture = dynamic_cast<const CutoutiaProductData*> (item.productData.get());
    auto* kinds = dynamic_cast<DefaultPairs*> (defaults.additionalSettings.get());

    if (picture == nullptr || kinds == nullptr)
        return;

    auto& output = *kinds->getOutputSettings (picture->getVariant());
    output.saveLocation = defaults.outputSettings->saveLocation;

    if (auto* still = dynamic_cast<StillOutputValues*> (&output))
        still->documentLocation = still->vectorLocation = {};
}

void CutoutiaFacade::giveSettings (KvBatchItemDS& item, double scale, RenderType what, const KvOutputSettings& before)
{
    auto settings = std::make_unique<CutoutiaSettings>();
    settings->applyDefaultSettings (kCutoutia);
    settings->applySettingsFromProductData (*item.productData);
    showWholePicture (*settings, juce::jlimit (0.01, 1.0, scale));
    item.itemSettings = std::move (settings);

    auto output = std::make_unique<CutoutiaItemOutputSettings>();
    static_cast<PackagedStillOutput&> (*output) = before;
    output->renderType = what;
    renderWhatThereIs (*item.productData, *output);
    item.outputSettings = std::move (output);
}

//---- Pictures of the batch list

juce::Image CutoutiaBatchImages::findImage (const KvProductData& data) const
{
    const auto* picture = dynamic_cast<const CutoutiaProductData*> (&data);

    if (picture == nullptr || picture->isNative())
        return PackagedStillImages::findImage (data);

    String folder;
    auto option = kPreviewsOnWeb;
    picture->getPreviewsInstallPath (folder, option);
    const auto found = File::isAbsolutePath (folder) ? media::loadForeignPicture (picture->getPreviewIn (File (folder)))
                                                     : juce::Image();
    return found.isNull() ? LineBatchImages::findImage (data) : found;
}
