// The value of one quantity at one frame, and how it is reached and left.
#pragma once

#include <motionstage/animation/KeyValueObj.h>
#include <motionstage/maths/Vector3.h>

// How a keyframe of type 2 to 4 is passed: the curve's handles for a position that moves along a path.
struct SpatialTangents
{
    Vector3<double> in, out;            // points in the space of the values, not offsets
    bool continuous = false, autoBezier = false;

    bool operator== (const SpatialTangents&) const = default;
};

struct CGKeyFrame
{
    using ATTRIBUTE_TYPE = ::ATTRIBUTE_TYPE;
    enum KeyInterpolation { LINEAR = 0, BEZIER = 1, HOLD = 2 };

    explicit CGKeyFrame (ATTRIBUTE_TYPE = ATTR_SLIDER, bool hasSpatial = false);
    bool operator== (const CGKeyFrame&) const = default;

    // The element "KEYFRAME". Reading takes "FRAME" too; false, with nothing changed, for any other.
    std::unique_ptr<juce::XmlElement> GetXml() const;
    bool LoadFromXml (const juce::XmlElement&);

    int time = 0;
    ATTRIBUTE_TYPE type;
    KeyValueObj value;

    // Carried for the hand-off to other programs; of these only the speeds and influences of positions count here.
    KeyInterpolation keyIn = BEZIER, keyOut = BEZIER;
    double inSpeed = 0, inInfluence = 0;            // value units per frame, percent
    double outSpeed = 0, outInfluence = 0;
    bool temporalContinuous = false, temporalAutoBezier = false;

    std::optional<SpatialTangents> spatial;
};

// By time, with no two at one frame, except where a quantity is given frame by frame.
using KeyFrames = std::vector<CGKeyFrame>;

// The element "KEYFRAMES" inside the element of the quantity. Nothing is written for an empty list.
void writeKeyFrames (juce::XmlElement& quantity, const KeyFrames&);

// The keyframes in the first child element. `isPerFrame` keeps them as they are; otherwise they are brought into order, and of
// several at one frame the last stays.
KeyFrames readKeyFrames (const juce::XmlElement& quantity, ATTRIBUTE_TYPE, bool isPerFrame = false);
