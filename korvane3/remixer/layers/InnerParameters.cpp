#include <korvane3/remixer/layers/InnerParameters.h>
#include <motionstage/effects/textures/ImageFillEffect.h>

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

void hideInnerParameters (Effect& effect)
{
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
