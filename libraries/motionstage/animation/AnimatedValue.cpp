/*
 * Finds the value of a quantity at a frame and moves quantities to and from XML. Keyframes store a
 * general KeyValueObj, so fromKey and toKey translate at each crossing, and typeOf picks the
 * attributes for the XML.
 */
#include <motionstage/animation/AnimatedValue.h>
#include <motionstage/animation/Interpolators.h>

namespace
{
    template <typename Value> constexpr ATTRIBUTE_TYPE typeOf = ATTR_SLIDER;
    template <> constexpr ATTRIBUTE_TYPE typeOf<Vector3<double>> = ATTR_POINT_3D;
    template <> constexpr ATTRIBUTE_TYPE typeOf<KeyColour> = ATTR_COLOR;
}

// Numbers are held within ±1e9, because converting a double that doesn't fit an int is undefined.
template <typename Value>
Value AnimatedValue<Value>::fromKey (const KeyValueObj& key)
{
    if constexpr (std::is_same_v<Value, KeyColour>)
        return key.colour;
    else if constexpr (std::is_same_v<Value, Vector3<double>>)
        return { key.x, key.y, key.z };
    else
        return (Value) juce::jlimit (-1.0e9, 1.0e9, key.x);
}

template <typename Value>
KeyValueObj AnimatedValue<Value>::toKey (const Value& value)
{
    if constexpr (std::is_same_v<Value, Vector3<double>>)
        return { value.x, value.y, value.z };
    else
        return value;
}

template <typename Value>
Value AnimatedValue<Value>::at (int frame) const
{
    // Frames outside the list get its nearest end: with 10 keyframes, frame 12 takes number 9.
    if (isPerFrame && ! keyFrames.empty())
        return fromKey (keyFrames[(size_t) juce::jlimit (0, (int) keyFrames.size() - 1, frame)].value);

    if (isPerFrame || keyFrames.size() < 2)
        return value;

    return fromKey (isPath ? BezierInterpolator::GetKeyframeAt (keyFrames, frame) : LinearInterpolator::GetKeyframeAt (keyFrames, frame));
}

template <typename Value>
void AnimatedValue<Value>::addKeyFrame (CGKeyFrame keyFrame)
{
    if (keyFrames.empty())
        value = fromKey (keyFrame.value);

    keyFrames.push_back (std::move (keyFrame));
}

template <typename Value>
void AnimatedValue<Value>::writeTo (juce::XmlElement& parent, const char* tag) const
{
    auto* element = parent.createNewChildElement (tag);
    toKey (value).writeTo (*element, typeOf<Value>);

    if (isPerFrame)
        element->setAttribute ("keyFrameType", "All");

    writeKeyFrames (*element, keyFrames);
}

template <typename Value>
bool AnimatedValue<Value>::readFrom (const juce::XmlElement& parent, const char* tag)
{
    auto* element = parent.getChildByName (tag);

    if (element == nullptr)
        return false;

    KeyValueObj constant;
    constant.readFrom (*element, typeOf<Value>);
    value = fromKey (constant);
    isPerFrame = element->getStringAttribute ("keyFrameType") == "All";
    // isPerFrame must be known by now: it decides whether the keyframes are sorted by time.
    keyFrames = readKeyFrames (*element, typeOf<Value>, isPerFrame);
    return true;
}

// The bodies are in this file only, so a further type of value needs a line here to link.
template class AnimatedValue<double>;
template class AnimatedValue<int>;
template class AnimatedValue<Vector3<double>>;
template class AnimatedValue<KeyColour>;
