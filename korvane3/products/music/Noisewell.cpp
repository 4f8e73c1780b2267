/*
 * Finds, names, stores and converts sound effects, both those of the line's own volumes and those
 * that come with clips of other lines. A record's itemProductType and container state choose the
 * folders of its source and preview, and the facade and the renderer build on these paths. For the
 * volume with two versions, versionInUse() puts the version in use in place of the requested one
 * when previews are looked up, while moveToNewDisc() can turn an old record into one of the second
 * version.
 */
#include <korvane3/products/music/Noisewell.h>
#include <korvane3/data/records/SongLength.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/ItemQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/kit/MediaLocator.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <kit/web/WebLinks.h>
#include <kit/web/WebNames.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/FinePictures.h>
#include <widgetry/skin/SkinImage.h>

using juce::File;
using juce::String;

static const ProductLine::Registration line
{ {
    .type = kNoisewell, .facadeName = "Noisewell", .create = newFacade<KvNoisewellFacade>, .kind = ItemKind::sound,
    .browse = { .holds = "Sound effects", .dragImage = "music_icon_verysml_star", .treeLogo = "NWX", .view = LineView::list,
                .wizard = { .item = "Open in Noisewell Wizard...", .command = "Noisewell Wizard...", .commandNumber = 65,
                            .kindOfItem = "a sound effect" } },
    .preview = { .ownAddress = true, .sound = true },
    .catalog = { .matchesAnimations = true },
    .store = { .hasPictures = true },
    .settings = { .settings = "Settings", .layers = "Effects" }
} };

// A volume that came in two versions, for which some discs were made anew. Whoever has the first one keeps it.
static constexpr const char* reissued = "Noisewell III";

// Version "1" is asked for first, so it wins when both are in use. With neither in use, or for
// another volume, the given version comes back unchanged.
static String versionInUse (const String& volume, const String& version)
{
    if (volume == reissued)
        for (const auto* owned : { "1", "2" })
            if (KorvaneDB::isVolumeInUse (reissued, owned))
                return owned;

    return version;
}

//---- Record

void KvNoisewellProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    KvProductData::fillFromCatalog (category, row);
    category1Id = category.category1Id;
    category1Name = category.category1Name;
    category2Id = category.category2Id;
    category2Name = category.category2Name;
    category3Id = category.category3Id;
    category3Name = category.category3Name;
    parentId = category.parentId;
}

String KvNoisewellProductData::convertTimeDisplayFormat (const String& minutes)
{
    // Takes decimal minutes: "62.5" gives 3750 seconds, so 1 hour, 3750 / 60 % 60 = 2 minutes and
    // 3750 % 60 = 30 seconds, shown as "01:02:30".
    const int seconds = SongLength::wholeSeconds (minutes.getFloatValue() * 60.0);
    return String::formatted ("%.2d:%.2d:%.2d", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

// It keeps its edition, which tells whether its disc was made anew since.
bool KvNoisewellProductData::isValidBatchItem()
{
    // Whatever findVolume() does to the version is undone, since moveToNewDisc() acts only on
    // records that still say "1".
    const auto version = volumeVersion;
    const bool isThere = findVolume();
    volumeVersion = version;
    return isThere;
}

String KvNoisewellProductData::getDiscIDWithProductName() const
{
    // Discs 1 and 5 of the second version get the mark; its other discs and the sounds of other
    // lines keep the usual label.
    const bool isNewDisc = itemProductType == kNoisewell && volumeName == reissued && volumeVersion == "2"
                        && (discNumber == 1 || discNumber == 5);
    return isNewDisc ? "III " + getDiscIDInDisplayFormat() + " (Version 2) " : KvProductData::getDiscIDWithProductName();
}

//---- Its files

String KvNoisewellProductData::getLevels() const
{
    String path;

    // Empty levels leave no gap: the ids "12", "" and "7" give "12/7/". The slash at the end lets
    // callers append a file name directly.
    for (const auto* id : { &category1Id, &category2Id, &category3Id })
        if (id->isNotEmpty())
            path << *id << "/";

    return path;
}

String KvNoisewellProductData::getSourceOnDisc() const
{
    const auto file = getItemID() + ".wav";

    if (itemProductType == kNoisewell)
        return getLevels() + file;

    // With category "4", item "123" and no parentId, a bundle gives "Source_4/123.wav", and the
    // last line of this method "Source/4/123.wav".
    if (kindOf (itemProductType) == ItemKind::bundle)
        return (parentId.isNotEmpty() ? parentId : "Source_" + category1Id) + "/" + file;

    if (itemProductType == kSlidewisps && parentId.isNotEmpty())
        return parentId + "/" + file;

    // A kSlidewisps sound without a parentId ends up here too. Only kKinetilesPro puts its
    // parentId in place of "Source"; the category folder follows in both cases.
    return (itemProductType == kKinetilesPro && parentId.isNotEmpty() ? parentId : "Source") + "/" + category1Id + "/" + file;
}

String KvNoisewellProductData::getPreviewFileName() const
{
    if (isFromContainer())
        return getItemID() + ".ogg";

    if (itemProductType == kNoisewell)
        return getLevels() + getItemID() + getPreviewSuffix();

    return category1Id + (kindOf (itemProductType) == ItemKind::bundle ? "/32bit_Previews/" : "/") + getItemID() + ".ogg";
}

String KvNoisewellProductData::getPreviewsPathInDisc() const
{
    // No slash is put in between, so previewPathOnDisc has to bring its own.
    return isFromContainer() ? previewPathOnDisc + getItemID() + ".ogg"
                             : KorvaneDB::getPreviewDirectory (volumeName, volumeVersion) + "/" + getPreviewFileName();
}

void KvNoisewellProductData::getPreviewsInstallPath (String& path, PlayOption& play) const
{
    if (const auto version = versionInUse (volumeName, volumeVersion); version != volumeVersion)
    {
        // A copy carries the other version, so the record itself keeps the one it was stored with.
        auto owned = *this;
        owned.volumeVersion = version;
        owned.KvProductData::getPreviewsInstallPath (path, play);
    }
    else
    {
        // The qualified name is needed: a plain call would be virtual and come back here without
        // end.
        KvProductData::getPreviewsInstallPath (path, play);
    }
}

bool KvNoisewellProductData::isValidPath (const String& root) const
{
    return findSourceFile (root, {}, getSourceOnDisc()).existsAsFile();
}

//---- In batch lists

template <typename Self, typename Archive>
void KvNoisewellProductData::fields (Self& record, Archive& archive, int recordVersion)
{
    archive (record.itemProductType);
    soundFields (record, archive, recordVersion, [&]
    {
        archive (record.category1Id, record.category1Name, record.category2Id, record.category2Name, record.category3Id,
                 record.category3Name);
    });
}

void KvNoisewellProductData::writeProductDataToFile (juce::OutputStream& out) const    { writeRecord (*this, out); }

bool KvNoisewellProductData::readProductDataFromFile (juce::InputStream& in, ProductTypes, int)
{
    return readRecord (*this, in, kNoisewell);
}

//---- Settings and pictures

void KvNoisewellSettings::applyDefaultSettings (ProductTypes line)
{
    // Comes first, so that the defaults of the base can't replace the two values below.
    AudioLineSettings::applyDefaultSettings (line);
    sampleRate = 96000;
    bitDepth = 24;
}

bool KvNoisewellSettings::readSettingsFromFile (juce::InputStream& in, String& message, bool full, ProductTypes type)
{
    // The first attempt moves the stream, so the old form has to start again from here. It is
    // tried only when `full` is false, and only if the stream can go back.
    const auto start = in.getPosition();
    return AudioLineSettings::readSettingsFromFile (in, message, full, type)
        || (! full && in.setPosition (start) && readOldSetingsFile (in));
}

// Four numbers without a tag. Only by their values can they be told from any other file.
bool KvNoisewellSettings::readOldSetingsFile (juce::InputStream& in)
{
    const auto isOneOf = [] (int value, std::initializer_list<int> offered)
    {
        return std::count (offered.begin(), offered.end(), value) > 0;
    };

    // Asked before the reads, which use up these bytes: four numbers of four bytes each.
    const bool isLongEnough = in.getNumBytesRemaining() >= 16;
    const int rate = in.readIntBigEndian(), bits = in.readIntBigEndian(), channels = in.readIntBigEndian(), mode = in.readIntBigEndian();

    // Members are set only after all four values pass, so a refusal here leaves them untouched.
    // 44100, 16 and 2 with a known mode pass; 44100, 20 and 2 don't.
    if (! isLongEnough || ! isOneOf (rate, { 8000, 11025, 12000, 16000, 22050, 24000, 32000, 44100, 48000, 64000, 88200, 96000 })
         || ! isOneOf (bits, { 8, 16, 24 }) || ! isOneOf (channels, { 1, 2 })
         || ! isOneOf (mode, { kRenderWithOwnEngine, kRenderWithQuickTime }))
        return false;

    sampleRate = (uint32_t) rate;
    bitDepth = (uint16_t) bits;
    numOfChannels = (uint16_t) channels;
    renderMode = (KvRenderModes) mode;
    return true;
}

void KvNoisewellBatchImages::loadImages (KvBatchItemDS& item)
{
    // A picture already loaded stays, so the file is read once.
    if (image.isValid() || item.productData == nullptr)
        return;

    const auto category = item.productData->getCategoryID();
    const bool hasPicture = juce::StringArray ("General", "Human", "Musical", "Noise").contains (category);
    // Category "Human" gives "Noisewell/human_sml_select.jpg". The match is case-sensitive; other
    // categories fall back on one picture for the line's own effects and another for sounds of
    // other lines.
    const auto name = hasPicture ? "Noisewell/" + category.toLowerCase()
                    : item.productData->itemProductType == kNoisewell ? "Noisewell/general" : String ("Slidewisps/slidewisp");
    image = loadSkinPicture (File (Utilities::getProductSpecificFolder()).getChildFile (name + "_sml_select.jpg"));
}

//---- Renderer

bool KvNoisewellRenderer::renderSound (KvBatchItemDS& item, const KvAudioItemSettings& settings)
{
    const auto& effect = *item.productData;
    const int correctedRate = KorvaneDB::getRateFromErrorTable (effect.getItemID());

    if (! effect.isFromContainer())
        return convert (findSource (effect.getSourceOnDisc()), item, settings, correctedRate);

    // The temporary file is deleted when it goes out of scope, so the conversion has to be
    // finished by the return. If unpacking fails, nothing is converted.
    const juce::TemporaryFile source (".wav");
    return unpackSource (effect.getItemID() + ".wav", source.getFile()) && convert (source.getFile(), item, settings, correctedRate);
}

//---- Facade

juce::Image KvNoisewellFacade::getBrowserDragImage()
{
    const auto ofBundle = BundleItems::getDragImage();
    return ofBundle.isValid() ? ofBundle : LineFacadeOf::getBrowserDragImage();
}

PreviewFiles KvNoisewellFacade::previewFiles (KvBatchItemDS& item, const String& folder)
{
    // A downloaded volume has no folders for its categories.
    const auto& effect = *item.productData;
    const bool isDownloaded = folder.endsWith ("/" + effect.volumeName) && KorvaneDB::IsTzDVolume (effect.volumeName, effect.volumeVersion);
    const auto preview = folder + "/" + (isDownloaded ? effect.getItemID() + ".ogg" : effect.getPreviewFileName());
    const auto stem = preview.upToLastOccurrenceOf (".", false, false);

    // The .mp3 wins if both are there. `File` wants an absolute path, so a relative one isn't
    // tested; then, as when neither file exists, the name built above is returned.
    for (const auto* suffix : { ".mp3", ".ogg" })    // whichever is there, whatever the catalog says
        if (File::isAbsolutePath (stem) && File (stem + suffix).existsAsFile())
            return { stem + suffix, {} };

    return { preview, {} };
}

String KvNoisewellFacade::previewAddress (KvBatchItemDS& item)
{
    const auto& effect = *item.productData;
    const auto link = KvPathsManager::getInstance()->getNWXPreviewsUrl (KorvaneDB::getVolNumberOnVolume (effect.volumeName));
    // An empty address has to stay empty, or the item id alone would pass for a link.
    return link.isEmpty() ? String() : Utilities::getSpaceCharsForUrl (link + effect.getItemID() + ".mp3", false);
}

String KvNoisewellFacade::previewListAddress (const KvProductData& effect)
{
    const auto& link = KvPathsManager::getInstance()->NWXPreviewsXmlURL;
    return link.isEmpty() ? String() : Utilities::getSpaceCharsForUrl (link + effect.volumeName + ".xml", false);
}

// An effect of an old batch list may lie on the disc that was made anew. With the new one in the drive, and the user's consent, it
// becomes the same effect of the second version.
static void moveToNewDisc (KvNoisewellProductData& effect)
{
    constexpr int withdrawnDisc = 5, agreed = 1;

    // The drive is searched last, after the tests that need only the record and the database.
    if (effect.volumeName != reissued || effect.volumeVersion != "1" || effect.discNumber != withdrawnDisc
         || KorvaneDB::isVolumeInstalled (reissued, "1") || Utilities::findDvdRoot ("NWX_V03D05D_V2") == File())
        return;

    if (KorvaneDB::getQuilloraVolumeState (reissued, "2") == kVolumeSuperseded)
    {
        // Any answer but OK leaves both the effect and the database on the old version.
        if (Utilities::showErrorMessageDialog (InfoDialog,
                                               "An update to Noisewell III is required. Click OK to apply the update and continue "
                                               "rendering.",
                                               Utilities::kButtonsOKCancel) != agreed)
            return;

        KorvaneDB::upgradeNWX3Version();
    }

    // Assigns just the KvProductData part, so the category ids and parentId keep their values. If
    // no such effect of the second version is found, the record stays as it is.
    if (const auto again = KorvaneDB::getBatchItems (kNoisewell, reissued, "2", effect.getItemID()); again->productData != nullptr)
        static_cast<KvProductData&> (effect) = *again->productData;
}

// Volumes that were sold under another product's name come without a disc.
static bool comesWithoutDisc (const KvProductData& effect)    { return KorvaneDB::comesWithoutDisc (effect.discId, effect.volumeName); }

std::optional<String> KvNoisewellFacade::sourceRoot (KvBatchItemDS& item)
{
    auto* effect = dynamic_cast<KvNoisewellProductData*> (item.productData.get());

    if (effect == nullptr || effect->isFromContainer())
        return {};

    // Has to come before the disc is looked at, as it may replace the record's disc and volume.
    moveToNewDisc (*effect);

    if (! comesWithoutDisc (*effect))
        return {};

    String installed;
    auto option = kPreviewsOnWeb;
    effect->getPreviewsInstallPath (installed, option);
    // No value can mean that the effect has a disc or that its source isn't installed;
    // askForSources() tells these two apart.
    return effect->isValidPath (installed) ? std::optional (installed) : std::nullopt;
}

String KvNoisewellFacade::askForSources (const KvBatchItemDS& item)
{
    return comesWithoutDisc (*item.productData) ? "Please install Source" : "";
}

// Effects have numbers for ids, which say nothing in a folder of the user's.
std::unique_ptr<KvOutputSettings> KvNoisewellFacade::getOutputSettingsForBatch (const KvProductData& effect)
{
    auto settings = newOutputSettings();
    // Characters that file names can't have are removed: "Door/Slam" becomes "DoorSlam".
    settings->saveName = File::createLegalFileName (effect.getItemName());
    return settings;
}

// A volume has thousands of effects; they are listed from the second level on.
std::optional<KorvaneDB::Selection> KvNoisewellFacade::getSelection()
{
    const auto& model = *KvDataModel::getInstance();
    // The third level may be empty; the first two may not.
    KorvaneDB::Selection selection { model.getActiveCategory(), model.getActiveSubCategory(), model.getActiveSubSubCategory() };
    return selection.category.isNotEmpty() && selection.subCategory.isNotEmpty() ? std::optional (selection) : std::nullopt;
}

void KvNoisewellFacade::UpdatePreviewInstallPathOnVolume (const String& volume, const String& version, KvBatchItems& items)
{
    // Makes the same swap as the record's getPreviewsInstallPath(), so both speak of the folder of
    // one version.
    LineFacadeOf::UpdatePreviewInstallPathOnVolume (volume, versionInUse (volume, version), items);
}
