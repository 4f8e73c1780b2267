/*
 * Looks up an effect by name, sets chosen attributes on it and hands it to a layer; addLevels is a
 * preset built on that.
 */
#pragma once

#include <motionstage/scene/Layer.h>

// With the given attributes; the others keep their usual values.
inline void addEffect (Layer& layer, const char* name, std::initializer_list<std::pair<const char*, double>> values)
{
    auto effect = Effect::getEffectByName (name);

    // Attributes are matched by name; a name that the effect lacks changes nothing and raises no
    // error.
    for (auto [attribute, value] : values)
        for (int i = 0; i < effect->getNumberOfAttribute(); ++i)
            if (effect->getAttributeAt (i)->name == attribute)
                effect->getAttributeAt (i)->value = value;

    layer.AddEffect (std::move (effect));
}

inline void addLevels (Layer& layer)    // 16 to 235
{
    // The input levels are fractions of 255: 16 / 255.0 is 0.0627 and 235 / 255.0 is 0.9216.
    addEffect (layer, "ADBE Pro Levels",
               { { "Input Black", 16 / 255.0 }, { "Input White", 235 / 255.0 }, { "Gamma", 1.2 }, { "Output White", 1 },
                 { "Red Input White", 1 },   { "Red Gamma", 1 },   { "Red Output White", 1 },   { "Green Input White", 1 },
                 { "Green Gamma", 1 }, { "Green Output White", 1 },
                 { "Blue Input White", 1 },  { "Blue Gamma", 1 },  { "Blue Output White", 1 },  { "Alpha Input White", 1 },
                 { "Alpha Gamma", 1 }, { "Alpha Output White", 1 } });
}
