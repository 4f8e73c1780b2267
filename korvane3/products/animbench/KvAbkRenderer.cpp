#include <korvane3/products/animbench/Animbench.h>
#include <korvane3/products/kit/MediaLocator.h>

bool KvAbkRenderer::bindMedia (const KvVideoProductData& data, const KvVideoItemSettings&, Composition& copy)
{
    const auto& item = static_cast<const KvAbkProductData&> (data);
    const auto parts = KvAbkSettings::getLayerParts (item, copy.GetAllLayers().size());
    const bool isOneClip = (item.motionType & wholeClip) != 0 || parts.empty();

    for (int i = 0; i < copy.GetAllLayers().size(); ++i)
    {
        auto& layer = *copy.GetLayerAt (i);

        if (! layer.visible)
            continue;

        const auto part = isOneClip ? wholeClip : parts[(size_t) i] == loopPart && item.isPaused() ? entryPart : parts[(size_t) i];
        const auto* record = part == wholeClip ? &item : item.getPart (part);

        if (record == nullptr || ! bindPart (layer, *record))
        {
            juce::Logger::writeToLog (item.getItemID() + ": a part of the element is missing");
            return false;
        }
    }

    return true;
}

bool KvAbkRenderer::bindPart (Layer& layer, const KvAbkProductData& part)
{
    auto& source = addSource (layer, SOURCE_TYPE::movie);
    const auto path = part.getSourceFile();
    const auto folder = path.upToLastOccurrenceOf ("/", false, false), name = path.fromLastOccurrenceOf ("/", false, false);

    if (! findMedia (source, part, rootPath, folder, name))
        return false;

    source.width = part.width;
    source.height = part.height;
    source.actualWidth = source.actualHeight = -1;
    source.nativeFps = source.fps = (float) part.originalFps;
    source.duration = part.frames;
    source.fielding = NoField;
    source.aspectRatio = getPixelAspect (part);
    source.alphaType = Straight;
    source.matteSource.reset();
    layer.SetSourceId (source.id);

    if (part.invert)
        layer.AddEffect (Effect::getEffectByName ("ADBE Invert"), 0);

    if (part.previewColourId.isNotEmpty())
    {
        source.matteSource = std::make_unique<Source> (source);
        source.type = SOURCE_TYPE::solid;
        source.solidColor = juce::Colour::fromString (part.previewColourId);
        return true;
    }

    // Most have a matte of their own name.
    for (const auto& matteName : { part.getItemID() + "_Matte.mov", part.matteName })
        if (matteName.isNotEmpty() && ! part.isFromContainer() && juce::File (rootPath).getChildFile (folder).getChildFile (matteName).existsAsFile())
        {
            source.matteSource = std::make_unique<Source> (source);
            return findMedia (*source.matteSource, part, rootPath, folder, matteName);
        }

    return true;
}
