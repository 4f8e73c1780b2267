/*
 * Decides which parameters of an effect its panel shows, by setting their shown flags.
 * hideInnerParameters prepares a new effect: first the rules that depend on values, then the
 * texture fill's own controls or the table of fixed names. showParametersThatApply is for later
 * calls, when a value has changed, and handles gradients and extruded text only.
 */
#include <korvane3/remixer/layers/InnerParameters.h>
#include <motionstage/effects/textures/GradientEffect.h>
#include <motionstage/effects/textures/TypeliftEffect.h>

namespace
{
    struct Row
    {
        const char* effect;
        std::initializer_list<const char*> parameters;
    };

    // The table is applied once per call of hideInnerParameters. It doesn't suit gradients, as
    // showParametersOfGradient sets the flag of each parameter anew and would bring hidden ones
    // back.
    const Row rows[]
    {
        { "ADBE Fill", { "Fill Mask", "All Masks", "Invert", "Horizontal Feather", "Vertical Feather", "Opacity" } },
        { "Pattern Fill", { "Pattern File name", "Folder or TzD path", "QFF Content Type", "RescaleWidth", "RescaleHeight",
                            "Use FreeImage Scaling", "Scale Filter" } }
    };
}

// Its colours come and go. Where they lie is set in the picture of the gradient.
static bool showParametersOfGradient (Effect& effect)
{
    juce::StringArray inner { "Version", "Canvas Width", "Canvas Height", "Offset X", "Offset Y", "Matte" };
    // A GradientMatte keeps "Invert Matte" and loses opacity and compositing; for other gradients
    // it is the other way round.
    inner.addArray (effect.GetUniqueEffectName() == "GradientMatte" ? juce::StringArray { "Opacity", "Composite with original" }
                                                                    : juce::StringArray ("Invert Matte"));
    bool isChanged = false;

    for (int i = 0; i < effect.getNumberOfAttribute(); ++i)
    {
        auto& parameter = *effect.getAttributeAt (i);
        const bool applies = ! inner.contains (parameter.name) && ! parameter.name.endsWithIgnoreCase ("Position");
        // The old flag comes back from the exchange, so one parameter that flips is enough for
        // true.
        isChanged |= std::exchange (parameter.shown, applies) != applies;
    }

    return isChanged;
}

// Its body has a colour or a texture.
static bool showParametersOfExtrudedText (Effect& effect)
{
    // Places in the effect's list of parameters, so they must match its order: fillType is 4,
    // firstOfTexture 5 and fillColour 28. The types below count from 1 like the value, the choices
    // from 0.
    enum { fill = 3, fillType, firstOfTexture, innerGroupEnd = 15, lastOfTexture = 27, fillColour };
    enum { solid = 1, edgePixels, texture };

    static const juce::StringArray inner { "Pattern File List", "Folder or TzD path", "QFF Content Type", "RandomX", "RandomY",
                                           "Custom Pattern File",
                                           "Rescale value for custom image", "Composite range", "Blend Composite",
                                           "BaseYPosition", "Offset",
                                           "Matte Type", "TileWidth", "TileHeight", "Composite with original" };

    auto& types = *effect.getAttributeAt (fillType);
    const bool fillsFace = (int) effect.getAttributeAt (fill)->value.x != 1;
    const auto type = (int) types.value.x;
    const juce::String edgeText (fillsFace ? "Texture with Repeat edge pixels" : "Repeat edge pixels");
    // A new caption counts as a change even when no parameter comes or goes.
    bool isChanged = std::exchange (types.choices.getReference (edgePixels - 1), edgeText) != edgeText;

    for (int i = firstOfTexture; i <= fillColour; ++i)
    {
        auto& parameter = *effect.getAttributeAt (i);
        // With edgePixels and a fill of 1, neither colour nor texture parameters show. With a fill
        // of 2 the texture ones do, except for 15 and the inner names.
        const bool applies = i == fillColour ? type == solid
                                             : (type == texture || (type == edgePixels && fillsFace)) && i != innerGroupEnd
                                                 && ! inner.contains (parameter.name);
        isChanged |= std::exchange (parameter.shown, applies) != applies;
    }

    return isChanged;
}

bool showParametersThatApply (Effect& effect)
{
    // False for other effects, whose flags stay untouched.
    return dynamic_cast<GradientEffect*> (&effect) != nullptr ? showParametersOfGradient (effect)
                                                              : dynamic_cast<TypeliftEffect*> (&effect) != nullptr
                                                                  && showParametersOfExtrudedText (effect);
}

void hideInnerParameters (Effect& effect)
{
    showParametersThatApply (effect);

    if (auto* texture = dynamic_cast<ImageFillEffect*> (&effect))
        return texture->ShowTextureControls();

    // Names must match exactly. An effect without a row keeps its flags, and a listed name that
    // the effect lacks does nothing.
    const auto row = std::find_if (std::begin (rows), std::end (rows), [&] (auto& r) { return effect.GetUniqueEffectName() == r.effect; });

    if (row == std::end (rows))
        return;

    for (int i = 0; i < effect.getNumberOfAttribute(); ++i)
    {
        auto& parameter = *effect.getAttributeAt (i);

        if (std::find (row->parameters.begin(), row->parameters.end(), parameter.name) != row->parameters.end())
            parameter.shown = false;
    }
}
