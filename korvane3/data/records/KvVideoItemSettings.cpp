/*
 * Carries changes of size, speed, alpha and preview from the settings of a video item into its
 * composition. A layer keeps its scale type in its user data, and its scale is worked out again
 * from that type when ScaleLayers runs. Speed goes through setStretch, which gives the composition
 * and its first layer a new length; setSpeedOfPart wraps it to carry the chosen work area along.
 * setPreviewPath finds the preview of a clip and lets showPreview turn the first layer's source
 * into that file or a plain colour.
 */
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/KvVideoProductData.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProgramFolders.h>
#include <platform/desktop/Answers.h>
#include <platform/media/MediaNames.h>

const char* KvVideoItemSettings::getTransformationPresetName (SCALE_TYPE type)
{
    switch (type)
    {
        case kActualSize:           return "Actual Size";
        case kScaleToWidth:         return "Scale to Width";
        case kScaleToHeight:        return "Scale to Height";
        case kAutoFitToCanvas:      return "Auto Fit to Canvas";
        case kAutoScaleToCanvas:    return "Auto Scale to Canvas";
        case kStretchToFit:         return "Stretch to Fit";
    }

    return "";
}

// Only records the choice, creating the user data if the layer has none. The scale itself changes
// when ScaleComposition or ScaleLayers runs afterwards.
void KvVideoItemSettings::setScaleType (Layer& layer, SCALE_TYPE type)
{
    if (LayerUserData::of (layer) == nullptr)
        layer.userData = std::make_unique<LayerUserData>();

    LayerUserData::of (layer)->scaleType = type;
    LayerUserData::of (layer)->transformationPresetName = getTransformationPresetName (type);
}

double KvVideoItemSettings::pixelAspectOfLines (int height)
{
    return height == 576 ? 1.067 : height == 486 ? 0.9 : 1.0;
}

void KvVideoItemSettings::ScaleComposition (Layer& layer, SCALE_TYPE type)
{
    // Sizes come from the layer's source, and an empty size would divide by zero below.
    const auto* source = Project::GetInstance().GetSourceWithId (layer.GetSourceId());

    if (composition == nullptr || source == nullptr || source->width <= 0 || source->height <= 0)
        return;

    // Widths are compared as displayed, so pixel aspects count here but not for heights. A source
    // of 1440 x 1080 on a canvas of 1920 x 1080, both with square pixels, gives 1.333 to width and
    // 1 to height: fitting takes 1 and leaves bars, auto scale takes 1.333 and overflows the
    // height.
    const auto toWidth = composition->width * composition->pixelAspect / (source->width * source->aspectRatio);
    const auto toHeight = (double) composition->height / source->height;
    auto& scale = layer.transformation.scale.value;

    const auto set = [&] (double x, double y) { scale.x = x; scale.y = y; };

    switch (type)
    {
        // The layer keeps the scale that it already has.
        case kActualSize:           break;
        case kScaleToWidth:         set (toWidth, toWidth); break;
        case kScaleToHeight:        set (toHeight, toHeight); break;
        case kAutoFitToCanvas:      set (std::min (toWidth, toHeight), std::min (toWidth, toHeight)); break;
        case kAutoScaleToCanvas:    set (std::max (toWidth, toHeight), std::max (toWidth, toHeight)); break;
        case kStretchToFit:         set (toWidth, toHeight); break;
    }
}

void KvVideoItemSettings::ScaleLayers()
{
    // Layers without user data have no scale type and keep their scale.
    if (composition != nullptr)
        for (auto* layer : composition->GetAllLayers())
            if (const auto* data = LayerUserData::of (*layer))
                ScaleComposition (*layer, data->scaleType);
}

void KvVideoItemSettings::ShouldUseSourceResolution (bool use)
{
    useSourceResolution = use;

    // The size has to be set before ScaleLayers, which measures against it. Switching off leaves
    // the canvas size as it is, and the layers are fitted to that.
    if (use && composition != nullptr)
    {
        composition->width = sourceWidth;
        composition->height = sourceHeight;
    }

    ScaleLayers();
}

void KvVideoItemSettings::setStretch (float percent, const KvProductData*)
{
    // Always reckoned from the original length, so repeated changes do not add up: 100 frames at
    // 200 percent give 200, with a work area from 0 to 199.
    const auto frames = juce::roundToInt (originalDuration * percent / 100);

    if (composition != nullptr)
    {
        composition->duration = frames;

        if (auto* layer = composition->GetLayerAt (0))
        {
            layer->inPoint = 0;
            layer->outPoint = frames - 1;
            layer->stretch = percent;
        }
    }

    // A new speed resets the work area to the whole clip. Setting the same percentage again keeps
    // the user's part.
    if (stretch != percent)
    {
        stretch = percent;
        inPoint = 0;
        outPoint = (float) frames - 1;
    }
}

// Whoever tries several speeds has the same frames again at the first one, though a fast clip has too few to tell them apart.
void KvVideoItemSettings::setSpeedOfPart (float percent, const KvProductData* data)
{
    const auto getLength = [&] { return std::max (1.0, std::trunc (composition->duration)); };

    // The part is measured anew only if the work area or length differs from what the last call
    // left. Otherwise the old fractions stay, free of rounding: frames 25 to 74 of 100 are 0.25 to
    // 0.75, become 8 to 24 at 33.33 percent, and are 25 to 74 again at 100.
    if (const Part now { inPoint, outPoint, getLength() }; now != partAfterSpeed)
        partOfClip = { inPoint / now.length, (outPoint + 1) / now.length };

    setStretch (percent, data);
    const auto [first, end] = partOfClip;

    // For the whole clip the work area needs no fitting. The fractions end behind the last frame,
    // hence the 1 taken off; the clamps keep at least one frame in very short clips.
    if (first > 0 || end < 1)
    {
        const auto last = getLength() - 1;
        inPoint = (float) std::clamp (std::round (first * composition->duration), 0.0, last);
        outPoint = (float) std::clamp (std::round (end * composition->duration) - 1, (double) inPoint, last);
    }

    partAfterSpeed = { inPoint, outPoint, getLength() };
}

void KvVideoItemSettings::SetCompositionFPS (double fps)
{
    if (composition != nullptr)
        composition->fps = fps;
}

// Keeps renderAlphaSeparately in step with the type, so change the type through here.
void KvVideoItemSettings::ChangeAlphaRenderType (AlphaRenderTypes type)
{
    alphaRenderType = type;
    renderAlphaSeparately = type == kAlphaSeparate;
}

void KvVideoItemSettings::SetSpeedValues (const KvProductData& data, SpeedValues& values)
{
    if (const auto* video = dynamic_cast<const KvVideoProductData*> (&data))
    {
        productFps = video->originalFps;
        // Clips of 60 frames per second get their own set, in which very slow is 400 percent and
        // fast 66.66; a rate of 59.94 is outside the tolerance and gets the usual values. For a
        // record that is no video, values and productFps stay untouched.
        const bool isDouble = std::abs (productFps - 60) < 0.001;
        values = isDouble ? SpeedValues { 100, 200, 400, 50, 66.66f } : SpeedValues();
    }
}

double KvVideoItemSettings::GetPixelAspectForSourceRes (const KvProductData& data) const
{
    const auto* clip = dynamic_cast<const KvVideoProductData*> (&data);

    // A clip answers for itself only at its own height. 480 lines are 0.9 in either case, which
    // pixelAspectOfLines would take for square.
    if (clip != nullptr && clip->height == sourceHeight && sourceHeight != 480)
        return clip->getPixelAspect();

    return sourceHeight == 480 ? 0.9 : pixelAspectOfLines (sourceHeight);
}

void KvVideoItemSettings::setPreviewPath (const KvProductData& data)
{
    const auto* video = dynamic_cast<const KvVideoProductData*> (&data);
    auto* layer = composition != nullptr ? composition->GetLayerAt (0) : nullptr;

    if (video == nullptr || layer == nullptr)
        return;

    // The folder stays empty when the catalog has no row, which showPreview reports as state 0. A
    // folder that is not an absolute path yields no file and so state 2.
    juce::String folder;
    auto option = kPreviewsOnWeb;
    video->getPreviewsInstallPath (folder, option);
    showPreview (*layer, *video, juce::File::isAbsolutePath (folder) ? video->getPreviewIn (folder) : juce::File(), folder.isNotEmpty());
}

void KvVideoItemSettings::showPreview (Layer& layer, const KvVideoProductData& clip, const juce::File& preview, bool hasPreviews)
{
    auto* source = Project::GetInstance().GetSourceWithId (layer.GetSourceId());

    if (source == nullptr)
        return;

    // The folder is asked first, so the file is not looked up where the folder does not answer.
    isDownloaded = desktop::answers (preview.getParentDirectory()) && preview.existsAsFile();
    previewState = isDownloaded ? 1 : hasPreviews ? 2 : 0;

    source->type = ! isDownloaded ? SOURCE_TYPE::solid
                 : preview.hasFileExtension (media::movieEndings) ? SOURCE_TYPE::movie : SOURCE_TYPE::image;
    source->file = isDownloaded ? preview : Utilities::getCurrentWorkingDirectory().getChildFile ("1.mov");
    source->usesContainerEntry = false;
    source->actualWidth = isDownloaded ? -1 : clip.width;
    source->actualHeight = isDownloaded ? -1 : clip.height;
    source->solidColor = juce::Colours::red;    // stands in for a missing preview
    // Size, rate and length are the clip's even when the preview file differs, so scaling and
    // timing reckon with the real product.
    source->width = clip.width;
    source->height = clip.height;
    source->nativeFps = isStill ? clip.originalFps : -1;
    source->fps = clip.originalFps;
    source->duration = clip.frames;
    source->aspectRatio = isStill ? 1 : clip.getPixelAspect();    // only those of clips depend on the number of lines
}

int KvVideoItemSettings::getFrameAtRest (const KvProductData& data) const
{
    // The middle frame, such as 50 of 101, for lines whose clips start empty.
    return ProductLine::of (data.productType).preview.startsEmpty ? (int) composition->duration / 2 : 0;
}

void KvVideoItemSettings::removeEditingHelpers()
{
    if (composition != nullptr)
        for (auto* layer : composition->GetAllLayers())
            if (auto* data = LayerUserData::of (*layer))
                data->maskModels.clear();
}
