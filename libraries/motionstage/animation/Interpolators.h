// Values between keyframes. The lists are by time and not empty; outside them the first and the last value hold.
#pragma once

#include <motionstage/animation/CGKeyFrame.h>

// Numbers, points and colours change evenly from one keyframe to the next.
namespace LinearInterpolator
{
    KeyValueObj GetKeyframeAt (const KeyFrames&, int frame);
}

// Positions travel along the curve through the spatial tangents, at a pace that the speeds and influences set.
namespace BezierInterpolator
{
    KeyValueObj GetKeyframeAt (const KeyFrames&, int frame);
}

// Choices and switches stay until the next keyframe.
namespace HoldInterpolator
{
    KeyValueObj GetKeyframeAt (const KeyFrames&, int frame);
}
