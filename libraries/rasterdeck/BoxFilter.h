// Box blurs by running sums, so that their cost doesn't depend on the radius.
#pragma once

#include <toolkit/toolkit.h>

struct BoxFilter
{
    enum class Edges { repeated, fading, empty };       // fading: the picture continues transparent and is blurred there too

    int passes = 1;                                     // in each direction; three are close to a Gaussian of that radius
    Edges edges = Edges::repeated;
    bool rounds = true;

    // In place, along the rows first. Radii are limited to the picture; one of 0 or less leaves that direction alone.
    void blur (uint32_t* pixels, long width, long height, long horizontalRadius, long verticalRadius) const;    // colours weighted by alpha
    void blur (uint16_t* channel, long width, long height, long horizontalRadius, long verticalRadius) const;
};
