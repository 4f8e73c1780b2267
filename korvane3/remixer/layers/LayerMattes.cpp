#include <korvane3/remixer/layers/LayerMattes.h>
#include <motionstage/scene/Composition.h>

// Layers below a cut whose own matte looks the same. No file tells that, so it is known until the program ends.
static std::set<juce::Uuid>& ownMattes()
{
    static std::set<juce::Uuid> layers;
    return layers;
}

// A matte in another mode is the layer's own, from the media or the settings that it came with.
void setCut (Layer& layer, bool isCut)
{
    if (layer.isTrackMatte && layer.trackMatte != TrackMatteAlphaInverted)
        return;

    const bool hadOwn = ownMattes().erase (layer.uniqueId) > 0;

    if (isCut && layer.isTrackMatte)
        ownMattes().insert (layer.uniqueId);
    else if (! isCut && hadOwn)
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
