/*
 * Keeps the settings of a transition as a composition of layers: the clip itself, its second
 * alpha, and the pictures A and B that it leads between. applySettingsFromProductData takes the
 * timing and kind of the clip, setPreviewPath gives each layer its source, and setStretch arranges
 * and scales them again. For double alpha clips the second alpha is a luma matte for A and must
 * mirror the transition, which followTransition sees to. For other clips A and B simply swap at
 * the full screen frame. createCopyForCBK and makeFrom convert to and from the settings of a
 * single element.
 */
#include <korvane3/products/transitions/KvSlidewispsSettings.h>
#include <korvane3/data/records/LayerMasks.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/transitions/KvSlidewispsProductData.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>

using juce::File;

// The value of canvasBackground with which ArrangeLayers makes A and B visible.
static constexpr int referenceBackground = 3;

//---- Defaults

// A and B are scaled the other way round.
void KvSlidewispsSettings::applyCanvas (const CanvasRow& canvas)
{
    LineSettings::applyCanvas (canvas);

    // The canvas's own scale type goes before that of the row. Stretch to fit turns into auto
    // scale for A and B, and any other type turns into stretch to fit.
    for (const auto place : { outgoing, incoming })
        setScaleType (layer (place), canvas.scaleType.value_or (row.scaleType) == kStretchToFit ? kAutoScaleToCanvas : kStretchToFit);
}

void KvSlidewispsSettings::applyDefaultSettings (ProductTypes line)
{
    LineSettings::applyDefaultSettings (line);
    composition->duration = 88;
}

// An item starts with its first sound. The user may prefer another one, or none, unless he has chosen one in the browser.
bool KvSlidewispsSettings::applyDefaultSettingsFromPreference (const ItemProductSettings& stored)
{
    const bool isTaken = LineSettingsOf::applyDefaultSettingsFromPreference (stored);
    const auto* same = dynamic_cast<const KvSlidewispsSettings*> (stored.itemSettings.get());
    const auto& sounds = composition->GetAllAudioLayers();

    if (! isTaken || same == nullptr || sounds.isEmpty() || ! sounds[0]->visible)
        return isTaken;

    const int preferred = same->audioIndex;
    // With two sounds, a preference of 1 switches the first off and the second on, and 2 lies past
    // the layers, so both go silent. If the clip has only one sound but there are two layers, 1
    // passes the second test and the first sound stays.
    sounds[0]->visible = preferred <= 0 || (preferred < sounds.size() && preferred >= numSounds);

    if (sounds.size() > 1)
        sounds[1]->visible = preferred == 1 && ! sounds[0]->visible;

    setStretch (stretch, nullptr);    // without a sound there is none to render
    return isTaken;
}

//---- Media

// What batch lists don't keep.
void KvSlidewispsSettings::takeClip (const KvVideoProductData& clip)
{
    productFps = clip.originalFps;
    numSounds = clip.getNumberOfSounds();
    zoom = clip.height == 576 ? 50 : 25;
}

void KvSlidewispsSettings::applySettingsFromProductData (const KvProductData& data)
{
    const auto* clip = dynamic_cast<const KvSlidewispsProductData*> (&data);

    if (clip == nullptr)
        return;

    // These values and those of takeClip have to be set before setStretch below, because
    // ArrangeLayers finds the cut from isDoubleAlpha, fullScreenFrame and productFps.
    isDoubleAlpha = renderAnimationShown = clip->isDoubleAlpha();
    fullScreenFrame = clip->fullScreenFrame;
    takeClip (*clip);

    if (data.itemProductType == kSlidewisps || data.itemProductType == kQuickdeckAE || clip->originLineCode.equalsIgnoreCase ("Slidewisps"))
        canvasBackground = referenceBackground;

    LineSettings::applySettingsFromProductData (data);

    // The choice counts from 1 and the sounds from 0. ++i is evaluated before getSound, so the
    // first layer compares with 1 and asks for sound 0. A choice of 0 hides every sound.
    for (int i = 0; auto* sound : composition->GetAllAudioLayers())
        sound->visible = data.getSoundChoice() == ++i && data.getSound (i - 1) != nullptr;

    setStretch (stretch, nullptr);
}

void KvSlidewispsSettings::giveReferencePicture (Layers place, const char* name)
{
    // The layer must have a source by now, and one of its own: the loop in setPreviewPath provides
    // it.
    auto& source = *getSource (&layer (place));
    source.type = SOURCE_TYPE::image;
    source.file = File (Utilities::getProductSpecificFolder()).getChildFile ("Slidewisps").getChildFile (name);
    source.actualWidth = source.actualHeight = -1;
    source.width = 320;
    source.height = 256;
    // With this pixel aspect, 320 by 256 is seen as 4:3, since 320 * 1.067 / 256 is about 1.33.
    source.aspectRatio = 1.067;
}

void KvSlidewispsSettings::setPreviewPath (const KvProductData& data)
{
    const auto* clip = dynamic_cast<const KvSlidewispsProductData*> (&data);

    if (clip == nullptr)
        return;

    // Layers without a source get one, and so do those that share the transition's. Otherwise
    // putting A.jpg into a shared source would replace the clip as well.
    for (auto* each : composition->GetAllLayers())
        if (getSource (each) == nullptr || (each->index != transition && each->GetSourceId() == layer (transition).GetSourceId()))
            giveNewSource (*each, SOURCE_TYPE::movie);

    giveReferencePicture (outgoing, "A.jpg");
    giveReferencePicture (incoming, "B.jpg");

    juce::String folder;
    auto option = kPreviewsOnWeb;
    clip->getPreviewsInstallPath (folder, option);
    showPreview (layer (secondAlpha), *clip, File::isAbsolutePath (folder) ? clip->getPreviewOfMatteIn (folder) : File(),
                 folder.isNotEmpty());
    // Kept because the next call deals with the clip's preview and may set previewState anew. For
    // a downloaded double alpha clip the matte's state is put back at the end.
    const int stateOfMatte = previewState;

    LineSettings::setPreviewPath (data);

    // A sound's file is replaced only by a preview that exists, so without one the source keeps
    // what it had.
    for (int i = 0; File::isAbsolutePath (folder) && i < composition->GetAllAudioLayers().size(); ++i)
        if (auto* source = getSource (composition->GetAudioLayerAt (i)))
            if (const auto preview = clip->getPreviewOfSoundIn (folder, i); preview.existsAsFile())
                source->file = preview;

    if (isDownloaded && isDoubleAlpha)
        previewState = stateOfMatte;

    // Templates keep theirs straight, whatever a batch list says of the record.
    getSource (&layer (transition))->alphaType = kindOf (data.itemProductType) == ItemKind::project ? NoAlpha : Premultiplied;
}

void KvSlidewispsSettings::showReferences (bool areShown)
{
    layer (outgoing).visible = layer (incoming).visible = areShown;
    layer (secondAlpha).visible = areShown && isDoubleAlpha;
}

//---- Timing

void KvSlidewispsSettings::setStretch (float percent, const KvProductData* data)
{
    LineSettings::setStretch (percent, data);

    for (auto* each : composition->GetAllLayers())
        each->stretch = percent;

    // Has to follow the lines above: it reads the stretch and the duration of the composition,
    // which must be up to date by then.
    ArrangeLayers();
    ScaleLayers();
}

void KvSlidewispsSettings::ArrangeLayers()
{
    for (auto* layers : { &composition->GetAllLayers(), &composition->GetAllAudioLayers() })
        for (auto* each : *layers)
        {
            each->inPoint = 0;
            // The out point is the last frame and not the one after it, so a duration of 88 gives
            // 87.
            each->outPoint = (int) composition->duration - 1;
        }

    // Without a second alpha the one picture ends, and the other begins, while the screen is covered.
    if (! isDoubleAlpha)
    {
        // For clips of 60 frames a second the full screen frame is halved, then stretched. Frame
        // 40 at 60 fps gives a cut of 20, so A ends and B begins at 19 with a stretch of 100, and
        // at 39 with 200.
        const int cut = std::abs (productFps - 60) < 0.001 ? fullScreenFrame / 2 : fullScreenFrame;
        layer (outgoing).outPoint = layer (incoming).inPoint = (int) ((float) cut * (stretch / 100) - 1);
    }

    // With a double alpha both pictures run the full length, and the luma of the second alpha
    // decides where A is seen.
    layer (outgoing).isTrackMatte = isDoubleAlpha;
    layer (outgoing).trackMatte = isDoubleAlpha ? TrackMatteLuma : NoTrackMatte;
    showReferences (canvasBackground == referenceBackground);
}

//---- Size

void KvSlidewispsSettings::fitCompositionToSource()
{
    if (const auto* source = getSource (&layer (transition)))
    {
        composition->width = source->width;
        composition->height = source->height;
    }
}

void KvSlidewispsSettings::fitSourceToComposition()
{
    const auto* source = getSource (&layer (transition));

    // Each of these values is a divisor below, so a source whose size isn't known leaves the scale
    // untouched.
    if (source == nullptr || source->width <= 0 || source->height <= 0 || source->aspectRatio <= 0)
        return;

    // The quotient corrects for different pixel shapes, and the small addition lets the height
    // decide when both ratios are nearly equal. From 1280 by 720 to 1920 by 1080 with the same
    // pixels, the height gives 1.5 and the width about 1.51, so both axes get 1.5.
    const double widening = composition->pixelAspect / source->aspectRatio + 0.007;
    auto& scale = layer (transition).transformation.scale.value;
    scale.x = scale.y = std::min ((double) composition->height / source->height, widening * composition->width / source->width);
}

//---- Layers that follow the transition

void KvSlidewispsSettings::ScaleLayers()
{
    ScaleComposition (layer (outgoing), kAutoScaleToCanvas);
    ScaleComposition (layer (incoming), kAutoScaleToCanvas);
    ScaleComposition (layer (transition), LayerUserData::of (layer (transition))->scaleType);
    // Comes last, because it copies the transformation that the line before has just set.
    followTransition();
}

void KvSlidewispsSettings::followTransition()
{
    if (isDoubleAlpha)
        followTransition (*composition);
}

void KvSlidewispsSettings::followTransition (Composition& c)
{
    const auto& model = *c.GetLayerAt (transition);
    auto& matte = *c.GetLayerAt (secondAlpha);
    // Opacity is the one part of the transformation that the matte keeps for itself, so it is
    // saved before the copy and put back after it.
    const auto opacity = matte.transformation.opacity;

    matte.transformation = model.transformation;
    matte.transformation.opacity = opacity;
    matte.frameBlending = model.frameBlending;
    matte.userData = model.userData->CreateCopy();
    matte.DeleteAllMask();

    // The copied models still carry the mask numbers of the transition, whose masks this layer
    // doesn't have. They are reset before applyMask builds the matte's own masks from them.
    for (auto* shape : LayerUserData::of (matte)->maskModels)
        shape->maskIndex = -1;

    Utilities::applyMask (matte, LayerUserData::of (matte)->maskModels);
    takeShapingEffects (c);
}

void KvSlidewispsSettings::takeShapingEffects (Composition& c)
{
    constexpr int shaping = 0;
    auto& matte = *c.GetLayerAt (secondAlpha);
    // Cleared first, so that repeated calls don't pile up copies. Only effects of the shaping type
    // are taken over, and each is copied so that the two layers don't share it.
    matte.DeleteAllEffect();

    for (const auto* effect : c.GetLayerAt (transition)->GetAllEffects())
        if (effect->GetEffectType() == shaping)
            matte.AddEffect (effect->CreateCopy());
}

//---- Copies

void KvSlidewispsSettings::applySettingsToAll (KvBatchItemDS& source, KvBatchItemDS& target)
{
    // Nothing is copied between different categories, or from an item whose settings are of
    // another kind.
    if (dynamic_cast<const KvSlidewispsSettings*> (source.itemSettings.get()) != nullptr
         && source.productData->getCategoryID() == target.productData->getCategoryID())
        LineSettings::applySettingsToAll (source, target);
}

void KvSlidewispsSettings::assignLayers (const LineSettings& other)
{
    // The base class replaces the layers, so these three are held as copies and put back. Only the
    // transition's layer can change through this call.
    const Layer matte (layer (secondAlpha)), a (layer (outgoing)), b (layer (incoming));
    LineSettings::assignLayers (other);
    layer (secondAlpha) = matte;
    layer (outgoing) = a;
    layer (incoming) = b;
}

void KvSlidewispsSettings::assignOwnValues (const LineSettings& other)
{
    // Without a double alpha it is switched on whatever the other settings say.
    renderAnimation = other.renderAnimation || ! isDoubleAlpha;
}

// One that covers the screen is always rendered.
void KvSlidewispsSettings::keepWhatIsNotOffered (const KvItemSettings& before)
{
    if (const auto* same = dynamic_cast<const KvSlidewispsSettings*> (&before); same != nullptr && ! isDoubleAlpha)
        renderAnimation = same->renderAnimation;
}

void KvSlidewispsSettings::copyOwnValues (const LineSettings& other)
{
    // The cast isn't checked, so the caller must pass settings of this same class.
    const auto& same = static_cast<const KvSlidewispsSettings&> (other);
    fullScreenFrame = same.fullScreenFrame;
    isDoubleAlpha = same.isDoubleAlpha;
}

// What a transition and an element have in common, besides the clip.
static void copyFormat (const KvVideoItemSettings& from, KvVideoItemSettings& to)
{
    to.sourceWidth = from.sourceWidth;
    to.sourceHeight = from.sourceHeight;
    to.videoPreset = from.videoPreset;
    to.audioPreset = from.audioPreset;
    to.audioIndex = from.audioIndex;
    to.audioSampleRate = from.audioSampleRate;
    to.audioBitsPerChannel = from.audioBitsPerChannel;
    to.audioNumChannels = from.audioNumChannels;
}

// An element is the transition alone, without its sound.
std::unique_ptr<KvItemSettings> KvSlidewispsSettings::createCopyForCBK (ProductTypes line) const
{
    // Every line other than kCutbench gets the settings of kKinetiles.
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (line == kCutbench ? kCutbench : kKinetiles);
    auto converted = facade != nullptr ? facade->getDefaultItemSettingsForUserPrefs() : nullptr;
    auto* element = dynamic_cast<KvVideoItemSettings*> (converted.get());

    if (element == nullptr)
        return {};

    auto& c = *element->composition;
    // Copies only the CompositionSettings part. The element keeps its own layers, and the first of
    // them then takes over the transition.
    static_cast<CompositionSettings&> (c) = *composition;
    *c.GetLayerAt (0) = layer (transition);

    // The copied layer still names the source of this item. A source of its own keeps later
    // changes to the file or size of one item from reaching the other.
    if (const auto* source = getSource (&layer (transition)))
        c.GetLayerAt (0)->SetSourceId (Project::GetInstance().AddSource (std::make_unique<Source> (*source))->id);

    for (auto* sound : c.GetAllAudioLayers())
        sound->visible = false;

    element->originalDuration = originalDuration;
    element->setStretch (stretch, nullptr);
    // Assigned after setStretch, so that this item's range holds even if the stretch has moved it.
    element->startFrame = startFrame;
    element->inPoint = inPoint;
    element->outPoint = outPoint;
    element->hasCrossDissolve = hasCrossDissolve;
    element->crossDissolveNumFrames = crossDissolveNumFrames;
    element->flipType = flipType;
    element->hasFrameBlending = hasFrameBlending;
    // Elements for kCutbench don't use the source resolution, whatever is set here.
    element->useSourceResolution = useSourceResolution && line != kCutbench;
    copyFormat (*this, *element);
    return converted;
}

// Goes the other way: the element's first layer becomes the transition, again with a source of its
// own, while the remaining layers are those of fresh settings.
std::unique_ptr<KvItemSettings> KvSlidewispsSettings::makeFrom (const KvVideoItemSettings& element)
{
    auto made = std::make_unique<KvSlidewispsSettings>();
    static_cast<CompositionSettings&> (*made->composition) = *element.composition;
    auto& clip = made->layer (transition);
    clip = *element.composition->GetLayerAt (0);

    if (const auto* source = getSource (element.composition->GetLayerAt (0)))
        clip.SetSourceId (Project::GetInstance().AddSource (std::make_unique<Source> (*source))->id);

    copyFormat (element, *made);
    made->ShouldUseSourceResolution (element.useSourceResolution);
    // An audioIndex of 0 hides the first sound, and any other value shows it.
    made->composition->GetAudioLayerAt (0)->visible = element.audioIndex != 0;
    made->renderTrackMatte = element.renderTrackMatte;
    return made;
}
