// What each blend mode makes of the pixels of a layer and those below it. The divisors (often 256, where others take 255) belong to
// the modes: documents look as they did when they were made.
#pragma once

#include <qdfcore/LayerData.h>

namespace QDBlendFunctions
{
    // Lays `count` pixels over as many others, in place. Where there is nothing below, the layer shows as it is; the colours are straight.
    using BlendRow = void (*) (uint32_t* below, const uint32_t* above, long count, int opacity);

    extern const BlendRow
        Normal, Dissolve, Darken, Multiply, ColorBurn, LinearBurn, Lighten, Screen, ColorDodge, LinearDodge, Overlay, SoftLight,
        HardLight, VividLight,
        LinearLight, PinLight, Difference, Exclusion, Hue, Saturation, Color, Luminasity,
        // No document can name these.
        Average, Negation, InverseColorBurn, InverseColorDodge, SoftDodge, SoftBurn, Reflect, Glow, Freeze, Heat, Add, Subtract,
            Interpolation,
        Stamp, Red, Green, Blue;

    BlendRow forMode (LayerData::BlendMode);
}
