// Where a layer stands in its composition, frame by frame.
//
// Project files hold the editors' units: pixels from the composition's top-left corner with y downwards, percent, degrees. The
// engine works with pixels from the centre, y upwards and z negated, factors (1 is full size) and radians.
#pragma once

#include <motionstage/animation/AnimatedValue.h>

class Composition;

class Transformation
{
public:
    bool operator== (const Transformation&) const = default;

    // The element "TRANSFORMATION", in the units that the values have now. Nothing is returned for an incomplete element.
    std::unique_ptr<juce::XmlElement> GetXml() const;
    static std::optional<Transformation> GetTransformation (const juce::XmlElement&);

    // Places `layer` of a script for the compositing application. The values must be in the units of files.
    void writeJsx (juce::OutputStream&, bool is3D, double framesPerSecond) const;

    // Between the units of files and those of the engine. The pixel aspect is that of the layer's source.
    void ConvertValuesToOpenGL (const Composition&, double sourcePixelAspect);
    void ConvertValuesToAfterFX (const Composition&, double sourcePixelAspect);

    // Neither moved, scaled nor turned, keyframes aside.
    bool HasDefaultTransformations() const;

    int GetOpacityAtFrame (int frame) const     { return opacity.at (frame); }

    AnimatedValue<Vector3<double>> anchor, position { {}, true }, scale { { 1, 1, 1 } }, orientation;
    AnimatedValue<double> rotationX, rotationY, rotationZ;
    AnimatedValue<int> opacity { 100 };         // percent
};
