/*
 * Builds and fills the settings of one item: a composition whose video and sound layers point by
 * id to sources held in the Project singleton. The constructor makes the layers without sources;
 * applySettingsFromProductData then fits canvas and length to a clip, gives each layer a new
 * source and lets setPreviewPath put the files in. copyFrom duplicates an item together with its
 * sources, while assign takes over another item's choices and leaves media and timing alone. A
 * replaced source is deleted once neither a layer nor keptSources refers to it.
 */
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/data/records/FittingOutput.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/preview/PreviewSource.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <kit/ProgramFolders.h>

// Both parameters are kept as references, so they have to outlive the settings. row.canvases must
// not be empty, as its last entry is the default canvas.
LineSettings::LineSettings (const SettingsRow& settingsRow, const SettingsLayout& settingsLayout) : row (settingsRow),
    layout (settingsLayout)
{
    zoom = row.zoom;
    zoomToFit = row.zoom == 1.0;
    isStill = row.isStill;
    videoPreset = row.canvases.back().videoPreset;
    audioPreset = row.audioPreset;
    crossDissolveEditable = loopLayers = row.crossDissolveEditable;    // the seam of a loop is what dissolves
    createComposition();

    constexpr int noSource = -1;

    for (int i = 0; i < row.layers; ++i)
        setScaleType (*composition->AddLayer (noSource, Layer::videoLayer), row.scaleType);

    for (int i = 0; i < row.sounds; ++i)
        composition->AddAudioLayer (noSource);
}

//---- Sources

template <typename Function>
static void forEachLayer (const Composition& composition, Function&& function)
{
    // The braces hold pointers, so neither layer list is copied. Video layers come before sounds.
    for (auto* layers : { &composition.GetAllLayers(), &composition.GetAllAudioLayers() })
        for (auto* layer : *layers)
            function (*layer);
}

static void deleteSource (int id)    { Project::GetInstance().DeleteSource (Project::GetInstance().GetSourceWithId (id)); }

// The Project holds the sources, not the layers, so they are deleted here by id. Those in
// keptSources follow, since no layer need show them.
LineSettings::~LineSettings()
{
    forEachLayer (*composition, [] (Layer& layer) { deleteSource (layer.GetSourceId()); });
    std::for_each (keptSources.begin(), keptSources.end(), deleteSource);
}

Source* LineSettings::getSource (const Layer* layer)
{
    // A null layer gives null, so callers can pass on the result of GetLayerAt or GetAudioLayerAt
    // unchecked.
    return layer != nullptr ? Project::GetInstance().GetSourceWithId (layer->GetSourceId()) : nullptr;
}

bool LineSettings::usesSource (int id) const
{
    bool isUsed = std::find (keptSources.begin(), keptSources.end(), id) != keptSources.end();
    forEachLayer (*composition, [&] (Layer& layer) { isUsed = isUsed || layer.GetSourceId() == id; });
    return isUsed;
}

void LineSettings::releaseSource (int id)
{
    if (! usesSource (id))
        deleteSource (id);
}

Source& LineSettings::giveNewSource (Layer& layer, SOURCE_TYPE type)
{
    // The layer gets its new id before the old source is released. The other way round, usesSource
    // would still find the old id on this very layer and nothing would be deleted. An old source
    // that another layer shares survives.
    const int old = layer.GetSourceId();
    auto& source = *Project::GetInstance().AddSource (type);
    layer.SetSourceId (source.id);
    releaseSource (old);
    return source;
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

    for (auto* layer : c.GetAllLayers())
        setScaleType (*layer, canvas.scaleType.value_or (row.scaleType));

    if (canvas.isStill)
    {
        isStill = useSourceResolution = true;
        c.duration = 1;
    }
}

void LineSettings::applyDefaultSettings (ProductTypes)
{
    auto& c = *composition;
    applyCanvas (row.canvases.back());
    c.bgColor = juce::Colours::black;
    c.duration = row.isStill ? 1 : 100;
    audioPreset = row.audioPreset;
}

bool LineSettings::applyDefaultSettingsFromPreference (const ItemProductSettings& defaults)
{
    if (defaults.itemSettings == nullptr || defaults.itemSettings.get() == this)
        return false;

    // The cast selects the virtual operator= of KvItemSettings, which LineSettingsOf overrides to
    // call assign when the other object has the line's class.
    static_cast<KvItemSettings&> (*this) = *defaults.itemSettings;
    return true;
}

void LineSettings::applySettingsToAll (KvBatchItemDS& source, KvBatchItemDS& target)
{
    // Other lines convert their settings, if they can. Photos take nothing from clips, nor SD from HD.
    const auto line = target.productData->productType;
    auto& given = *source.itemSettings;
    // This owns the converted settings while `other` only points into them, so it has to live
    // until the function ends. Settings of the same class are used directly.
    const auto converted = typeid (*this) != typeid (given) ? given.createCopyForCBK (line) : nullptr;
    const auto* other = dynamic_cast<const LineSettings*> (converted != nullptr ? converted.get() : source.itemSettings.get());

    if (other == nullptr || typeid (*this) != typeid (*other) || (row.variantsApart && other->variant != variant))
        return;

    // Taken before the assignment, which overwrites these values; keepWhatIsNotGiven needs both
    // the old and the new state.
    const VideoItemValues before = *this;
    static_cast<KvItemSettings&> (*this) = *other;
    keepWhatIsNotGiven (given, before, *this);
    target.setOutputValuesFromObjectNotName (source);
}

// A clip of 576 lines on a row that shrinks PAL gets 486 lines at 29.97. Otherwise a row that
// takes no rate stays at 29.97, a clip of 60 on a row with halvedAt60 gets 30, and the rest keep
// their original rate.
void LineSettings::fitCanvas (const KvVideoProductData& clip)
{
    const bool becomesNtsc = row.shrinksPal && clip.height == 576;
    auto& c = *composition;
    c.width = clip.width;
    c.height = becomesNtsc ? 486 : clip.height;
    c.fps = becomesNtsc || ! row.takesRate ? 29.97 : isHalved (clip) ? clip.originalFps / 2 : clip.originalFps;
    c.pixelAspect = becomesNtsc ? pixelAspectOfLines (c.height) : clip.getPixelAspect();
    videoPreset = c.fps == 29.97 ? juce::String::formatted ("%d X %d NTSC (29.97)(%.1f)", c.width, c.height, c.pixelAspect) : "Custom";
}

bool LineSettings::isHalved (const KvVideoProductData& clip) const    { return row.halvedAt60 && clip.originalFps == 60.0; }

// Frames are halved under the same condition as the rate, so the playing time stays: 300 frames at
// 60 become 150 at 30, 5 seconds either way. An odd count is cut, 301 to 150.
int LineSettings::getFrames (const KvVideoProductData& clip) const
{
    return row.isStill || clip.isStill() ? 1 : (int) (isHalved (clip) ? clip.frames / 2 : clip.frames);
}

void LineSettings::applySettingsFromProductData (const KvProductData& data)
{
    const auto* clip = dynamic_cast<const KvVideoProductData*> (&data);
    auto* layer = composition->GetLayerAt (0);

    if (clip == nullptr || layer == nullptr)
        return;

    const auto frames = getFrames (*clip);

    // Set ahead of giveNewSource, which gets its source type from it, and of setPreviewPath, which
    // checks it before it looks for a track matte.
    isStill = row.isStill || clip->isStill();
    variant = clip->getVariant();
    fitCanvas (*clip);
    composition->duration = frames;
    giveNewSource (*layer, isStill ? SOURCE_TYPE::image : SOURCE_TYPE::movie);
    // An out point names the last frame shown, so 150 frames give 149 and a still gives 0.
    layer->outPoint = frames - 1;
    hasSoundEffect = clip->getSound (0) != nullptr;

    for (auto* sound : composition->GetAllAudioLayers())
    {
        giveNewSource (*sound, SOURCE_TYPE::sound);
        sound->outPoint = frames - 1;
        sound->loopableMovie = false;
        sound->visible = sound->visible && hasSoundEffect;
    }

    // Has to follow giveNewSource, because it writes the files into the sources that the layers
    // have now.
    setPreviewPath (data);

    // 576 lines times 0.844 is about 486, the height that fitCanvas gives the canvas for such a
    // clip.
    if (row.shrinksPal && clip->height == 576)
        layer->transformation.scale.value = { 0.844, 0.844, 0.844 };

    sourceWidth = clip->width;
    sourceHeight = clip->height;
    outPoint = (float) frames - 1;
    originalDuration = frames;
}

// The sound that plays with the preview, or a silent one.
static juce::File findSoundOrSilence (const KvProductData& data, int index)
{
    const juce::File preview (findSoundPreview (data, index));
    return preview.existsAsFile() ? preview : Utilities::getCurrentWorkingDirectory().getChildFile ("1.ogg");
}

// An empty list gives false: an item without sounds does not count as silenced. One visible sound
// is enough for false, too.
static bool isSilenced (const Composition& composition)
{
    const auto& sounds = composition.GetAllAudioLayers();
    return ! sounds.isEmpty() && std::none_of (sounds.begin(), sounds.end(), [] (auto* sound) { return sound->visible; });
}

void LineSettings::setStretch (float percent, const KvProductData* data)
{
    KvVideoItemSettings::setStretch (percent, data);

    for (auto* sound : composition->GetAllAudioLayers())
    {
        sound->inPoint = 0;
        // The duration is read after the base class has handled the stretch. Each sound then
        // covers the whole composition, with 150 frames from 0 to 149.
        sound->outPoint = (int) composition->duration - 1;
        sound->stretch = percent;
        sound->loopableMovie = false;
    }

    disableAudio = isSilenced (*composition);
}

void LineSettings::SetCompositionFPS (double fps)
{
    KvVideoItemSettings::SetCompositionFPS (fps);
    // A row without sounds keeps the flag it had, where isSilenced would turn it to false.
    disableAudio = row.sounds > 0 ? isSilenced (*composition) : disableAudio;
}

void LineSettings::setPreviewPath (const KvProductData& data)
{
    KvVideoItemSettings::setPreviewPath (data);

    for (int i = 0; i < composition->GetAllAudioLayers().size(); ++i)
        if (auto* source = getSource (composition->GetAudioLayerAt (i)))
        {
            composition->GetAudioLayerAt (i)->loopableMovie = false;    // it ends, and is silent then
            source->file = findSoundOrSilence (data, i);
            // The -1 values replace the size, rate and length that the source had from an earlier
            // file.
            source->width = source->height = -1;
            source->fps = source->nativeFps = source->duration = -1;
        }

    if (auto* source = getSource (composition->GetLayerAt (0)); source != nullptr && data.alphaType == 1)
        source->alphaType = Premultiplied;

    if (const auto* clip = dynamic_cast<const KvVideoProductData*> (&data); clip != nullptr && ! isStill)
        trackMatteSupported = clip->getTrackMatte().has_value();
}

//---- Copies

static void copyMasks (Layer& layer, const Layer& other)
{
    // Masks are replaced, not added to, and the layer gets Mask objects of its own. The two layers
    // must differ, as the clearing comes first and would leave nothing to copy.
    layer.DeleteAllMask();

    for (const auto* mask : other.GetAllMasks())
        layer.AddMask (std::make_unique<Mask> (*mask));
}

static void copyEffects (Layer& layer, const Layer& other)
{
    layer.DeleteAllEffect();

    for (const auto* effect : other.GetAllEffects())
        layer.AddEffect (effect->CreateCopy());
}

// Expects freshly made settings, as in createCopy: ids that the layers held before are overwritten
// without a release, and kept ids are appended to those already there.
void LineSettings::copyFrom (const LineSettings& other)
{
    static_cast<VideoItemValues&> (*this) = other;
    variant = other.variant;
    *composition = *other.composition;

    for (int i = 0; i < composition->GetAllLayers().size(); ++i)
        copyMasks (*composition->GetLayerAt (i), *other.composition->GetLayerAt (i));

    // Layers that share a source share its copy.
    auto& project = Project::GetInstance();
    // Leads from an old id to its copy. If two layers show source 7 and the first call copies it
    // as 12, the second finds 7 here and returns 12 as well. Kept sources go through the same map.
    std::map<int, int> copies;

    const auto copyOf = [&] (int id)
    {
        if (const auto* source = project.GetSourceWithId (id); source != nullptr && ! copies.contains (id))
            copies[id] = project.AddSource (std::make_unique<Source> (*source))->id;

        // An id without a source, such as the -1 of a new layer, stays -1 and adds nothing to the
        // project.
        return copies.contains (id) ? copies[id] : -1;
    };

    forEachLayer (*composition, [&] (Layer& layer) { layer.SetSourceId (copyOf (layer.GetSourceId())); });
    std::transform (other.keptSources.begin(), other.keptSources.end(), std::back_inserter (keptSources), copyOf);
    copyOwnValues (other);
}

//---- Assignment

// Timing is the item's own. So are its masks: an assignment leaves them, and the shapes by which they are edited stay with them.
static void assignKeepingTimingAndMasks (Layer& layer, const Layer& other)
{
    const LayerSettings own = layer;
    juce::OwnedArray<RemixerModelUI> shapes;

    // The shapes are swapped out so that the assignment cannot replace them. The user data is
    // looked up again afterwards, because the layer may hold another object by then.
    if (auto* data = LayerUserData::of (layer))
        shapes.swapWith (data->maskModels);

    layer = other;
    layer.index = own.index;
    layer.startTime = own.startTime;
    layer.inPoint = own.inPoint;
    layer.outPoint = own.outPoint;
    layer.stretch = own.stretch;
    layer.freezeFrame = own.freezeFrame;
    layer.crossDissolve = own.crossDissolve;
    layer.crossDissolveFrames = own.crossDissolveFrames;

    if (auto* data = LayerUserData::of (layer))
        data->maskModels.swapWith (shapes);
}

static void assignTransformation (Layer& layer, const Layer& other)
{
    layer.transformation = other.transformation;

    if (auto *data = LayerUserData::of (layer), *others = LayerUserData::of (other); data != nullptr && others != nullptr)
    {
        data->scaleType = others->scaleType;
        data->transformationPresetName = others->transformationPresetName;
    }
}

void LineSettings::assignLayers (const LineSettings& other)
{
    // Layers that are alike take just the transformation of the other item's first layer.
    // Otherwise each takes the layer at its own index, and stays as it is if there is none.
    for (int i = 0; i < composition->GetAllLayers().size(); ++i)
        if (const auto* model = other.composition->GetLayerAt (row.layersAlike ? 0 : i))
            (row.layersAlike ? assignTransformation : assignKeepingTimingAndMasks) (*composition->GetLayerAt (i), *model);
}

// An only sound plays wherever there is one. Of several, the same one plays as in the other item.
void LineSettings::assignSounds (const LineSettings& other)
{
    for (int i = 0; i < std::min (composition->GetAllAudioLayers().size(), other.composition->GetAllAudioLayers().size()); ++i)
    {
        auto& sound = *composition->GetAudioLayerAt (i);

        const bool isLoop = sound.loopableMovie;    // as with the timing, the item knows

        // An item without sound skips this and ends up hidden below. An only sound is switched on
        // by hasSoundEffect alone, even if the other item has it muted.
        if (hasSoundEffect)
            assignKeepingTimingAndMasks (sound, *other.composition->GetAudioLayerAt (i));

        sound.loopableMovie = isLoop;
        sound.visible = hasSoundEffect && (row.sounds == 1 || sound.visible);
        disableAudio = isSilenced (*composition);
    }
}

void LineSettings::assign (const LineSettings& other)
{
    auto& c = *composition;
    // The length is the item's own. It is put back after the assignment that overwrites it, cut to
    // whole frames: 100.5 becomes 100.
    const auto duration = std::trunc (c.duration);
    // The cast limits the assignment to the plain settings. The layers are left to assignLayers
    // and assignSounds, which keep the timing.
    static_cast<CompositionSettings&> (c) = *other.composition;
    c.frameBlending = other.composition->frameBlending;
    c.duration = duration;

    assignLayers (other);
    assignSounds (other);

    audioPreset = other.audioPreset;
    audioSampleRate = other.audioSampleRate;
    audioBitsPerChannel = other.audioBitsPerChannel;
    audioNumChannels = other.audioNumChannels;
    audioIndex = other.audioIndex;
    renderAlphaSeparately = other.renderAlphaSeparately;
    renderTrackMatte = other.renderTrackMatte;
    videoPreset = other.videoPreset;
    flipType = other.flipType;
    MiscBlock::takeFrameBlending (*this, other.hasFrameBlending, other.stretch);
    globalVideoSettings = other.globalVideoSettings;
    assignOwnValues (other);

    // The size of the source comes with the shape of its pixels.
    if (const auto* source = getSource (c.GetLayerAt (0)); source != nullptr && other.useSourceResolution && ! row.isStill)
        c.pixelAspect = source->aspectRatio;

    ShouldUseSourceResolution (other.useSourceResolution);
}

// A settings file tells which sound is heard, what lies behind the picture, and which effects the parts of an element have.
void LineSettings::takeFromFile (const KvItemSettings& loaded)
{
    static_cast<KvItemSettings&> (*this) = loaded;
    const auto* other = dynamic_cast<const LineSettings*> (&loaded);

    if (other == nullptr)
        return;

    canvasBackground = other->canvasBackground;

    // Has to come after the assignment, in which assignSounds switches an only sound on wherever
    // the item has one. A sound that is muted in the file is muted again here.
    for (int i = 0; i < std::min (composition->GetAllAudioLayers().size(), other->composition->GetAllAudioLayers().size()); ++i)
        composition->GetAudioLayerAt (i)->visible = (hasSoundEffect || row.sounds > 1) && other->composition->GetAudioLayerAt (i)->visible;

    disableAudio = isSilenced (*composition);

    // Alike layers got only a transformation from the assignment, so their effects are copied
    // separately.
    for (int i = 0; row.layersAlike && i < std::min (composition->GetAllLayers().size(), other->composition->GetAllLayers().size()); ++i)
        copyEffects (*composition->GetLayerAt (i), *other->composition->GetLayerAt (i));
}

//---- Layers that are alike

void LineSettings::CopyLayerSettings()
{
    for (int i = 1; row.layersAlike && i < composition->GetAllLayers().size(); ++i)
    {
        auto& layer = *composition->GetLayerAt (i);
        // The assignment below overwrites these values, and three of them stay with each layer:
        // whether it shows, whether it runs backwards and its createUI.
        const LayerSettings own = layer;
        assignKeepingTimingAndMasks (layer, *composition->GetLayerAt (0));
        layer.visible = own.visible;
        layer.reverse = own.reverse;
        layer.createUI = own.createUI;
    }
}

void LineSettings::MasksChanged()
{
    // CopyLayerSettings leaves masks alone, so they are passed on here. The user data goes along
    // as a separate copy for each layer, since it holds the shapes by which the masks are edited.
    for (int i = 1; row.layersAlike && i < composition->GetAllLayers().size(); ++i)
    {
        const auto& first = *composition->GetLayerAt (0);
        copyMasks (*composition->GetLayerAt (i), first);
        composition->GetLayerAt (i)->userData = first.userData != nullptr ? first.userData->CreateCopy() : nullptr;
    }
}
