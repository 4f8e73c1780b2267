// A smooth curve through points, whose tangents go by the lengths of the chords between them.
#pragma once

#include <toolkit/toolkit.h>

namespace Spline
{
    using Points = std::vector<juce::Point<double>>;

    // About one for every four pixels, from the first point to the last. Points that coincide count as one.
    Points GetCurve (Points through);
}
