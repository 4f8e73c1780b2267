// What a layer is made of.
#pragma once

#include <korvane3/editor/model/CompositionRows.h>

class Source;

namespace SourceRows
{
    Combination::Ptr GetSourceCombination (K4CompositionModel&, Layer&);        // the fill and the stroke of its outlines

    // The last effect that paints over all of the layer, its fill and its stroke alike; null: none does.
    const Effect* findCover (const K4CompositionModel&, Layer&);
    inline constexpr const char* wayToStroke = "For a stroke beside it choose More Options > Add New Layer > Stroke Only.";

    Combination::Ptr GetSolidLayerAttributes (const Source&);                   // shows a plain colour and its size
}
