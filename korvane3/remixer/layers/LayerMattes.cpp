#include <korvane3/remixer/layers/LayerMattes.h>
#include <motionstage/scene/Composition.h>

// A matte in another mode is the layer's own, from the media or the settings that it came with.
static void setCut (Layer& layer, bool isCut)
{
    if (layer.isTrackMatte && layer.trackMatte != TrackMatteAlphaInverted)
        return;

    layer.isTrackMatte = isCut;
    layer.trackMatte = isCut ? TrackMatteAlphaInverted : NoTrackMatte;
}

static bool cuts (const Layer& layer)    { return layer.blendMode == CutThroughBelow && layer.visible; }

void setMatteFrom (const Layer& above, Layer& below)    { setCut (below, cuts (above)); }

void RefreshBlendAndTrackModes (Composition& composition)
{
    const Layer* above = nullptr;

    for (auto* layer : composition.GetAllLayers())
    {
        setCut (*layer, false);

        if (! layer->createUI)
            continue;

        if (above != nullptr)
            setMatteFrom (*above, *layer);

        above = layer;
    }
}

void showCuts (Composition& composition, bool areShown)
{
    for (const Layer* last = nullptr; auto* layer : composition.GetAllLayers())
        if (const auto* above = std::exchange (last, layer); above != nullptr && cuts (*above))
            setCut (*layer, areShown);
}
