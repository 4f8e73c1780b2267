#include <korvane3/products/animbench/Animbench.h>
#include <korvane3/products/kit/MediaLocator.h>

bool KvAbkRenderer::bindMedia (const KvVideoProductData& data, const KvVideoItemSettings& settings, Composition& copy)
{
    const auto& item = static_cast<const KvAbkProductData&> (data);

    for (int i = 0; i < copy.GetAllLayers().size(); ++i)
    {
        auto& layer = *copy.GetLayerAt (i);

        if (! layer.visible)
            continue;

        const auto* part = KvAbkSettings::getRecordOfLayer (item, i);

        if (part == nullptr || ! loadLayerSpecificData (layer, *part))
        {
            juce::Logger::writeToLog (item.getItemID() + ": a part of the element is missing");
            return false;
        }

        takeSpeed (layer, settings);
    }

    return true;
}

bool KvAbkRenderer::loadLayerSpecificData (Layer& layer, const KvAbkProductData& part)
{
    auto* source = bindMovie (layer, part);

    if (source == nullptr)
        return false;

    if (part.isFromContainer())
        return true;

    if (part.isShownInverted())
        layer.AddEffect (Effect::getEffectByName ("ADBE Invert"), 0);

    if (part.previewColourId.isNotEmpty())
    {
        cutColourWithClip (*source, part.previewColourId);
        return true;
    }

    // Most have a matte of their own name.
    for (const auto& name : { part.getItemID() + "_Matte.mov", part.matteName })
        if (const auto matte = findSourceFile (rootPath, part.categoryId, name); matte.existsAsFile())
        {
            addMatte (*source).file = matte;
            break;
        }

    return true;
}
