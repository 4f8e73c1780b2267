// A quantity that may change over time: one value, overruled by keyframes when there are at least two.
#pragma once

#include <motionstage/animation/CGKeyFrame.h>

// Value is a number (double, int), a point (Vector3<double>) or a KeyColour.
template <typename Value>
class AnimatedValue
{
public:
    AnimatedValue() = default;
    explicit AnimatedValue (Value constant, bool movesAlongPath = false) : value (constant), isPath (movesAlongPath) {}
    bool operator== (const AnimatedValue&) const = default;

    Value at (int frame) const;

    // In the order of time. The first keyframe sets the constant value too.
    void addKeyFrame (CGKeyFrame);

    // Changes the constant value, every keyframe and, of a path, the tangents.
    template <typename Function>
    void change (Function&& function)
    {
        function (value);

        for (auto& key : keyFrames)
        {
            auto keyed = fromKey (key.value);
            function (keyed);
            key.value = toKey (keyed);

            if constexpr (std::is_same_v<Value, Vector3<double>>)
                if (isPath && key.spatial)
                {
                    function (key.spatial->in);
                    function (key.spatial->out);
                }
        }
    }

    // An element of its own, with the constant value in its attributes and the keyframes inside.
    void writeTo (juce::XmlElement& parent, const char* tag) const;
    bool readFrom (const juce::XmlElement& parent, const char* tag);    // false, with nothing changed, when there is none

    Value value {};
    KeyFrames keyFrames;
    bool isPerFrame = false;        // keyframe n is the value at frame n, whatever its time; the last one holds on

private:
    static Value fromKey (const KeyValueObj&);
    static KeyValueObj toKey (const Value&);

    bool isPath = false;
};
