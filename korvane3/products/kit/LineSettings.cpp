#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/preview/PreviewSource.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <korvane3/products/kit/SourceBlocks.h>
#include <kit/ProgramFolders.h>

LineSettings::LineSettings (const SettingsRow& settingsRow, const SettingsLayout& settingsLayout) : row (settingsRow), layout (settingsLayout)
{
    zoom = row.zoom;
    zoomToFit = row.zoom == 1.0;
    isStill = row.isStill;
    videoPreset = row.canvases.back().videoPreset;
    audioPreset = row.audioPreset;
    crossDissolveEditable = true;
    createComposition();
    addLayers();
}

LineSettings::~LineSettings()
{
    auto& project = Project::GetInstance();

    for (auto* layers : { &composition->GetAllLayers(), &composition->GetAllAudioLayers() })
        for (auto* layer : *layers)
            project.DeleteSource (project.GetSourceWithId (layer->GetSourceId()));
}

void LineSettings::addLayers()
{
    constexpr int noSource = -1;

    for (int i = 0; i < row.layers; ++i)
    {
        auto data = std::make_unique<LayerUserData>();
        data->scaleType = row.scaleType;
        data->transformationPresetName = getTransformationPresetName (row.scaleType);
        composition->AddLayer (noSource, Layer::videoLayer)->userData = std::move (data);
    }

    for (int i = 0; i < row.sounds; ++i)
        composition->AddAudioLayer (noSource);
}

//---- Where values come from

void LineSettings::applyCanvas (const CanvasRow& canvas)
{
    auto& c = *composition;
    c.width = canvas.width;
    c.height = canvas.height;
    c.fps = canvas.fps;
    c.pixelAspect = canvas.pixelAspect;
    videoPreset = canvas.videoPreset;
    variant = canvas.variant;
}

void LineSettings::applyDefaultSettings (ProductTypes)
{
    auto& c = *composition;
    applyCanvas (row.canvases.back());
    c.bgColor = juce::Colours::black;
    c.duration = row.isStill ? 1 : 100;
    audioPreset = row.audioPreset;

    for (auto* layer : c.GetAllLayers())
        if (auto* data = LayerUserData::of (*layer))
        {
            data->scaleType = row.scaleType;
            data->transformationPresetName = getTransformationPresetName (row.scaleType);
        }
}

bool LineSettings::applyDefaultSettingsFromPreference (const ItemProductSettings& defaults)
{
    if (defaults.itemSettings == nullptr || defaults.itemSettings.get() == this)
        return false;

    static_cast<KvItemSettings&> (*this) = *defaults.itemSettings;
    return true;
}

void LineSettings::applySettingsToAll (KvBatchItemDS& source, KvBatchItemDS& target)
{
    static_cast<KvItemSettings&> (*this) = *source.itemSettings;
    target.setOutputValuesFromObjectNotName (source);
}

void LineSettings::fitCanvas (const KvVideoProductData& clip)
{
    const bool becomesNtsc = row.shrinksPal && clip.height == 576;
    auto& c = *composition;
    c.width = clip.width;
    c.height = becomesNtsc ? 486 : clip.height;
    c.fps = becomesNtsc || ! row.takesRate ? 29.97 : isHalved (clip) ? clip.originalFps / 2 : clip.originalFps;
    c.pixelAspect = pixelAspectOfLines (c.height);
    videoPreset = c.fps == 29.97 ? juce::String::formatted ("%d X %d NTSC (29.97)(%.1f)", c.width, c.height, c.pixelAspect) : "Custom";
}

bool LineSettings::isHalved (const KvVideoProductData& clip) const    { return row.halvedAt60 && clip.originalFps == 60.0; }

static void giveNewSource (Layer& layer, SOURCE_TYPE type)
{
    auto& project = Project::GetInstance();
    project.DeleteSource (project.GetSourceWithId (layer.GetSourceId()));
    layer.SetSourceId (project.AddSource (type)->id);
}

void LineSettings::applySettingsFromProductData (const KvProductData& data)
{
    const auto* clip = dynamic_cast<const KvVideoProductData*> (&data);
    auto* layer = composition->GetLayerAt (0);

    if (clip == nullptr || layer == nullptr)
        return;

    const auto frames = row.isStill ? 1 : (int) (isHalved (*clip) ? clip->frames / 2 : clip->frames);

    variant = clip->getVariant();
    fitCanvas (*clip);
    composition->duration = frames;
    giveNewSource (*layer, row.isStill ? SOURCE_TYPE::image : SOURCE_TYPE::movie);
    layer->outPoint = frames - 1;
    hasSoundEffect = clip->getNumberOfSounds() > 0;

    for (auto* sound : composition->GetAllAudioLayers())
    {
        giveNewSource (*sound, SOURCE_TYPE::sound);
        sound->outPoint = frames - 1;
        sound->loopableMovie = false;
        sound->visible = sound->visible && hasSoundEffect;
    }

    setPreviewPath (data);

    if (row.shrinksPal && clip->height == 576)
        layer->transformation.scale.value = { 0.844, 0.844, 0.844 };

    sourceWidth = clip->width;
    sourceHeight = clip->height;
    outPoint = (float) frames - 1;
    originalDuration = frames;
}

// The sound that plays with the preview, or a silent one.
static juce::File findSoundOrSilence (const KvProductData& data)
{
    const juce::File preview (findSoundPreview (data, 0));
    return preview.existsAsFile() ? preview : Utilities::getCurrentWorkingDirectory().getChildFile ("1.mov");
}

void LineSettings::setStretch (float percent, const KvProductData* data)
{
    KvVideoItemSettings::setStretch (percent, data);

    for (auto* sound : composition->GetAllAudioLayers())
    {
        sound->inPoint = 0;
        sound->outPoint = (int) composition->duration - 1;
        sound->stretch = percent;
        sound->loopableMovie = false;
        disableAudio = ! sound->visible;
    }
}

void LineSettings::setPreviewPath (const KvProductData& data)
{
    KvVideoItemSettings::setPreviewPath (data);

    if (auto* sound = composition->GetAudioLayerAt (0))
        if (auto* source = Project::GetInstance().GetSourceWithId (sound->GetSourceId()))
        {
            source->file = findSoundOrSilence (data);
            source->width = source->height = -1;
            source->fps = source->nativeFps = source->duration = -1;
        }

    if (auto* layer = composition->GetLayerAt (0); layer != nullptr && data.alphaType == 1)
        if (auto* source = Project::GetInstance().GetSourceWithId (layer->GetSourceId()))
            source->alphaType = Premultiplied;
}

//---- Copies

static void giveSourcesOfItsOwn (const juce::OwnedArray<Layer>& layers)
{
    auto& project = Project::GetInstance();

    for (auto* layer : layers)
        if (const auto* source = project.GetSourceWithId (layer->GetSourceId()))
            layer->SetSourceId (project.AddSource (std::make_unique<Source> (*source))->id);
}

void LineSettings::copyFrom (const LineSettings& other)
{
    static_cast<VideoItemValues&> (*this) = other;
    variant = other.variant;
    takeOwnValues (other);
    *composition = *other.composition;

    for (int i = 0; i < composition->GetAllLayers().size(); ++i)
    {
        auto& layer = *composition->GetLayerAt (i);
        layer.DeleteAllMask();

        for (const auto* mask : other.composition->GetLayerAt (i)->GetAllMasks())
            layer.AddMask (std::make_unique<Mask> (*mask));
    }

    giveSourcesOfItsOwn (composition->GetAllLayers());
    giveSourcesOfItsOwn (composition->GetAllAudioLayers());
}

// Timing is the item's own. So are its masks: an assignment leaves them, and the shapes by which they are edited stay with them.
static void assignKeepingTimingAndMasks (Layer& layer, const Layer& other)
{
    const auto in = layer.inPoint, out = layer.outPoint;
    juce::OwnedArray<RemixerModelUI> shapes;

    if (auto* data = LayerUserData::of (layer))
        shapes.swapWith (data->maskModels);

    layer = other;
    layer.inPoint = in;
    layer.outPoint = out;

    if (auto* data = LayerUserData::of (layer))
        data->maskModels.swapWith (shapes);
}

void LineSettings::assign (const LineSettings& other)
{
    auto& c = *composition;
    const auto duration = std::trunc (c.duration);
    variant = other.variant;
    static_cast<CompositionSettings&> (c) = *other.composition;
    c.frameBlending = other.composition->frameBlending;
    c.duration = duration;

    for (int i = 0; i < std::min (c.GetAllLayers().size(), other.composition->GetAllLayers().size()); ++i)
        assignKeepingTimingAndMasks (*c.GetLayerAt (i), *other.composition->GetLayerAt (i));

    for (int i = 0; i < std::min (c.GetAllAudioLayers().size(), other.composition->GetAllAudioLayers().size()); ++i)
    {
        auto& sound = *c.GetAudioLayerAt (i);

        if (hasSoundEffect)
            assignKeepingTimingAndMasks (sound, *other.composition->GetAudioLayerAt (i));

        sound.visible = hasSoundEffect;
        disableAudio = ! sound.visible;
    }

    audioPreset = other.audioPreset;
    audioSampleRate = other.audioSampleRate;
    audioBitsPerChannel = other.audioBitsPerChannel;
    audioNumChannels = other.audioNumChannels;
    renderAlphaSeparately = other.renderAlphaSeparately;
    videoPreset = other.videoPreset;
    flipType = other.flipType;
    hasFrameBlending = other.hasFrameBlending;
    globalVideoSettings = other.globalVideoSettings;
    takeOwnValues (other);
    ShouldUseSourceResolution (other.useSourceResolution);
}
