#pragma once

#include <toolkit/toolkit.h>

namespace edgecrisp
{
    // An odd number of weights that add up to 65536. The radius is the standard deviation.
    std::vector<uint32_t> GaussianKernel (double radius);

    // Source and target may be the same buffer. A radius of 0 or less leaves that direction alone. Nothing in the program calls this.
    void GaussianBlur (const uint32_t* source, uint32_t* target, long width, long height, double radiusX, double radiusY);
}
