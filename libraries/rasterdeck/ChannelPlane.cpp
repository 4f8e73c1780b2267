/*
 * Blurs the plane in place, first along the rows, then along the columns, skipping a radius that
 * isn't positive.
 */
#include <rasterdeck/ChannelPlane.h>

void ChannelPlane::blur (BoxFilter filter, long horizontalRadius, long verticalRadius)
{
    for (auto [radius, alongRows] : { std::pair (horizontalRadius, true), { verticalRadius, false } })
        if ((filter.radius = radius) > 0)
            filter.run<BoxFilter::Plane, BoxFilter::Plane> (row (0), row (0), width, height, alongRows);
}
