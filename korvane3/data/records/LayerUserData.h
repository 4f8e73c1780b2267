// What each layer of an item's composition carries besides what the engine draws: how it fits its canvas, and its masks as the
// user handles them.
#pragma once

#include <korvane3/data/records/CanvasRectangle.h>
#include <motionstage/scene/Layer.h>

enum SCALE_TYPE : int
{
    kActualSize       = 1,
    kScaleToWidth     = 2,
    kScaleToHeight    = 3,
    kAutoFitToCanvas  = 4,    // all of it is seen
    kAutoScaleToCanvas = 5,   // the canvas is filled
    kStretchToFit     = 6
};

struct LayerUserData : K3UserData
{
    LayerUserData() = default;
    LayerUserData (const LayerUserData& other)    { *this = other; }
    LayerUserData& operator= (const LayerUserData&);
    std::unique_ptr<K3UserData> CreateCopy() const override    { return std::make_unique<LayerUserData> (*this); }

    static LayerUserData* of (const Layer& layer)    { return dynamic_cast<LayerUserData*> (layer.userData.get()); }    // or null

    SCALE_TYPE   scaleType = kActualSize;
    juce::String transformationPresetName = "Custom";
    juce::OwnedArray<RemixerModelUI> maskModels;    // in the order of the layer's masks
};
