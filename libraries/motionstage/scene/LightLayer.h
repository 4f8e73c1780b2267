// A light of a composition: stands and turns as a camera does.
#pragma once

#include <motionstage/scene/CGCamera.h>

class LightLayer : public CGCamera
{
public:
    enum LightType { none, point, spot, ambient };

    LightLayer() : CGCamera (lightLayer) {}

    // The element "LIGHT"; null for any other.
    static std::unique_ptr<LightLayer> LoadFromXml (const juce::XmlElement&);

    LightType lightType = none;
    AnimatedValue<KeyColour> colour { { 1, 1, 1, 1 } };
    AnimatedValue<double> coneAngle { std::cos (30.0) };    // from the axis, half of what files say. Lights without one keep this old value
    AnimatedValue<double> spotExponent { 10.0 };
    AnimatedValue<double> intensity { 1.0 };                // 1 is full

protected:
    std::unique_ptr<juce::XmlElement> getKindXml() const override;
};
