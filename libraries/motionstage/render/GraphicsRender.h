// What all renderers have in common: a loaded composition, and the rules by which its layers are drawn.
#pragma once

#include <FreeImage.h>
#include <motionstage/scene/Composition.h>

class GraphicsRender
{
public:
    virtual ~GraphicsRender() = default;

    // The composition must live as long as it is loaded. False when it can't be rendered.
    virtual bool LoadComposition (Composition*) = 0;
    virtual bool UnloadComposition() = 0;

    // The filter with which layers are enlarged, reduced and turned.
    void SetScalingType (FREE_IMAGE_FILTER filter)      { scalingType = filter; }
    FREE_IMAGE_FILTER GetScalingType() const            { return scalingType; }

    // The camera's, in degrees.
    void SetFOV (float angle)                           { fov = angle; }
    float GetFOV() const                                { return fov; }

    // The layers that a frame shows, the topmost first. A matte stands directly before the layer that it cuts; whether it is
    // visible itself doesn't matter.
    static std::vector<Layer*> organiseRenderOrder (const Composition&, int frame);

    // The effects on the finished frame, of which each pixel stands for `scale` pixels of the composition.
    static void ApplyCompositeEffects (const Composition&, Canvas&, float scale = 1.0f);

    // Opens the sources of all layers that can be seen at some time, at full size. False when one can't be read.
    static bool openSources (Composition&);
    static bool openSource (Layer&);

    // Closes a layer's source. Others who read it may go on.
    static void closeSource (Layer&);

protected:
    Composition* composition = nullptr;
    FREE_IMAGE_FILTER scalingType = FILTER_BILINEAR;
    float fov = 30.2f;
};
