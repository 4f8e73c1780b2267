/*
 * Defines the Cutbench line: its registration, records, settings, renderers and facade. The tables
 * at the top configure the shared base classes, and the methods below cover where this line
 * differs. Two things run through it all: an element is either a film or a still, which decides
 * its renderer, default settings and preview, and settings can be converted to and from those of
 * Slidewisps. Old lists and files of that line are read here too.
 */
#include <korvane3/products/elements/Cutbench.h>
#include <korvane3/catalog/install/ProductDescription.h>
#include <korvane3/data/queries/KnownEditions.h>
#include <korvane3/data/queries/LineKeys.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <korvane3/products/transitions/Slidewisps.h>
#include <kit/ProductNumbers.h>
#include <kit/web/WebLinks.h>

using juce::String;

static const LineKeys catalogKeys { { kCutbench }, { "audio_file", "audio_offset_for_PAL" } };

// The preview link is a pointer, so the address itself is read when it is needed and not while
// this static object is built. The two sound keys also stand in catalogKeys and must be changed in
// both places.
static const ProductLine::Registration line
{ {
    .type = kCutbench, .facadeName = "Cbk", .create = newFacade<KvCbkFacade>,
    .browse = { .holds = "Animated elements to lay over a video, alone and in sets",
                .cellWidth = 164, .cellHeight = 144, .dragImage = "cbk_icon_verysml_star", .treeLogo = "CBK",
                .wizard = { .item = "Open in Cutbench Wizard..." } },
    .preview = { .link = &KvPathsManager::CBKPreviewsURL, .sound = true, .startsEmpty = true },
    .catalog = { .soundKey = "audio_file", .palOffsetKey = "audio_offset_for_PAL", .hasStills = true },
    .settings = { .soundsInSomeVolumes = true },
    .logWord = "Cbk"
} };

// Used both as the folder category of the volume style and in getSelection, which makes no
// selection for it.
static constexpr auto categoryWithSets = "Sets";

// The first three canvases are tied to a kind of element: photo, SD or HD. The last one names
// none. The sizes and rates are repeated in the visible names, so the two must be changed
// together.
static const SettingsRow defaults { .canvases = { { 100, 100, 29.97, 0.9, "Source Resolution", ElementRecord::photo, "PhotoObjects",
                                                    kAutoFitToCanvas, true },
                                                  { 720, 480, 29.97, 0.9, "720 X 480 NTSC (29.97)(0.9)", ElementRecord::sd, nullptr,
                                                    kAutoScaleToCanvas },
                                                  { 1920, 1080, 29.97, 1.0, "1920 X 1080 NTSC (29.97)(1.0)", ElementRecord::hd, nullptr,
                                                    kAutoScaleToCanvas },
                                                  { 720, 486, 29.97, 0.9, "720 X 486 NTSC (29.97)(0.9)" } },
                                    .audioPreset = "DV Quality", .zoom = 50, .scaleType = kActualSize, .sounds = 1, .shrinksPal = true,
                                    .takesRate = false, .variantsApart = true };
// readHeader depends on this version: files up to 2 have no kind in their header. A further header
// field needs a higher number and a test of the same sort there, or older files would be read out
// of step.
static const SettingsLayout settingsLayout { .tagNumber = kCutbench, .accepted = { kCutbench }, .version = 5,
                                             .blocks = { Blocks::sources, Blocks::soundSources, Blocks::composition, Blocks::layers,
                                                         Blocks::soundLayers, Blocks::misc },
                                             .soundsSinceList = KvCbkProductData::lastListWithoutSounds, .soundsSinceLayout = 4,
                                             .xml = { .sound = XmlForm::inside, .audioIndex = true, .sourceOfSounds = "souceId" },
                                             .formerly = &TransitionLayout::settings, .formerlyInFiles = true };
static constexpr OutputLayout outputLayout { .soundsSinceList = KvCbkProductData::lastListWithoutSounds, .wasTransition = true };

//---- Record

bool KvCbkProductData::readProductDataFromFile (juce::InputStream& in, ProductTypes type, int recordVersion)
{
    // Only lists of Slidewisps up to lastList have the old layout of a transition. Newer ones, and
    // those of other types, are read as records with sounds. Both ways pass on kCutbench, so the
    // type given here decides the layout and not the line of the record.
    if (type != kSlidewisps || RecordInput::versionOf (in) > TransitionLayout::lastList)
        return RecordWithSounds::readProductDataFromFile (in, kCutbench, recordVersion);

    RecordReader read (in);
    return TransitionLayout::readRecord (read, *this, sounds, kCutbench).has_value();
}

int KvCbkProductData::GetPasteOtionFor (const KvProductData& other) const
{
    // The other item must belong to this line, and this one must come from the line itself or from
    // a bundle. A transition as the other item therefore gives 0.
    return other.productType == kCutbench && (itemProductType == kCutbench || kindOf (itemProductType) == ItemKind::bundle) ? 1 : 0;
}

//---- Settings

KvCbkSettings::KvCbkSettings() : LineSettingsOf (defaults, settingsLayout) {}

// Of a transition an element takes what it has too. Choices about sound stay its own.
void KvCbkSettings::applySettingsToAll (KvBatchItemDS& source, KvBatchItemDS& target)
{
    // Holds converted copies, so the settings of the source stay as they are. It remains empty for
    // a still or for a source that is no transition, and then the source itself is passed on
    // below.
    KvBatchItemDS converted;

    if (source.productData->productType == kSlidewisps && ! isStill)
    {
        converted.itemSettings = source.itemSettings->createCopyForCBK (kCutbench);
        converted.outputSettings = source.outputSettings->createCopyForCBK (kCutbench);
    }

    if (auto* settings = dynamic_cast<KvCbkSettings*> (converted.itemSettings.get()))
        settings->variant = variant;

    LineSettingsOf::applySettingsToAll (converted.itemSettings != nullptr ? converted : source, target);
}

void KvCbkSettings::writeHeader (SettingsWriter& write, const KvProductData& data) const
{
    const auto* element = dynamic_cast<const ElementRecord*> (&data);
    // A number is written even for a record that is no element, because readHeader expects one in
    // each file newer than version 2.
    write (element != nullptr ? element->type : 0);
}

bool KvCbkSettings::readHeader (SettingsReader& read, const FileHeader& file, String& message)
{
    // These files don't tell a film from a picture, so they are accepted for both and nothing is
    // read.
    if (file.version <= 2)
        return true;

    const auto kind = read.next<int>();

    // Kinds 4 and 5 are stills and all others count as films. Kind 4 on a still compares true with
    // true and is accepted; kind 1 on a still compares false with true and gets the message.
    if ((kind == 4 || kind == 5) == isStill)
        return true;

    message = "You cannot load " + file.category + " onto " + category
            + (isStill ? ". The file has the settings of a film, and this is a picture."
                       : ". The file has the settings of a picture, and this is a film.");
    return false;
}

void KvCbkSettings::writeMisc (SettingsWriter& write) const    { MiscBlock::element (*this, write); }
void KvCbkSettings::readMisc (SettingsReader& read)            { MiscBlock::element (*this, read); }

std::unique_ptr<KvItemSettings> KvCbkSettings::createCopyForCBK (ProductTypes line) const
{
    // Null means that there is no conversion to that line; applySettingsToAll then falls back to
    // the source.
    return line == kSlidewisps ? KvSlidewispsSettings::makeFrom (*this) : nullptr;
}

KvCbkItemOutputSettings::KvCbkItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}

std::unique_ptr<KvOutputSettings> KvCbkItemOutputSettings::createCopyForCBK (ProductTypes line) const
{
    return line == kSlidewisps ? KvSlidewispsItemOutputSettings::makeFrom (*this) : nullptr;
}

//---- Renderers

static SOURCE_TYPE typeOf (const String& file)    { return file.endsWith (".mov") ? SOURCE_TYPE::movie : SOURCE_TYPE::image; }

bool KvCbkRenderer::bindMedia (const KvVideoProductData& clip, const KvVideoItemSettings& settings, Composition& copy)
{
    // The cast to a reference throws for a record that is no element, so this renderer must be
    // given nothing else.
    const auto file = dynamic_cast<const ElementRecord&> (clip).findSource (rootPath);
    auto* layer = copy.GetLayerAt (0);
    auto* source = layer != nullptr ? bindMovie (*layer, clip, file) : nullptr;

    if (source == nullptr)
        return false;

    // The type follows the file that was found, as an element's source may be a movie or an image.
    source->type = typeOf (file.name);
    copy.bgColor = juce::Colours::black;    // the colour behind it in the editor is for looking only
    takeWorkArea (*layer, settings);
    takeSpeed (*layer, settings);
    return bindSounds (clip, copy);
}

bool PhotoRenderer::bindMedia (const KvVideoProductData& photo, const KvVideoItemSettings&, Composition& copy)
{
    const auto file = dynamic_cast<const ElementRecord&> (photo).findSource (rootPath);
    auto* layer = copy.GetLayerAt (0);

    if (layer == nullptr || ! bindStill (*layer, photo, file.name))
        return false;

    // bindStill reports no more than success, so the source is looked up by the id that the layer
    // has after binding.
    Project::GetInstance().GetSourceWithId (layer->GetSourceId())->type = typeOf (file.name);
    copy.bgColor = juce::Colours::black;
    // A still has no sound to bind, so the audio layers are taken out; bindMedia for films calls
    // bindSounds instead.
    copy.DeleteAllAudioLayers();
    return true;
}

std::vector<PassRenderer::Pass> PhotoRenderer::makePasses (const KvVideoProductData& photo, const KvVideoItemSettings& settings,
                                                           KvVideoOutputSettings& output)
{
    // Works on a copy, so the format chosen in the caller's output settings is not changed. A
    // format for image sequences is kept, while anything else, such as that of a movie, becomes
    // PNG.
    const auto copy = output.createCopy();
    auto& stills = dynamic_cast<KvVideoOutputSettings&> (*copy);

    if (dynamic_cast<const ImageSequenceOutputSettings*> (stills.engineSettings.get()) == nullptr)
        stills.setFormat (kFormatPng);

    return StillRenderer::makePasses (photo, settings, stills);
}

//---- Facade

String KvCbkFacade::getNameOfDefaults (const KvProductData& data)
{
    const auto* element = dynamic_cast<const ElementRecord*> (&data);
    // All stills share one set of defaults under this name, while films have theirs by product
    // name.
    return element != nullptr && element->isStill() ? "Photo Objects" : data.productName;
}

KvItemRenderer* KvCbkFacade::getRendererFor (const KvBatchItemDS& item)
{
    const auto* element = dynamic_cast<const ElementRecord*> (item.productData.get());
    // An item without product data, or with a record of another kind, fails the cast and gets the
    // usual renderer.
    return element != nullptr && element->isStill() ? photoRenderer.get() : getItemRenderer();
}

String KvCbkFacade::refusal (const KvBatchItemDS& item)
{
    const auto& data = *item.productData;
    // Only items that come from this line itself are checked, so one from a bundle is not refused
    // here. An empty text means no objection.
    return data.itemProductType == kCutbench && KnownEditions::isUnsupported (kCutbench, data.volumeName, data.volumeVersion)
            ? data.productName + " : " + data.getDiscIDWithProductName() + " Version " + data.volumeVersion + " not supported" : String();
}

String KvCbkFacade::previewAddress (KvBatchItemDS& item)
{
    const auto& data = *item.productData;
    const auto& link = KvPathsManager::getInstance()->CBKPreviewsURL;

    // Films are played from the web: volume 3 and the id X give CBK3/mov/X.mov after the link. A
    // still goes on to a local file instead.
    if (const auto* element = dynamic_cast<const ElementRecord*> (&data); element == nullptr || ! element->isStill())
        return link.isEmpty() ? String() : link + "CBK" + String (data.volumeNumber) + "/mov/" + data.getItemID() + ".mov";

    item.getBatchImages()->loadImages (item);
    // TemporaryFile deletes its file when it is destroyed, so the member keeps the picture until
    // the next still replaces it. The path returned is good for that long.
    shownPhoto = std::make_unique<juce::TemporaryFile> (".png");
    juce::FileOutputStream out (shownPhoto->getFile());
    return out.openedOk() && juce::PNGImageFormat().writeImageToStream (item.getBatchImages()->image, out)
               ? shownPhoto->getFile().getFullPathName() : String();
}

VolumeStyle KvCbkFacade::getVolumeStyle() const
{
    return { .folderCategory = categoryWithSets, .iconLeft = { 39, 65 }, .tabLeft = 14, .nameLeft = 34, .categoriesAreFolders = true };
}

std::optional<KorvaneDB::Selection> KvCbkFacade::getSelection()
{
    const auto category = KvDataModel::getInstance()->getActiveCategory();
    // No category and the sets both give no selection, while any other category becomes the
    // filter.
    return category.isEmpty() || category.equalsIgnoreCase (categoryWithSets)
               ? std::nullopt : std::optional (KorvaneDB::Selection { category });
}

String KvCbkFacade::getPackOfFolders() const
{
    const auto& model = *KvDataModel::getInstance();
    const auto shown = model.getActiveCategory().isNotEmpty() ? model.getActiveCategory() : model.getActiveVolume();
    // Takes what follows the first colon, or the whole text if nothing does: "A: B" and "B" both
    // give "B".
    const auto name = shown.fromFirstOccurrenceOf (":", false, false).isNotEmpty() ? shown.fromFirstOccurrenceOf (":", false, false).trim()
                                                                                   : shown.trim();
    const int volume = KorvaneDB::getVolNumberOnVolume (model.getActiveVolume());
    // The number comes from the active volume even if the name came from the category. With the
    // name "B", volume 2 gives "B_02", while volume 4 leaves the name to patchWork.
    return volume >= 1 && volume <= 3 ? name + "_0" + String (volume) : model.patchWork (name);
}
