// What adjustment layers do with the picture below them.
#pragma once

#include <qdfcore/LayerData.h>

// Changes the colours of so many pixels. A solid colour also makes them opaque; the other adjustments keep the alpha.
using Adjustment = std::function<void (uint32_t* pixels, long count)>;

// Null when the layer is of another kind.
Adjustment makeAdjustment (const LayerData&);
