// The rule by which the sides of a canvas keep their proportions within its limits.
#pragma once

#include <toolkit/toolkit.h>

struct LinkedSides
{
    juce::Range<int> limits;
    double (*toWhole) (double) = [] (double side) { return std::round (side); };

    // The other side is `ratio` times as long; 0: it is free. Where it reaches a limit, the one that was typed gives way.
    void limit (int& typed, int& other, double ratio) const
    {
        typed = limits.clipValue (typed);

        if (ratio <= 0)
            return;

        const auto wanted = (int) toWhole (typed * ratio);
        other = limits.clipValue (wanted);
        typed = other == wanted ? typed : limits.clipValue ((int) toWhole (other / ratio));
    }
};
