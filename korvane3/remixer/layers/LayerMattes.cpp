#include <korvane3/remixer/layers/LayerMattes.h>
#include <motionstage/scene/Composition.h>

// A matte in another mode is the layer's own, from the media or the settings that it came with.
void setCut (Layer& layer, bool isCut)
{
    if (layer.isTrackMatte && layer.trackMatte != TrackMatteAlphaInverted)
        return;

    layer.isTrackMatte = isCut;
    layer.trackMatte = isCut ? TrackMatteAlphaInverted : NoTrackMatte;
}

bool cutsBelow (const Layer& layer)    { return layer.blendMode == CutThroughBelow && layer.visible; }

void setMatteFrom (const Layer& above, Layer& below)    { setCut (below, cutsBelow (above)); }

void showCuts (Composition& composition, bool areShown)
{
    for (const Layer* last = nullptr; auto* layer : composition.GetAllLayers())
        if (const auto* above = std::exchange (last, layer); above != nullptr && cutsBelow (*above))
            setCut (*layer, areShown);
}
