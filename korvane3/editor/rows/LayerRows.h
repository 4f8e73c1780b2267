// The rows of a layer and of the composite layer, and the first row inside each.
#pragma once

#include <korvane3/editor/model/CompositionRows.h>

namespace CreateLayerCombination
{
    Combination::Ptr GetLayerCombination (K4CompositionModel&, Layer&);
    Combination::Ptr CreateAddEffectCombination (K4CompositionModel&, Layer&);      // blend mode, opacity and "Fx"
    Combination::Ptr AddBlendModeCombinationForGBK (K4CompositionModel&, Layer&);   // without "Fx"
}

// Its row stands above the tree and doesn't scroll. What folds away below it lies in the tree, in a row without height.
namespace CreateCompositeLayerCombination
{
    Combination::Ptr GetCompositeLayerAddEffectCombination (K4CompositionModel&);
    Combination::Ptr GetCompositeLayerCombination (K4CompositionModel&, Combination& contents);
}
