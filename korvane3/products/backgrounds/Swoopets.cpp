/*
 * Registers two product lines, Swoopets and Snapreel, and defines the classes both share. The
 * registrations are static objects, so they are made without a call from elsewhere, and both
 * create a KvSwoopetsFacade that tells the lines apart by product type. The tables further down
 * supply the defaults and layouts of the settings.
 */
#include <korvane3/products/backgrounds/Swoopets.h>
#include <korvane3/browser/ItemsForViews.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProductNumbers.h>
#include <kit/web/WebLinks.h>

static const ProductLine::Registration swoopets
{ {
    .type = kSwoopets, .facadeName = "Swoopets", .create = newFacade<KvSwoopetsFacade>,
    .browse = { .holds = "Animated backgrounds", .cellWidth = 164, .cellHeight = 144, .dragImage = "sq_icon_verysml_star", .treeLogo = "SQ",
                .wizard = { .item = "Open in Swoopets SD Wizard...", .command = "Swoopets SD Wizard...", .commandNumber = 61,
                            .kindOfItem = "a background" },
                .thumbnails = ThumbnailView { 213, 3, true, 213 } },
    .preview = { .link = &KvPathsManager::SwoopetsPreviewsURL },
    .logWordOfFailures = "SQ"
} };

// Has no wizard entry, in keeping with getWizard(), which gives this line none.
static const ProductLine::Registration snapreel
{ {
    .type = kSnapreel, .facadeName = "Snapreel", .create = newFacade<KvSwoopetsFacade>,
    .browse = { .holds = "Very short clips to cut between scenes",
                .cellWidth = 164, .cellHeight = 144, .dragImage = "snapreel_icon_verysml_star", .treeLogo = "Snapreel",
                .plainFolders = true },
    .preview = { .link = &KvPathsManager::SnapreelPreviewsURL },
    .logWordOfFailures = "SQ"
} };

static const SettingsRow defaults { .canvases = { { 720, 480, 29.97, 0.9, "720 X 480 NTSC (29.97)(0.9)" } }, .zoom = 50, .shrinksPal = true,
                                    .takesRate = false, .crossDissolveEditable = true };
static const SettingsLayout settingsLayout { .tagNumber = kSwoopets, .accepted = { kSwoopets, kSnapreel } };
static constexpr OutputLayout outputLayout { .presetAgain = true };

KvSwoopetsSettings::KvSwoopetsSettings() : LineSettingsOf (defaults, settingsLayout) {}
KvSwoopetsItemOutputSettings::KvSwoopetsItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}

// Looks only at what precedes the first underscore: "12a_Sky" has the mark, "12_Alpha" doesn't.
// Without an underscore the whole ID is searched.
bool hasAlphaMark (const juce::String& itemId)
{
    const std::string_view id (itemId.toRawUTF8());
    return id.substr (0, id.find ('_')).find_first_of ("aA") != std::string_view::npos;
}

void KvSwoopetsProductData::setItemID (const juce::String& id)
{
    itemId = id;
    // The mark can only switch alpha on. An ID without it keeps the type that was set before.
    alphaType = hasAlphaMark (id) ? 1 : alphaType;
}

std::unique_ptr<juce::Component> KvSwoopetsFacade::newFolderCell (const folderDataJuceStr& folder)
{
    // The folder is const, so a copy gets the readable name while name itself stays unchanged.
    auto shown = folder;
    shown.displayName = Utilities::formatFolderName (folder.name);
    return LineFacadeOf::newFolderCell (shown);
}

juce::String KvSwoopetsFacade::getPackOfFolders() const
{
    const auto& model = *KvDataModel::getInstance();
    // Volume 3 called "Swoopets: Fire" gives "03 Fire". A name without a colon is used whole.
    return juce::String (model.getActiveVolumeNumber()).paddedLeft ('0', 2) + " "
         + model.getActiveVolume().fromLastOccurrenceOf (":", false, false).trim();
}

// The sources of the first release lie in another order.
juce::String KvSwoopetsFacade::refusal (const KvBatchItemDS& item)
{
    // Only Swoopets items of volume version 1 get a message; for others, Snapreel's included, the
    // string is empty.
    const auto& data = *item.productData;
    return data.productType == kSwoopets && data.volumeVersion == "1"
            ? data.productName + " : " + data.getDiscIDWithProductName() + " Version 1 not supported" : juce::String();
}
