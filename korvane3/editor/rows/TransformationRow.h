// Size, position, rotation, opacity and flip of a layer, for editors whose layers can be moved.
#pragma once

#include <korvane3/editor/model/CompositionRows.h>

namespace CreateTransformationCombination
{
    Combination::Ptr GetTransformationCombination (K4CompositionModel&, Layer&);
}
