// The camera of a composition: where it stands, what it looks at, how it is turned. Positions are the editors' (z away from the
// viewer), angles are degrees. The renderers draw layers as seen without a camera.
#pragma once

#include <motionstage/scene/Layer.h>

class CGCamera : public Layer
{
public:
    CGCamera() : CGCamera (cameraLayer) {}

    Transform getTransformationForFrame (int frame) const override;

    // The element "CAMERA"; null for any other.
    static std::unique_ptr<CGCamera> LoadFromXml (const juce::XmlElement&);
    std::unique_ptr<juce::XmlElement> GetXml() const        { return getKindXml(); }

    AnimatedValue<Vector3<double>> from { { 0, 0, -2.41 } }, to, orientation;
    AnimatedValue<double> rotationX, rotationY, rotationZ, zoom { 1.0 };
    double number = 0;                      // only kept
    int parentIndex = -1;                   // only kept

protected:
    explicit CGCamera (LayerType type) : Layer (-1, type) {}

    void writeProperties (juce::XmlElement&) const;
    void readProperties (const juce::XmlElement&);
    std::unique_ptr<juce::XmlElement> getKindXml() const override;
};
