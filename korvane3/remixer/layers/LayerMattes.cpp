#include <korvane3/remixer/layers/LayerMattes.h>
#include <motionstage/scene/Composition.h>

static void setCut (Layer& layer, bool isCut)
{
    layer.isTrackMatte = isCut;
    layer.trackMatte = isCut ? TrackMatteAlphaInverted : NoTrackMatte;
}

void setMatteFrom (const Layer& above, Layer& below)    { setCut (below, above.blendMode == CutThroughBelow && above.visible); }

void RefreshBlendAndTrackModes (Composition& composition, bool onlyThoseWithPanels)
{
    const Layer* above = nullptr;

    for (auto* layer : composition.GetAllLayers())
    {
        setCut (*layer, false);

        if (onlyThoseWithPanels && ! layer->createUI)
            continue;

        if (above != nullptr)
            setMatteFrom (*above, *layer);

        above = layer;
    }
}
