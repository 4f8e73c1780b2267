// Lays the layers of a document over each other. Works row by row through all layers, on all cores, so that a row stays in the cache
// until it is done. The document isn't changed.
#pragma once

#include <qdfcore/ImageReader.h>

struct CompositeOptions
{
    bool checkerboard = false;         // below the layers, in place of nothing

    // Hears of each layer with pixels before the work begins, and gives those to show in their place. Null: the layer is left out.
    std::function<LayerPixels (int index, const LayerData&)> beforeBlend;

    std::function<bool()> goOn;        // false ends the work; asked on several threads
};

// As large as the document. Null when the work was ended, or there is no memory for it.
LayerPixels composite (const ImageReader&, const CompositeOptions& = {});

// Squares of white and grey, one row of them.
void FillCheckerboard_Default (uint32_t* row, int width, int y);
