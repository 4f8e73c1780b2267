// Points and directions in space.
#pragma once

#include <toolkit/toolkit.h>

template <typename Number>
struct Vector3
{
    Number x {}, y {}, z {};

    Vector3 operator+ (const Vector3& other) const      { return { x + other.x, y + other.y, z + other.z }; }
    Vector3 operator- (const Vector3& other) const      { return { x - other.x, y - other.y, z - other.z }; }
    Vector3 operator* (Number factor) const             { return { x * factor, y * factor, z * factor }; }
    bool operator== (const Vector3&) const = default;

    Number length() const                               { return std::sqrt (x * x + y * y + z * z); }

    // The direction alone; a vector without length stays zero.
    Vector3 normalised() const
    {
        const auto size = length();
        return size > std::numeric_limits<Number>::epsilon() ? *this * (Number (1) / size) : Vector3();
    }

    template <typename Other>
    Vector3<Other> as() const                           { return { (Other) x, (Other) y, (Other) z }; }
};

// A point for a Matrix4: w is 1, or what a projection leaves there.
template <typename Number>
struct Vector4
{
    Number x {}, y {}, z {}, w = 1;
};
