/*
 * Declares the adjustable values of a bevel and the blend modes that its menus offer; rendering
 * leaves the picture alone. One table of names and operators feeds both static functions: the
 * constructor fills its two mode menus from GetBlendModeNames(), and GetBlendModeFromStr() turns
 * such a name back into an operator. The constructor adds highlight and shadow through one shared
 * lambda, and then the values that belong to the whole bevel.
 */
#include <motionstage/effects/stylize/BevelEffect.h>

static const Effect::Registration<BevelEffect> bevel;

// The menus number their entries from 1 in this order, so a row put in or moved changes what an
// existing mode number means. New rows belong at the end.
static constexpr std::pair<const char*, CompositeOperator> blendModes[]
{
    { "Normal", OverCompositeOp }, { "Dissolve", DissolveCompositeOp }, { "Darken", DarkenCompositeOp },
        { "Multiply", MultiplyCompositeOp },
    { "Linear Burn", LinearBurnCompositeOp }, { "Color Burn", ColorBurnCompositeOp }, { "Add", AddCompositeOp },
    { "Lighten", LightenCompositeOp }, { "Screen", ScreenCompositeOp }, { "Linear Dodge", LinearDodgeCompositeOp },
    { "Color Dodge", ColorDodgeCompositeOp }, { "Overlay", OverlayCompositeOp },
    { "Soft Light", SoftLightCompositeOp }, { "Hard Light", HardLightCompositeOp }, { "Linear Light", LinearLightCompositeOp },
    { "Difference", DifferenceCompositeOp }, { "Exclusion", ExclusionCompositeOp }, { "Hue", HueCompositeOp },
    { "Saturation", SaturateCompositeOp },
    { "Luminance", LuminizeCompositeOp }, { "Bump", BumpmapCompositeOp }, { "Colorize", ColorizeCompositeOp },
    { "Copy Black", CopyBlackCompositeOp },
    { "Copy Blue", CopyBlueCompositeOp }, { "Take Cyan", CopyCyanCompositeOp }, { "Take Green", CopyGreenCompositeOp },
    { "Take Magenta", CopyMagentaCompositeOp }, { "Take Opacity", CopyOpacityCompositeOp }, { "Take Red", CopyRedCompositeOp },
    { "Take Yellow", CopyYellowCompositeOp }, { "Displace", DisplaceCompositeOp }
};

juce::StringArray BevelEffect::GetBlendModeNames()
{
    juce::StringArray names;

    for (auto& mode : blendModes)
        names.add (mode.first);

    return names;
}

// Goes through the table for an exact match, capitals included. An unknown name gets the same
// operator as "Normal".
CompositeOperator BevelEffect::GetBlendModeFromStr (const juce::String& name)
{
    // Two of them are also written without the blank.
    const auto wanted = name == "HardLight" ? juce::String ("Hard Light") : name == "LinearLight" ? juce::String ("Linear Light") : name;

    for (auto& mode : blendModes)
        if (wanted == mode.first)
            return mode.second;

    return OverCompositeOp;
}

BevelEffect::BevelEffect() : Effect ({ "Power Bevel", "Power Bevel", "Bevel" })
{
    const auto part = [this] (const char* name, const char* colourName, juce::Colour initial, int mode, double opacity)
    {
        const juce::String prefix (name);
        checkbox (name, true).withoutKeyframes();
        colour (colourName, initial);
        popup ((prefix + " Mode").toRawUTF8(), mode, GetBlendModeNames()).withLimits (mode, mode);
        percentage ((prefix + " Opacity").toRawUTF8(), opacity);
        group();
    };

    // The modes are menu numbers that count from 1 in blendModes: 9 is "Screen" and 4 is
    // "Multiply".
    part ("Highlight", "HighLight Color", juce::Colours::white, 9, 0);
    part ("Shadow", "Shadow Color", juce::Colours::black, 4, 100);
    point ("Shade Angles", 0, 0).withLimits (0, { 100, 0 }).withUnits (AttributeUnits::light);
    slider ("Bevel Height", 20, 1, 150).withUnits (AttributeUnits::percent);
    add ("SplineCurve", ATTR_SPLINE);
    add ("ShadowSplineCurve", ATTR_SPLINE);
    checkbox ("Effect Only", false).withoutKeyframes();
}
