#pragma once

#include <motionstage/scene/Layer.h>

// With the given attributes; the others keep their usual values.
inline void addEffect (Layer& layer, const char* name, std::initializer_list<std::pair<const char*, double>> values)
{
    auto effect = Effect::getEffectByName (name);

    for (auto [attribute, value] : values)
        for (int i = 0; i < effect->getNumberOfAttribute(); ++i)
            if (effect->getAttributeAt (i)->name == attribute)
                effect->getAttributeAt (i)->value = value;

    layer.AddEffect (std::move (effect));
}
