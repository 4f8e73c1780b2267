// Makes the shapes that the user drew on an item's layers into masks that the engine cuts with.
#pragma once

class Composition;
class KvProductData;

namespace Utilities
{
    // All shapes cut one layer: the lowest picture of a transition, otherwise the first.
    void applyMask (Composition&, const KvProductData&);
}
