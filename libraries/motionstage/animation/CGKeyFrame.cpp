/*
 * Turns keyframes into XML elements and back, singly and as the list below a quantity. The kind of
 * value isn't stored with a keyframe, so the reader has to pass the same type as the writer.
 * Reading a list also puts it in order: times ascend and none occurs twice, unless there is a
 * keyframe for each frame.
 */
#include <motionstage/animation/CGKeyFrame.h>
#include <motionstage/maths/NumberText.h>

namespace
{
    // Indexed by the value of KeyInterpolation, so the order has to follow the enum.
    constexpr const char* interpolationNames[] = { "Linear", "Bezier", "Hold" };

    CGKeyFrame::KeyInterpolation interpolationNamed (const juce::String& name, CGKeyFrame::KeyInterpolation otherwise)
    {
        for (int i = 0; i < 3; ++i)
            if (name == interpolationNames[i])
                return (CGKeyFrame::KeyInterpolation) i;

        return otherwise;
    }

    const char* textOf (bool flag) { return flag ? "true" : "false"; }

    juce::String textOf (const Vector3<double>& point) { return NumberText::reals ({ point.x, point.y, point.z }); }

    // Leaves the point as it is when the attribute is missing or empty.
    void readPoint (const juce::XmlElement& element, const char* name, Vector3<double>& point)
    {
        if (element.getStringAttribute (name).isNotEmpty())
        {
            auto numbers = NumberText::parse (element.getStringAttribute (name));
            // Missing coordinates become 0 and surplus ones are dropped: two numbers 1 and 2 give
            // the point 1, 2, 0.
            numbers.resize (3);
            point = { numbers[0], numbers[1], numbers[2] };
        }
    }
}

CGKeyFrame::CGKeyFrame (ATTRIBUTE_TYPE t, bool hasSpatial) : type (t)
{
    if (hasSpatial)
        spatial.emplace();
}

std::unique_ptr<juce::XmlElement> CGKeyFrame::GetXml() const
{
    auto element = std::make_unique<juce::XmlElement> ("KEYFRAME");
    element->setAttribute ("time", time);
    value.writeTo (*element, type);
    element->setAttribute ("keyin", interpolationNames[keyIn]);
    element->setAttribute ("keyout", interpolationNames[keyOut]);

    if (spatial)
    {
        element->setAttribute ("intang", textOf (spatial->in));
        element->setAttribute ("outtang", textOf (spatial->out));
        element->setAttribute ("spacont", textOf (spatial->continuous));
        element->setAttribute ("spabezier", textOf (spatial->autoBezier));
    }

    element->setAttribute ("inspeed", NumberText::of (inSpeed));
    element->setAttribute ("ininflu", NumberText::of (inInfluence));
    element->setAttribute ("outspeed", NumberText::of (outSpeed));
    element->setAttribute ("outinflu", NumberText::of (outInfluence));
    element->setAttribute ("tempcont", textOf (temporalContinuous));
    element->setAttribute ("tempbezier", textOf (temporalAutoBezier));
    return element;
}

bool CGKeyFrame::LoadFromXml (const juce::XmlElement& element)
{
    if (! element.hasTagName ("KEYFRAME") && ! element.hasTagName ("FRAME"))
        return false;

    // A time of -1 marks a keyframe without one.
    time = element.getIntAttribute ("time", -1);
    value.readFrom (element, type);
    keyIn = interpolationNamed (element.getStringAttribute ("keyin"), keyIn);
    // An unknown or missing name gives Bezier here, whereas `keyIn` above keeps what it had.
    keyOut = interpolationNamed (element.getStringAttribute ("keyout"), BEZIER);

    // Tangents are read only if the constructor was told to make room for them.
    if (spatial)
    {
        readPoint (element, "intang", spatial->in);
        readPoint (element, "outtang", spatial->out);
        spatial->continuous = element.getBoolAttribute ("spacont");
        spatial->autoBezier = element.getBoolAttribute ("spabezier");
    }

    inSpeed = NumberText::attribute (element, "inspeed", -1);
    inInfluence = NumberText::attribute (element, "ininflu", -1);
    outSpeed = NumberText::attribute (element, "outspeed", -1);
    outInfluence = NumberText::attribute (element, "outinflu", -1);
    // The older of the two names here is not needed by GetXml; "continuous" counts only when
    // "tempcont" is missing.
    temporalContinuous = element.getBoolAttribute ("tempcont", element.getBoolAttribute ("continuous"));
    temporalAutoBezier = element.getBoolAttribute ("tempbezier", element.getBoolAttribute ("autobezier"));
    return true;
}

void writeKeyFrames (juce::XmlElement& quantity, const KeyFrames& keyFrames)
{
    // A constant quantity gets no empty list.
    if (keyFrames.empty())
        return;

    auto* list = quantity.createNewChildElement ("KEYFRAMES");

    // To add one behind the others, all of them are passed, and a document can have hundreds of thousands.
    for (auto keyFrame = keyFrames.rbegin(); keyFrame != keyFrames.rend(); ++keyFrame)
        list->prependChildElement (keyFrame->GetXml().release());
}

KeyFrames readKeyFrames (const juce::XmlElement& quantity, ATTRIBUTE_TYPE type, bool isPerFrame)
{
    KeyFrames keyFrames;

    // The first child is taken for the list, whatever its name. Elements that are no keyframes are
    // skipped.
    if (auto* list = quantity.getFirstChildElement())
        for (auto* element : list->getChildIterator())
        {
            // Looked up beforehand, because the constructor decides whether the keyframe has
            // tangents at all.
            const bool hasTangents = element->hasAttribute ("intang") || element->hasAttribute ("outtang");

            if (CGKeyFrame keyFrame (type, hasTangents); keyFrame.LoadFromXml (*element))
                keyFrames.push_back (std::move (keyFrame));
        }

    // With a keyframe per frame, the position in the list is the frame number; sorting or dropping
    // any would shift the others.
    if (! isPerFrame)
    {
        // From the back, so that of equal frames the last comes first and is the one that stays.
        std::reverse (keyFrames.begin(), keyFrames.end());
        // Must be stable, or the reversal would be lost among equal times. Times 5a, 3, 5b are
        // reversed to 5b, 3, 5a and sorted to 3, 5b, 5a; then `unique` keeps the first of each
        // run, 3 and 5b.
        std::stable_sort (keyFrames.begin(), keyFrames.end(), [] (auto& a, auto& b) { return a.time < b.time; });
        keyFrames.erase (std::unique (keyFrames.begin(), keyFrames.end(), [] (auto& a, auto& b) { return a.time == b.time; }),
                         keyFrames.end());
    }

    return keyFrames;
}
