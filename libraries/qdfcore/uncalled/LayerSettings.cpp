/*
 * Copies the visibility, blend mode, opacity and quality level of the document's top layers into a
 * list and back, matched by position alone. Two further functions set quality levels directly, for
 * one layer or for all.
 */
#include <qdfcore/uncalled/LayerSettings.h>

std::vector<LayerExportSettings> exportLayerSettings (const ImageReader& document)
{
    std::vector<LayerExportSettings> list;

    for (const auto& layer : document.layers)
        list.push_back ({ layer.isVisible(), layer.blendMode, layer.opacity, layer.qualityLevel });

    return list;
}

void importLayerSetting (ImageReader& document, const std::vector<LayerExportSettings>& list)
{
    if (list.size() != document.layers.size())
        return;

    for (auto setting = list.begin(); auto& layer : document.layers)
    {
        layer.SetVisible (setting->visibility);
        layer.blendMode = setting->blendMode;
        layer.opacity = setting->opacity;
        // The iterator moves on in this last use, so the lines above must stay before it.
        layer.qualityLevel = setting++->qualityLevel;
    }
}

void setLayerCompression (ImageReader& document, int index, int quality)
{
    if (auto* layer = document.getLayerDataAtIndex (index))
    {
        layer->qualityLevel = quality;

        // This goes one level down: children of these children keep their level.
        for (auto& child : layer->children)
            child.qualityLevel = quality;
    }
}

void setCompressionToAll (ImageReader& document, int quality)
{
    for (int i = 0; i < document.getLayerCount(); ++i)
        setLayerCompression (document, i, quality);
}
