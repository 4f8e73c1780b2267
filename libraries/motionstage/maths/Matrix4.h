// Moves points in space. Stored row by row and applied to column vectors: a point p becomes M * p.
#pragma once

#include <motionstage/maths/Vector3.h>

// A new matrix leaves points as they are, and each named step is multiplied onto it in place, so
// calls can be chained in the order in which they act on a point.
template <typename Number>
class Matrix4
{
public:
    // Both run from 0 to 3, unchecked: (1, 3) is entry 7, the shift in y.
    Number operator() (int row, int column) const       { return entries[(size_t) (4 * row + column)]; }
    Number& operator() (int row, int column)            { return entries[(size_t) (4 * row + column)]; }

    // The right-hand matrix acts on a point first: (A * B) * p is A * (B * p).
    Matrix4 operator* (const Matrix4& other) const
    {
        Matrix4 product;

        for (int row = 0; row < 4; ++row)
            for (int column = 0; column < 4; ++column)
            {
                Number sum = 0;

                for (int i = 0; i < 4; ++i)
                    sum += (*this) (row, i) * other (i, column);

                product (row, column) = sum;
            }

        return product;
    }

    // Shifts count in proportion to w: a shift of 5 in x takes (1, 2, 3, 1) to (6, 2, 3, 1), but
    // leaves (1, 2, 3, 0) alone. The result isn't divided by w.
    Vector4<Number> operator* (const Vector4<Number>& p) const
    {
        const auto& m = entries;
        return { m[0] * p.x + m[1] * p.y + m[2] * p.z + m[3] * p.w,      m[4] * p.x + m[5] * p.y + m[6] * p.z + m[7] * p.w,
                 m[8] * p.x + m[9] * p.y + m[10] * p.z + m[11] * p.w,    m[12] * p.x + m[13] * p.y + m[14] * p.z + m[15] * p.w };
    }

    // Each adds a step that comes after those already in the matrix. Angles are radians.
    Matrix4& Translated (Number x, Number y, Number z)  { return then ({ 1, 0, 0, x,  0, 1, 0, y,  0, 0, 1, z,  0, 0, 0, 1 }); }
    // About the origin, so earlier shifts grow too: after a shift of 10, doubling puts the origin
    // at 20.
    Matrix4& Scaled (Number x, Number y, Number z)      { return then ({ x, 0, 0, 0,  0, y, 0, 0,  0, 0, z, 0,  0, 0, 0, 1 }); }

    // A positive quarter turn takes the y axis to z; RotateY takes z to x, and RotateZ x to y.
    Matrix4& RotateX (Number angle)
    {
        const auto c = std::cos (angle), s = std::sin (angle);
        return then ({ 1, 0, 0, 0,  0, c, -s, 0,  0, s, c, 0,  0, 0, 0, 1 });
    }

    Matrix4& RotateY (Number angle)
    {
        const auto c = std::cos (angle), s = std::sin (angle);
        return then ({ c, 0, s, 0,  0, 1, 0, 0,  -s, 0, c, 0,  0, 0, 0, 1 });
    }

    Matrix4& RotateZ (Number angle)
    {
        const auto c = std::cos (angle), s = std::sin (angle);
        return then ({ c, -s, 0, 0,  s, c, 0, 0,  0, 0, 1, 0,  0, 0, 0, 1 });
    }

    // Turns the other way round than RotateX, RotateY and RotateZ: the editors' mouse gestures count on it.
    Matrix4& RotateAxis (Number angle, const Vector3<Number>& axis)
    {
        const auto c = std::cos (angle), s = std::sin (angle), t = 1 - c;
        // The formula holds only for an axis of length 1. About z, a quarter turn takes x to -y.
        const auto [x, y, z] = axis.normalised();
        return then ({ t * x * x + c,      t * x * y + s * z,  t * x * z - s * y,  0,
                       t * y * x - s * z,  t * y * y + c,      t * y * z + s * x,  0,
                       t * z * x + s * y,  t * z * y - s * x,  t * z * z + c,      0,
                       0,                  0,                  0,                  1 });
    }

private:
    Matrix4& then (const std::array<Number, 16>& step)
    {
        Matrix4 next;
        next.entries = step;
        // The new step stands on the left because points are columns. The product is complete
        // before it is assigned, so no entry is overwritten while still needed.
        return *this = next * *this;
    }

    std::array<Number, 16> entries { 1, 0, 0, 0,  0, 1, 0, 0,  0, 0, 1, 0,  0, 0, 0, 1 };
};
