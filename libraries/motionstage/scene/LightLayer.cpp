/*
 * Reads and writes the "LIGHT" element of a light layer. Both directions go through forEachNumber,
 * which pairs each value with its tag and factor: reading multiplies by the factor and writing
 * divides by it.
 */
#include <motionstage/scene/LightLayer.h>

namespace
{
    // Indexed by the light type, so the order has to follow the values of that enumeration.
    constexpr const char* typeNames[] = { "", "Point", "Spot", "Ambient" };

    // Calls function (value, tag, what the file's number is multiplied with).
    template <typename Light, typename Function>
    void forEachNumber (Light& light, Function&& function)
    {
        // 90 in the file becomes 45 in the light and is saved as 90 again.
        function (light.coneAngle, "CONE_ANGLE", 0.5);
        function (light.spotExponent, "CONE_FEATHER", 0.01);
        function (light.intensity, "INTENSITY", 0.01);
    }
}

std::unique_ptr<LightLayer> LightLayer::LoadFromXml (const juce::XmlElement& element)
{
    if (! element.hasTagName ("LIGHT"))
        return nullptr;

    auto light = std::make_unique<LightLayer>();
    light->readProperties (element);
    light->colour.readFrom (element, "COLOR");

    for (auto type : { point, spot, ambient })
        if (element.getStringAttribute ("light_type") == typeNames[type])
            light->lightType = type;

    forEachNumber (*light, [&] (auto& value, const char* tag, double factor)
    {
        // A value that wasn't read stays as it is, without the factor.
        if (value.readFrom (element, tag))
            value.change ([=] (double& number) { number *= factor; });
    });

    return light;
}

std::unique_ptr<juce::XmlElement> LightLayer::getKindXml() const
{
    auto element = std::make_unique<juce::XmlElement> ("LIGHT");
    writeProperties (*element);
    colour.writeTo (*element, "COLOR");
    element->setAttribute ("light_type", typeNames[lightType]);

    // Each value is taken as a copy, so the division leaves the light itself unchanged.
    forEachNumber (*this, [&] (auto value, const char* tag, double factor)
    {
        value.change ([=] (double& number) { number /= factor; });
        value.writeTo (*element, tag);
    });

    return element;
}
