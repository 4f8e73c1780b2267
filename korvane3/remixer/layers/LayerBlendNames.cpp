/*
 * Turns blend modes into the names users read and names back into modes. Only the modes that cut a
 * hole are named here; the rest is left to Layer, which looks up track mattes and blend modes
 * separately.
 */
#include <korvane3/remixer/layers/LayerPanel.h>

// The engine calls what cuts a hole by the way it does that; users read what it does.
static constexpr const char* cutThroughAllBelow = "Cut Through All Below";
static constexpr const char* cutThroughBelow = "Cut Through Below";

juce::String KvLayerComponent::GetStringForMode (BlendMode mode)
{
    if (mode == TrackMatteAlphaInverted)
        return cutThroughBelow;

    if (mode == BlendSilhouetteAlpha)
        return cutThroughAllBelow;

    // Mattes are told by their range in the enum, so one placed outside it would be looked up as a
    // blend mode.
    return mode >= NoTrackMatte && mode <= TrackMatteLumaInverted ? Layer::GetStringForTrackMatteMode (mode)
                                                                  : Layer::GetStringForBlendMode (mode);
}

BlendMode KvLayerComponent::GetModeForString (const juce::String& name)
{
    if (name == cutThroughAllBelow)
        return BlendSilhouetteAlpha;

    // NoTrackMatte comes back for its own name, but also for a name that is no matte, so the name
    // itself decides which it was.
    const auto matte = Layer::GetTrackMatteModeFromStr (name);
    return matte != NoTrackMatte || name == Layer::GetStringForTrackMatteMode (NoTrackMatte) ? matte : Layer::GetBlendModeFromStr (name);
}

void KvLayerComponent::ConvertToKorvane3BlendNames (juce::StringArray& names)
{
    // Replaced in place, so the order of the menu stays.
    if (const int silhouette = names.indexOf ("SilhouetteAlpha"); silhouette >= 0)
        names.set (silhouette, cutThroughAllBelow);

    names.removeString ("Dummy Normal", true);
}
