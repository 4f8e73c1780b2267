// What a layer is made of.
#pragma once

#include <korvane3/editor/model/K4CompositionModel.h>

class Source;

namespace SourceRows
{
    Combination::Ptr GetSourceCombination (K4CompositionModel&, Layer&);        // the fill and the stroke of its outlines
    Combination::Ptr GetSolidLayerAttributes (const Source&);                   // shows a plain colour and its size
}
