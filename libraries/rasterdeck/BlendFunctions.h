// Laying one picture over another, one function for each blend mode.
#pragma once

#include <toolkit/toolkit.h>
#include <rasterdeck/Enumerations.h>

// Lays a source of sourceWidth x sourceHeight pixels (the destination's size when either is 0) with its top-left corner at
// (x, y) of the destination, in place, at `opacity` percent. Only the overlap is touched. A thread that is asked to stop ends
// the call at the next row; it may be null.
using blendFunction = void (*) (uint32_t* destination, long width, long height, const uint32_t* source, int opacity,
                                long sourceWidth, long sourceHeight, long x, long y, juce::Thread* thread);

namespace BlendFunctions
{
    extern const blendFunction
        Blend_Normal_32_LE, Blend_Dissolve_32_LE, Blend_Darken_32_LE, Blend_Multiply_32_LE, Blend_Linear_Burn_32_LE,
        Blend_Color_Burn_32_LE, Blend_Add_32_LE, Blend_Lighten_32_LE, Blend_Screen_32_LE, Blend_Linear_Dodge_32_LE,
        Blend_Color_Dodge_32_LE, Blend_Overlay_32_LE, Blend_Soft_Light_32_LE, Blend_Hard_Light_32_LE, Blend_Linear_Light_32_LE,
        Blend_Vivid_Light_32_LE, Blend_Pin_Light_32_LE, Blend_Difference_32_LE, Blend_Exclusion_32_LE, Blend_Hue_32_LE,
        Blend_Saturation_32_LE, Blend_Color_32_LE, Blend_Luminosity_32_LE, Blend_Alpha_Add_32_LE, Blend_Stencil_Alpha_32_LE,
        Blend_Stencil_Luma_32_LE, Blend_Silhouette_Alpha_32_LE, Blend_Silhouette_Luma_32_LE;
}
