// Draws the thumbnails of layer rows on a thread of its own, from copies, so that editing goes on meanwhile. All calls: message thread.
#pragma once

#include <korvane3/editor/model/CompositionRows.h>

class Source;

namespace CombinationThumbRenderer
{
    // The row gets its picture later, if it is still there. The composite layer's shows all layers.
    void CreateThumbForCombination (K4CompositionModel&, const Layer&, const Combination& row);

    // Waits for the one that is being drawn, which may read the sources of that editor.
    void CancelRenderingForCombinationBelongsTo (const Controller&);

    juce::File getStoredThumbnail (const K4CompositionModel&, const Source&);       // that came with the typeface; may be missing
}
