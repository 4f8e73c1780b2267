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

// Some came late, so files have them at the end; each belongs before another one.
static void ShuffleAttributeComps (std::vector<ShownParameter>& parameters)
{
    const auto find = [&] (const char* name) { return std::find_if (parameters.begin(), parameters.end(),
                                                                    [=] (auto& p) { return p.attribute->name == name; }); };

    for (const auto& [name, lateName] : { std::pair ("Scale Texture", "Matte Type"), { "Scale Texture", "Place Texture" },
                                          { "Random Vertical", "Offset" } })
        if (const auto other = find (name), late = find (lateName); other < late && late != parameters.end())
            std::rotate (other, late, late + 1);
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
