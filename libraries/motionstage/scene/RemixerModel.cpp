/*
 * Lays nine points over a rectangle with y upwards and moves them by one matrix, which flips the
 * signs of y because transformations count it downwards.
 */
#include <motionstage/scene/RemixerModel.h>

void RemixerModel::setBounds (int width, int height)
{
    // For 200 x 100, point 0 is (-100, 50) and point 8 is (100, -50).
    for (int i = 0; i < 9; ++i)
        bounds[(size_t) i] = { (float) (i % 3 - 1) * (float) width * 0.5f, (float) (1 - i / 3) * (float) height * 0.5f, 0, 1 };

    points = bounds;
}

void RemixerModel::setTransform (const Transform& t, float factor, double compositionPixelAspect)
{
    // Scaled and turned around the anchor, then moved.
    const auto matrix = Matrix4<float>()
        .Translated (-t.anchor.x, t.anchor.y, 0)
        .Scaled (t.scale.x, t.scale.y, t.scale.z)
        .RotateZ (t.rotation.z).RotateY (-t.rotation.y).RotateX (-t.rotation.x)
        .RotateZ (t.orientation.z).RotateY (-t.orientation.y).RotateX (-t.orientation.x)
        .Translated (t.position.x, -t.position.y, t.position.z)
        .Translated (t.anchor.x, -t.anchor.y, 0)
        .Scaled (factor, factor, factor);

    // An aspect of 2 halves x.
    const auto squeeze = compositionPixelAspect > 0 && std::abs (compositionPixelAspect - 1) >= 0.001
                             ? 1 / (float) compositionPixelAspect : 1.0f;

    for (size_t i = 0; i < points.size(); ++i)
    {
        // From the bounds, not the last points, so calls don't add up.
        points[i] = matrix * bounds[i];
        points[i].x *= squeeze;
    }
}
