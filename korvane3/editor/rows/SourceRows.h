// The fill and the stroke of a layer of outlines.
#pragma once

#include <korvane3/editor/model/K4CompositionModel.h>

namespace SourceRows
{
    Combination::Ptr GetSourceCombination (K4CompositionModel&, Layer&);
}
