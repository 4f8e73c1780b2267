// What the Gaussian blur is compared with, by tests and before benchmarks.
#pragma once

#include <edgecrisp/GaussianBlur.h>

namespace test
{
    using Pixels = std::vector<uint32_t>;

    // As the blur is written down, one value at a time.
    inline Pixels plainGaussian (const Pixels& source, long width, long height, double radiusX, double radiusY)
    {
        // Blue, green, red, alpha: the order of the bytes from the lowest, so that colour c goes
        // back to bit 8 * c.
        std::vector<std::array<uint64_t, 4>> values;
        for (auto p : source)
            values.push_back ({ (p & 255) * (p >> 24), (p >> 8 & 255) * (p >> 24), (p >> 16 & 255) * (p >> 24), 255 * (p >> 24) });

        // Blurs along one direction, given by dx and dy, from a copy, as the values are
        // overwritten on the way.
        const auto pass = [&] (double radius, long dx, long dy)
        {
            const auto kernel = edgecrisp::GaussianKernel (radius);
            const auto half = (long) kernel.size() / 2;
            const auto old = values;
            for (long y = 0; y < height; ++y)
                for (long x = 0; x < width; ++x)
                    for (size_t c = 0; c < 4; ++c)
                    {
                        // Half of 65536, the sum of the weights, so that the shift rounds to the
                        // nearest.
                        uint64_t sum = 32768;

                        for (auto i = -half; i <= half; ++i)
                        {
                            // Beyond the border the outermost pixel is repeated.
                            const auto place = std::clamp (y + i * dy, 0L, height - 1) * width + std::clamp (x + i * dx, 0L, width - 1);
                            sum += kernel[(size_t) (i + half)] * old[(size_t) place][c];
                        }

                        values[(size_t) (y * width + x)][c] = sum >> 16;
                    }
        };
        // Each pass rounds, so another order could give other values.
        pass (radiusX, 1, 0);
        pass (radiusY, 0, 1);

        Pixels result (source.size());
        for (size_t i = 0; i < result.size(); ++i)
        {
            const auto& v = values[i];
            result[i] = (uint32_t) ((v[3] + 127) / 255) << 24;
            if (v[3] == 0)
                result[i] = source[i] & 0xffffff;
            // Without alpha this is skipped, which avoids a division by zero. Otherwise 12800 at
            // an alpha of 32640 (128 * 255) gives colour 100.
            for (size_t c = 0; c < 3 && v[3] > 0; ++c)
                result[i] |= (uint32_t) std::min<uint64_t> (255, (255 * v[c] + v[3] / 2) / v[3]) << 8 * c;
        }
        return result;
    }
}
