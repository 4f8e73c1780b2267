#include <korvane3/remixer/effects/ShownParameters.h>
#include <motionstage/effects/textures/ImageFillEffect.h>

// A group takes in what follows it, up to a heading. Afterwards the index is that of the last parameter that was used up.
static std::optional<ShownParameter> GetNextComponent (const Effect& effect, int& i)
{
    while (i < effect.getNumberOfAttribute() && ! effect.getAttributeAt (i)->shown)
        ++i;

    auto* attribute = effect.getAttributeAt (i);

    if (attribute == nullptr || attribute->name.isEmpty() || (attribute->type == ATTR_GROUP && ! attribute->isGroupStart))
        return {};

    ShownParameter parameter { attribute };

    if (attribute->isGroupStart)
        while (auto member = GetNextComponent (effect, ++i))
            parameter.members.push_back (std::move (*member));

    return parameter;
}

// These two came late, so files have them at the end; they belong before the scale.
static void ShuffleAttributeComps (std::vector<ShownParameter>& parameters)
{
    const auto find = [&] (const char* name) { return std::find_if (parameters.begin(), parameters.end(), [=] (auto& p) { return p.attribute->name == name; }); };

    for (const auto* name : { "Matte Type", "Place Texture" })
        if (const auto scale = find ("Scale Texture"), late = find (name); scale < late && late != parameters.end())
            std::rotate (scale, late, late + 1);
}

std::vector<ShownParameter> getShownParameters (const Effect& effect)
{
    std::vector<ShownParameter> parameters;

    for (int i = 0; i < effect.getNumberOfAttribute(); ++i)
        if (auto parameter = GetNextComponent (effect, i))
            parameters.push_back (std::move (*parameter));

    if (dynamic_cast<const ImageFillEffect*> (&effect) != nullptr)
        ShuffleAttributeComps (parameters);

    return parameters;
}
