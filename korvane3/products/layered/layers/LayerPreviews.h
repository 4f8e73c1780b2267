// What the list of a document's layers shows of them.
#pragma once

#include <qdfcore/ImageReader.h>

// The layer that has the pixels, the blend mode and the opacity: of one with effects it is among these.
const LayerData& getPixelLayer (const LayerData&);

constexpr int mostLayersListed = 1000;    // from the top. A damaged document may have any number

// One picture for each layer: what it holds, over a checkerboard, at its place in the document. Adjustments have none; what belongs to
// other layers shows those.
std::vector<juce::Image> makeLayerPreviews (const ImageReader&);
