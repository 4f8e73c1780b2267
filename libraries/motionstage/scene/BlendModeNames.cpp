/*
 * Translates blend modes and track matte modes to the names used in files and back, and lists the
 * blend modes for menus. Both directions search the same tables, so a new mode needs one entry
 * there. Unknown values and names aren't reported: they become the normal mode, or no matte.
 */
#include <motionstage/scene/Layer.h>

namespace
{
    struct Mode
    {
        BlendMode mode;
        const char* inFiles;
        const char* inMenus;        // null: not offered
    };

    // The order counts twice: menus list the modes in it, and of two entries with the same file
    // name the first is found when reading. "Cut Through Below" is therefore read as
    // CutThroughBelow.
    constexpr Mode modes[]
    {
        { BlendNormal, "Normal", "Normal" },
        { BlendDissolve, "Dissolve", "Dissolve" },
        { BlendDarken, "Darken", "Darken" },
        { BlendMultiply, "Multiply", "Multiply" },
        { BlendLinearBurn, "Linear Burn", "Linear Burn" },
        { BlendColorBurn, "Color Burn", "Color Burn" },
        { BlendAdd, "Add", "Add" },
        { BlendLighten, "Lighten", "Lighten" },
        { BlendScreen, "Screen", "Screen" },
        { BlendLinearDodge, "Linear Dodge", "Linear Dodge" },
        { BlendColorDodge, "Color Dodge", "Color Dodge" },
        { BlendOverlay, "Overlay", "Overlay" },
        { BlendSoftLight, "Soft Light", "Soft Light" },
        { BlendHardLight, "Hard Light", "Hard Light" },
        { BlendLinearLight, "Linear Light", "Linear Light" },
        { BlendVividLight, "Vivid Light", "Vivid Light" },
        { BlendPinLight, "PinLight", "Pin Light" },
        { BlendDifference, "Difference", "Difference" },
        { BlendExclusion, "Exclusion", "Exclusion" },
        { BlendHue, "Hue", "Hue" },
        { BlendSaturation, "Saturation", "Saturation" },
        { BlendColor, "Color", "Color" },
        { BlendLuminosity, "Luminosity", "Luminosity" },
        { BlendAlphaAdd, "AlphaAdd", nullptr },
        { BlendStencilAlpha, "StencilAlpha", nullptr },
        { BlendStencilLuma, "StencilLuma", nullptr },
        { BlendSilhouetteAlpha, "SilhouetteAlpha", "SilhouetteAlpha" },
        { BlendSilhouetteLuma, "SilhouetteLuma", nullptr },
        { CutThroughBelow, "Cut Through Below", "Cut Through Below" },
        { BlendDummyNormal, "Cut Through Below", "Dummy Normal" }
    };

    // The place in this list is the distance from NoTrackMatte, so the order has to follow the
    // enumeration.
    constexpr const char* matteModes[] = { "None", "TrackMatteAlpha", "TrackMatteAlphaInverted", "TrackMatteLuma",
                                           "TrackMatteLumaInverted" };
}

juce::String Layer::GetStringForBlendMode (BlendMode wanted)
{
    for (auto& mode : modes)
        if (mode.mode == wanted)
            return mode.inFiles;

    return "Normal";
}

BlendMode Layer::GetBlendModeFromStr (const juce::String& name)
{
    // Files have names of two words with and without the blank.
    const auto joined = name.removeCharacters (" ");

    // Both sides lose their blanks: "Soft Light" and "SoftLight" meet as "SoftLight", and the
    // menu's "Pin Light" finds "PinLight". Upper and lower case must agree.
    for (auto& mode : modes)
        if (joined == juce::String (mode.inFiles).removeCharacters (" "))
            return mode.mode;

    return BlendNormal;
}

juce::StringArray Layer::GetAllBlendModeNames()
{
    juce::StringArray names;

    for (auto& mode : modes)
        if (mode.inMenus != nullptr)
            names.add (mode.inMenus);

    return names;
}

juce::String Layer::GetStringForTrackMatteMode (BlendMode mode)
{
    // The enumeration has other modes than mattes; the check keeps them from reading outside the
    // list and gives "None" for them.
    return matteModes[mode >= NoTrackMatte && mode <= TrackMatteLumaInverted ? mode - NoTrackMatte : 0];
}

BlendMode Layer::GetTrackMatteModeFromStr (const juce::String& name)
{
    const auto found = std::find (std::begin (matteModes), std::end (matteModes), name);
    // "TrackMatteLuma" is found at 3 and gives NoTrackMatte + 3. Unlike with blend modes, the name
    // must match exactly, blanks included.
    return found == std::end (matteModes) ? NoTrackMatte : (BlendMode) (NoTrackMatte + (found - matteModes));
}
