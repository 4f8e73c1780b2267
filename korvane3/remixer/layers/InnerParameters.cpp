#include <korvane3/remixer/layers/InnerParameters.h>
#include <motionstage/effects/textures/TypeliftEffect.h>

namespace
{
    struct Row
    {
        const char* effect;
        bool hidesPositions;        // whatever ends with "Position"
        std::initializer_list<const char*> parameters;
    };

    const Row rows[]
    {
        { "ADBE Fill", false, { "Fill Mask", "All Masks", "Invert", "Horizontal Feather", "Vertical Feather", "Opacity" } },
        { "Gradient_Effect", true, { "Version", "Canvas Width", "Canvas Height", "Offset X", "Offset Y", "Matte", "Invert Matte" } },
        { "GradientMatte", true, { "Version", "Canvas Width", "Canvas Height", "Opacity", "Offset X", "Offset Y", "Matte", "Composite with original" } },
        { "Pattern Fill", false, { "Pattern File name", "Folder or TzD path", "QFF Content Type", "RescaleWidth", "RescaleHeight",
                                   "Use FreeImage Scaling", "Scale Filter" } }
    };
}

// The body of an extruded text has a colour or a texture.
bool showParametersThatApply (Effect& effect)
{
    if (dynamic_cast<TypeliftEffect*> (&effect) == nullptr)
        return false;

    enum { fill = 3, fillType, firstOfTexture, innerGroupEnd = 15, lastOfTexture = 27, fillColour };
    enum { solid = 1, edgePixels, texture };

    static const juce::StringArray inner { "Pattern File List", "Folder or TzD path", "QFF Content Type", "RandomX", "RandomY", "Custom Pattern File",
                                           "Rescale value for custom image", "Composite range", "Blend Composite", "BaseYPosition", "Offset",
                                           "Matte Type", "TileWidth", "TileHeight", "Composite with original" };

    auto& types = *effect.getAttributeAt (fillType);
    const bool fillsFace = (int) effect.getAttributeAt (fill)->value.x != 1;
    const auto type = (int) types.value.x;
    const juce::String edgeText (fillsFace ? "Texture with Repeat edge pixels" : "Repeat edge pixels");
    bool isChanged = std::exchange (types.choices.getReference (edgePixels - 1), edgeText) != edgeText;

    for (int i = firstOfTexture; i <= fillColour; ++i)
    {
        auto& parameter = *effect.getAttributeAt (i);
        const bool applies = i == fillColour ? type == solid
                                             : (type == texture || (type == edgePixels && fillsFace)) && i != innerGroupEnd && ! inner.contains (parameter.name);
        isChanged |= std::exchange (parameter.shown, applies) != applies;
    }

    return isChanged;
}

void hideInnerParameters (Effect& effect)
{
    showParametersThatApply (effect);

    if (auto* texture = dynamic_cast<ImageFillEffect*> (&effect))
        return texture->ShowTextureControls();

    const auto row = std::find_if (std::begin (rows), std::end (rows), [&] (auto& r) { return effect.GetUniqueEffectName() == r.effect; });

    if (row == std::end (rows))
        return;

    for (int i = 0; i < effect.getNumberOfAttribute(); ++i)
    {
        auto& parameter = *effect.getAttributeAt (i);
        const bool isNamed = std::find (row->parameters.begin(), row->parameters.end(), parameter.name) != row->parameters.end();

        if (isNamed || (row->hidesPositions && parameter.name.endsWithIgnoreCase ("Position")))
            parameter.shown = false;
    }
}
