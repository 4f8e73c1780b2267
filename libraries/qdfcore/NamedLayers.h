// Layers of Photoshop documents whose names describe an adjustment, or group the effects of a layer.
#pragma once

#include <qdfcore/LayerData.h>

// "H-30 S20 L0", "Levels" with four more layers, and so on: the layer above them becomes that adjustment.
void resolveAdjustmentMarkers (std::vector<LayerData>&);

// A group named "EFFX": what it holds becomes the effects of the layer above it.
void resolveEffectGroups (std::vector<LayerData>&);

// The other way round, for a document that is written: with markers below the adjustments, and groups below the layers with effects.
std::vector<LayerData> withNamedLayers (const std::vector<LayerData>&);
