/*
 * Binds the media of an element's catalog records to the layers of a composition. bindMedia()
 * walks the visible layers, asks KvAbkSettings::getRecordOfLayer() which record each one plays,
 * and gives up with false at the first that can't be bound. loadLayerSpecificData() binds the
 * movie and then adds inversion and matte; the speed is set only after it succeeds.
 */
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

        if (part == nullptr)
            return refuse ("The catalog lacks a part of " + item.getItemID() + ".");

        if (! loadLayerSpecificData (layer, *part))
            return false;

        takeSpeed (layer, settings);
    }

    return true;
}

bool KvAbkRenderer::loadLayerSpecificData (Layer& layer, const KvAbkProductData& part)
{
    auto* source = bindMovie (layer, part);

    if (source == nullptr)
        return false;

    // Such a part is done once its movie is bound: neither the inversion nor the matte files below
    // apply to it.
    if (part.isFromContainer())
        return true;

    if (part.isShownInverted())
        layer.AddEffect (Effect::getEffectByName ("ADBE Invert"), 0);

    // Most have a matte of their own name.
    giveMatte (*source, part.previewColourId, { findSourceFile (rootPath, part.categoryId, part.getItemID() + "_Matte.mov"),
                                                part.matteName.isNotEmpty() ? findSourceFile (rootPath, part.categoryId, part.matteName)
                                                                            : juce::File() });
    return true;
}
