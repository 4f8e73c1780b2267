#include <korvane3/products/animbench/Animbench.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <kit/ProgramFolders.h>

static constexpr int blockNumber = 10;    // the line took the form over from Kinetiles
static const SettingsRow defaults { .canvases = { { 1920, 1080, 29.97, 1.0, "Source Resolution" } }, .audioPreset = "DV Quality", .zoom = 25,
                                    .scaleType = kAutoFitToCanvas, .layers = 0 };
static const SettingsLayout settingsLayout { .tagNumber = blockNumber, .accepted = { kAnimbench }, .trackMatte = true, .sharedSources = true };
static constexpr OutputLayout outputLayout { .presetAgain = true };

KvAbkItemOutputSettings::KvAbkItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}

KvAbkSettings::KvAbkSettings() : LineSettingsOf (defaults, settingsLayout)
{
    renderTrackMatte = useSourceResolution = true;
}

std::vector<MotionParts> KvAbkSettings::getLayerParts (const KvAbkProductData& item, int layers)
{
    std::vector<MotionParts> parts;

    for (const auto part : { entryPart, loopPart, exitPart })
        if ((item.motionType & part) != 0 || (part == loopPart && item.motionType == (entryPart | exitPart)))    // a pause between the two
            parts.push_back (part);

    parts.resize ((size_t) std::min ((int) parts.size(), layers));
    return parts;
}

//---- From an item

void KvAbkSettings::applySettingsFromProductData (const KvProductData& data)
{
    const auto* item = dynamic_cast<const KvAbkProductData*> (&data);

    if (item == nullptr)
        return;

    auto& c = *composition;
    auto& project = Project::GetInstance();
    c.width = item->width;
    c.height = item->height;
    c.fps = 29.97;
    c.pixelAspect = pixelAspectOfLines (item->height);

    const auto parts = getLayerParts (*item, 3);

    for (const auto part : parts.empty() ? std::vector<MotionParts> { wholeClip } : parts)
    {
        auto* layer = c.AddLayer (project.AddSource (SOURCE_TYPE::movie)->id, Layer::videoLayer);
        auto scaling = std::make_unique<LayerUserData>();
        scaling->scaleType = kAutoFitToCanvas;
        scaling->transformationPresetName = getTransformationPresetName (kAutoFitToCanvas);
        layer->userData = std::move (scaling);
        layer->createUI = layer == c.GetLayerAt (0);    // what is done to it, the others get too
        layer->visible = part == wholeClip || (item->selectedParts & part) != 0 || (item->motionType & part) == 0;
    }

    loopLength = 1;
    sourceWidth = item->width;
    sourceHeight = item->height;
    arrangeLayers (*item);
    setPreviewPath (data);
    originalDuration = (int) c.duration;
}

// A clip of 60 frames a second plays at 30.
static int getFrames (const KvAbkProductData* part, const KvAbkProductData& item, float stretch)
{
    const int frames = part == nullptr ? 0 : (int) (item.originalFps == 60.0 ? part->frames / 2 : part->frames);
    return (int) std::nearbyint ((float) frames * (stretch / 100));
}

void KvAbkSettings::arrangeLayers (const KvAbkProductData& item)
{
    auto& c = *composition;
    const bool isOneClip = (item.motionType & wholeClip) != 0;
    const auto parts = getLayerParts (item, c.GetAllLayers().size());
    const int pause = (int) (loopLength * std::floor ((float) c.fps) * (stretch / 100));
    int next = 0;

    for (int i = 0; i < c.GetAllLayers().size(); ++i)
    {
        auto& layer = *c.GetLayerAt (i);

        if (! layer.visible)
            continue;

        const auto part = i < (int) parts.size() ? parts[(size_t) i] : wholeClip;
        const bool isPause = part == loopPart && item.isPaused();
        const int frames = getFrames (isOneClip || part == wholeClip ? &item : item.getPart (isPause ? entryPart : part), item, stretch);
        const int length = isPause ? pause : part == loopPart ? (int) ((float) frames * loopLength) : frames;

        layer.stretch = stretch;
        layer.inPoint = next;
        layer.startTime = isPause ? 1 - frames : next;
        layer.freezeFrame = isPause ? frames - 1 : -1;    // the last of the entry
        layer.reverse = part == exitPart && isOneClip;    // the entry backwards
        layer.outPoint = next + std::max (1, length) - 1;
        next = layer.outPoint + 1;
    }

    c.duration = std::max (1, next);
    inPoint = 0;
    outPoint = (float) c.duration - 1;
}

void KvAbkSettings::setStretch (float percent, const KvProductData* data)
{
    stretch = percent;

    if (const auto* item = dynamic_cast<const KvAbkProductData*> (data))
        arrangeLayers (*item);
}

//---- Previews

void KvAbkSettings::setPreviewPath (const KvProductData& data)
{
    const auto* item = dynamic_cast<const KvAbkProductData*> (&data);

    if (item == nullptr)
        return;

    juce::String folder;
    auto option = kPreviewsOnWeb;
    item->getPreviewsInstallPath (folder, option);
    trackMatteSupported = item->trackMatteFileName.isNotEmpty();

    const auto parts = getLayerParts (*item, composition->GetAllLayers().size());
    const bool isOneClip = (item->motionType & wholeClip) != 0 || parts.empty();

    for (int i = 0; i < composition->GetAllLayers().size(); ++i)
    {
        const auto part = isOneClip ? wholeClip : parts[(size_t) i] == loopPart && item->isPaused() ? entryPart : parts[(size_t) i];

        if (const auto* shown = part == wholeClip ? item : item->getPart (part))
            showPreview (*composition->GetLayerAt (i), *shown, folder);
    }
}

static juce::File findPreview (const juce::String& folder, const juce::String& name)
{
    if (! juce::File::isAbsolutePath (folder) || name.isEmpty())
        return {};

    for (const auto* quality : { "24bit_Preview", "32bit_Previews" })
        if (const auto file = juce::File (folder).getChildFile (quality).getChildFile (name); file.existsAsFile())
            return file;

    return {};
}

void KvAbkSettings::showPreview (Layer& layer, const KvAbkProductData& part, const juce::String& folder)
{
    auto* source = Project::GetInstance().GetSourceWithId (layer.GetSourceId());

    if (source == nullptr)
        return;

    const auto preview = findPreview (folder, part.getPreviewFileName());
    isDownloaded = preview != juce::File();
    previewState = isDownloaded ? 1 : folder.isNotEmpty() ? 2 : 0;

    source->type = isDownloaded ? SOURCE_TYPE::movie : SOURCE_TYPE::solid;
    source->file = isDownloaded ? preview : Utilities::getCurrentWorkingDirectory().getChildFile ("1.mov");
    source->solidColor = juce::Colours::red;    // stands in for a missing preview
    source->actualWidth = source->actualHeight = -1;
    source->width = part.width;
    source->height = part.height;
    source->nativeFps = -1;
    source->fps = part.originalFps;
    source->duration = part.frames;
    source->aspectRatio = pixelAspectOfLines (part.height);
    source->alphaType = Premultiplied;
    source->matteSource.reset();

    if (! isDownloaded)
        return;

    if (part.previewColourId.isNotEmpty())
    {
        source->matteSource = std::make_unique<Source> (*source);
        source->type = SOURCE_TYPE::solid;
        source->solidColor = juce::Colour::fromString (part.previewColourId);
    }
    else if (const auto matte = findPreview (folder, part.matteName); matte != juce::File())
    {
        source->matteSource = std::make_unique<Source> (*source);
        source->matteSource->file = matte;
    }
}

//---- All layers look alike: the user edits the first

void KvAbkSettings::copyFirstLayer()
{
    const auto* first = composition->GetLayerAt (0);

    for (int i = 1; i < composition->GetAllLayers().size(); ++i)
    {
        auto& layer = *composition->GetLayerAt (i);
        const LayerSettings own = layer;
        layer = *first;
        layer.inPoint = own.inPoint;
        layer.outPoint = own.outPoint;
        layer.startTime = own.startTime;
        layer.visible = own.visible;
        layer.freezeFrame = own.freezeFrame;
        layer.reverse = own.reverse;
        layer.createUI = own.createUI;
        layer.index = own.index;
    }
}

void KvAbkSettings::MasksChanged()
{
    const auto* first = composition->GetLayerAt (0);

    for (int i = 1; i < composition->GetAllLayers().size(); ++i)
    {
        auto& layer = *composition->GetLayerAt (i);
        layer.DeleteAllMask();

        for (const auto* mask : first->GetAllMasks())
            layer.AddMask (std::make_unique<Mask> (*mask));

        layer.userData = first->userData != nullptr ? first->userData->CreateCopy() : nullptr;
    }
}

void KvAbkSettings::assign (const LineSettings& other)
{
    LineSettingsOf::assign (other);
    copyFirstLayer();    // the other item may have fewer parts
}

void KvAbkSettings::takeOwnValues (const LineSettings& other)
{
    renderTrackMatte = other.renderTrackMatte;

    if (composition->GetAllLayers().isEmpty())    // a whole copy, not a choice for another item
        loopLength = static_cast<const KvAbkSettings&> (other).loopLength;
}

//---- Stored

template <typename Self, typename Archive>
void KvAbkSettings::misc (Self& s, Archive& archive)
{
    MiscBlock::timing (s, archive);

    if constexpr (std::is_const_v<Self>)
        archive (s.renderTrackMatte ? 1 : 0);
    else
        s.renderTrackMatte = archive.template next<int>() != 0;

    MiscBlock::canvas (s, archive);
    archive.above (5, [&] { archive (s.renderAlphaSeparately); });
    archive.above (10, [&]
    {
        archive (s.loopLength);
        const int layers = std::is_const_v<Self> ? s.composition->GetAllLayers().size() : s.storedLayers;

        for (int i = 0; i < layers; ++i)
            if (auto* layer = s.composition->GetLayerAt (i))
                archive (layer->createUI);
            else
                archive.dropped (true);
    });

    if (archive.isList)
        archive.above (11, [&] { archive (s.globalVideoSettings); });
    else
        archive.aboveLayout (3, [&] { archive (s.globalVideoSettings); });
}

void KvAbkSettings::writeMisc (SettingsWriter& write) const    { misc (*this, write); }
void KvAbkSettings::readMisc (SettingsReader& read)            { misc (*this, read); }
