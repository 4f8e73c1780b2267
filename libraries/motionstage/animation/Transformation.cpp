/*
 * Stores a layer's transformation as XML and converts it between the units of files and those of
 * the engine. Saving and loading walk through the same list of quantities, so their tags can't
 * drift apart. The two conversions are inverses of each other, apart from rounding on the way back
 * to file units. The object doesn't record which units it holds: the caller must keep track, since
 * converting twice in one direction would shift and scale the values again.
 */
#include <motionstage/animation/Transformation.h>
#include <motionstage/scene/Composition.h>

namespace
{
    // Calls function (value, tag) for every quantity, in the order of the file; false as soon as one call returns false.
    template <typename Type, typename Function>
    bool forEach (Type& t, Function&& function)
    {
        // The chain of && fixes the order and ends the walk at the first failure. A function that
        // is to see all quantities must therefore return true, as the one in `GetXml` does.
        return function (t.anchor, "ANCHOR_POINT") && function (t.position, "POSITION") && function (t.scale, "SCALE")
            && function (t.orientation, "ORIENTATION") && function (t.rotationX, "ROTATION_X") && function (t.rotationY, "ROTATION_Y")
            && function (t.rotationZ, "ROTATION_Z") && function (t.opacity, "OPACITY");
    }
}

std::unique_ptr<juce::XmlElement> Transformation::GetXml() const
{
    auto element = std::make_unique<juce::XmlElement> ("TRANSFORMATION");
    forEach (*this, [&] (auto& value, const char* tag) { value.writeTo (*element, tag); return true; });
    return element;
}

std::optional<Transformation> Transformation::GetTransformation (const juce::XmlElement& element)
{
    Transformation t;

    // One quantity that can't be read is enough to drop the whole result, including what was read
    // before it.
    if (element.hasTagName ("TRANSFORMATION") && forEach (t, [&] (auto& value, const char* tag) { return value.readFrom (element, tag); }))
        return t;

    return {};
}

static double widthFactor (const Composition& composition, double sourcePixelAspect)
{
    // A ratio that isn't known on both sides counts as 1, which also avoids a division by 0. A
    // source of 1.5 in a composition of 1 gives 1.5.
    return sourcePixelAspect > 0 && composition.pixelAspect > 0 ? sourcePixelAspect / composition.pixelAspect : 1.0;
}

void Transformation::ConvertValuesToOpenGL (const Composition& composition, double sourcePixelAspect)
{
    // At 1920 x 1080 the corner (0, 0) becomes (-960, 540). Subtracting from 0 keeps a depth of 0
    // a plain 0, where a minus sign would make it a negative zero.
    const auto toCentre = [x = composition.width / 2.0, y = composition.height / 2.0] (auto& p) { p = { p.x - x, y - p.y, 0 - p.z }; };
    anchor.change (toCentre);
    position.change (toCentre);

    // Stored projects count the pixel aspect into constant and keyed widths in opposite ways.
    const auto factor = widthFactor (composition, sourcePixelAspect);
    scale.change ([] (auto& s) { s = s * 0.01; });
    scale.value.x *= factor;

    for (auto& key : scale.keyFrames)
        key.value.x /= factor;

    const auto toRadians = [] (auto& angle) { angle = angle * (juce::MathConstants<double>::pi / 180); };
    orientation.change (toRadians);
    rotationX.change (toRadians);
    rotationY.change (toRadians);
    rotationZ.change (toRadians);
}

void Transformation::ConvertValuesToAfterFX (const Composition& composition, double sourcePixelAspect)
{
    // Without rounding the values would drift by their last digit with every save.
    const auto tidy = [] (double number) { return std::round (number * 1e9) / 1e9; };

    const auto toCorner = [&, x = composition.width / 2.0, y = composition.height / 2.0] (auto& p)
    {
        p = { tidy (p.x + x), tidy (y - p.y), tidy (0 - p.z) };
    };

    anchor.change (toCorner);
    position.change (toCorner);

    const auto factor = widthFactor (composition, sourcePixelAspect);
    // The pixel aspect is taken out before the change to percent, so that the rounding there works
    // on the final number.
    scale.value.x /= factor;

    for (auto& key : scale.keyFrames)
        key.value.x *= factor;

    scale.change ([&] (auto& s) { s = { tidy (s.x * 100), tidy (s.y * 100), tidy (s.z * 100) }; });

    const auto toDegrees = [&] (double& angle) { angle = tidy (angle * (180 / juce::MathConstants<double>::pi)); };
    orientation.change ([&] (auto& o) { toDegrees (o.x); toDegrees (o.y); toDegrees (o.z); });
    rotationX.change (toDegrees);
    rotationY.change (toDegrees);
    rotationZ.change (toDegrees);
}

bool Transformation::HasDefaultTransformations() const
{
    // These defaults are in engine units: a position of 0 is the centre and a scale of 1 is full
    // size. In file units full size would be 100 and fail the test.
    const auto isNear = [] (double a, double b) { return std::abs (a - b) < std::numeric_limits<float>::epsilon(); };
    const auto& [px, py, pz] = position.value;
    const auto& [sx, sy, sz] = scale.value;

    return isNear (px, 0) && isNear (py, 0) && isNear (pz, 0) && isNear (sx, 1) && isNear (sy, 1) && isNear (sz, 1)
        && isNear (rotationX.value, 0) && isNear (rotationY.value, 0) && isNear (rotationZ.value, 0);
}
