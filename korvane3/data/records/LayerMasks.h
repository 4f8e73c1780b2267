// Makes the shapes that the user drew on an item's layers into masks that the engine cuts with.
#pragma once

#include <korvane3/data/records/CanvasRectangle.h>

class Composition;
class KvProductData;
class Layer;

namespace Utilities
{
    // Makes or changes the layer's masks; each shape remembers its own.
    void applyMask (Layer&, const juce::OwnedArray<RemixerModelUI>& shapes);

    // The shapes of each layer cut that layer. Only those of a transition cut its lowest picture.
    void applyMask (Composition&, const KvProductData&);
}
