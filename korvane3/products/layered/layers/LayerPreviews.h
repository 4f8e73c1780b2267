// Small pictures of a document's layers, for their list.
#pragma once

#include <qdfcore/ImageReader.h>

// One for each layer: what it holds, over a checkerboard, at its place in the document. Adjustments have none; what belongs to other
// layers shows those.
std::vector<juce::Image> makeLayerPreviews (const ImageReader&);
