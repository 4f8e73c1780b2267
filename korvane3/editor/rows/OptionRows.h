// Rows that only offer commands.
#pragma once

#include <korvane3/editor/model/CompositionRows.h>

namespace OptionRows
{
    Combination::Ptr GetMoreOptionsCombination (K4CompositionModel&);
    Combination::Ptr GetExtraOptionsCombination (K4CompositionModel&);                      // new layers of outlines
    Combination::Ptr GetBrowseLibraryCombination (K4CompositionModel&, Layer&, Effect&);    // null for an effect without such a row
}
