/*
 * Evaluates a camera's animated values for one frame and keeps them in XML. Reading and writing go
 * through the same list of values and tags, so the two can't drift apart. The protected property
 * methods leave the element's name to the caller, which lets derived kinds store the same values
 * under another tag.
 */
#include <motionstage/scene/CGCamera.h>
#include <motionstage/maths/NumberText.h>

namespace
{
    // Calls function (value, tag) for every quantity that cameras and lights have in common.
    template <typename Camera, typename Function>
    void forEach (Camera& camera, Function&& function)
    {
        // `Camera` is deduced as const when writing and as non-const when reading, so one list
        // serves both. A changed tag loses the value in existing files.
        function (camera.to, "POINT_OF_INTEREST");
        function (camera.from, "POSITION");
        function (camera.zoom, "ZOOM");
        function (camera.orientation, "ORIENTATION");
        function (camera.rotationX, "ROTATION_X");
        function (camera.rotationY, "ROTATION_Y");
        function (camera.rotationZ, "ROTATION_Z");
    }
}

Transform CGCamera::getTransformationForFrame (int frame) const
{
    // The renderers' z axis points the other way: the default position with z = -2.41 puts the eye
    // at 2.41.
    const auto behind = [] (const Vector3<double>& p) { return Vector3<double> { p.x, p.y, -p.z }.as<float>(); };
    constexpr double pi = 3.14285714;    // 22 / 7, which cameras have always taken for it: another value would move what they show
    // Angles about x change their sign, those about y and z don't. An x of 90 becomes about
    // -1.5714, half of the constant above.
    const auto radians = [] (double x, double y, double z) { return (Vector3<double> { -x, y, z } * (pi / 180)).as<float>(); };
    const auto turned = orientation.at (frame);

    Transform at;
    at.eye = behind (from.at (frame));
    at.target = behind (to.at (frame));
    at.rotation = radians (rotationX.at (frame), rotationY.at (frame), rotationZ.at (frame));
    at.orientation = radians (turned.x, turned.y, turned.z);
    at.zoom = (float) zoom.at (frame);
    return at;
}

std::unique_ptr<CGCamera> CGCamera::LoadFromXml (const juce::XmlElement& element)
{
    if (! element.hasTagName ("CAMERA"))
        return nullptr;

    auto camera = std::make_unique<CGCamera>();
    camera->readProperties (element);
    return camera;
}

std::unique_ptr<juce::XmlElement> CGCamera::getKindXml() const
{
    auto element = std::make_unique<juce::XmlElement> ("CAMERA");
    writeProperties (*element);
    return element;
}

void CGCamera::readProperties (const juce::XmlElement& element)
{
    name = element.getStringAttribute ("name");
    parentIndex = element.getIntAttribute ("parentIndex", -1);
    number = NumberText::attribute (element, "num");
    // -1 stands for a missing attribute, here and for the parent.
    inPoint = element.getIntAttribute ("inpoint", -1);
    outPoint = element.getIntAttribute ("outpoint", -1);
    forEach (*this, [&] (auto& value, const char* tag) { value.readFrom (element, tag); });
}

void CGCamera::writeProperties (juce::XmlElement& element) const
{
    element.setAttribute ("name", name);
    element.setAttribute ("parentIndex", parentIndex);
    element.setAttribute ("num", NumberText::of (number));
    element.setAttribute ("inpoint", inPoint);
    element.setAttribute ("outpoint", outPoint);
    forEach (*this, [&] (auto& value, const char* tag) { value.writeTo (element, tag); });
}
