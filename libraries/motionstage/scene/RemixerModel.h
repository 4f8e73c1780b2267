// The rectangle of a layer in the space of its composition: a grid of 3 x 3 points around the centre, which the layer's
// transformation moves. Renderers draw the layer's picture through the corners.
#pragma once

#include <motionstage/maths/Matrix4.h>

// A layer's, a camera's or a light's place at one frame, in the engine's units.
struct Transform
{
    Vector3<float> scale { 1, 1, 1 }, position, rotation, orientation, anchor;

    // Of cameras and lights only
    Vector3<float> eye, target;
    float zoom = 1;
};

class RemixerModel
{
public:
    enum GridPoint { topLeft = 0, top, topRight, left, centre, right, bottomLeft, bottom, bottomRight };
    using Points = std::array<Vector4<float>, 9>;

    explicit RemixerModel (int width = 200, int height = 200)       { setBounds (width, height); }

    // Puts the points back, around the centre.
    void setBounds (int width, int height);

    // Moves the points from their places in the bounds. The factor is that of a frame drawn smaller than the composition; pixels
    // that aren't square squeeze the points.
    void setTransform (const Transform&, float factor = 1.0f, double compositionPixelAspect = 1.0);

    // `top` is where y is greatest. Rows of a frame run the other way, so its first row lies between the bottom points.
    const Points& getPointList() const                              { return points; }

private:
    Points bounds, points;
};
