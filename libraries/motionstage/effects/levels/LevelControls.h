// The five parameters by which every levels effect stretches a channel: black and white point, bent by a gamma, and the range
// that they are mapped onto.
#pragma once

#include <motionstage/effects/Attribute.h>

struct LevelCurve
{
    unsigned char operator[] (size_t value) const   { return output[input[value]]; }
    bool changesNothing() const;

    std::array<unsigned char, 256> input, output;
};

struct LevelControls
{
    Attribute &inputBlack, &inputWhite, &gamma, &outputBlack, &outputWhite;

    // What each value of a channel becomes. The parameters count up to `white`: 1 or 255.
    LevelCurve curveAt (const FrameContext&, double white) const;
};
