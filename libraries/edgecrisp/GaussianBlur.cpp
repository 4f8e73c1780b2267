/*
 * Builds whole-number blur weights and leaves both passes to forGaussianRows, storing each
 * finished row at its place in the target.
 */
#include <edgecrisp/GaussianRows.h>

std::vector<uint32_t> edgecrisp::GaussianKernel (double radius)
{
    // Written this way round so that NaN lands here too.
    if (! (radius > 0))
        return { 65536 };

    const auto half = (long) std::ceil (3 * radius);
    const auto bell = [=] (long i) { return std::exp (-(double) (i * i) / (2 * radius * radius)); };
    double sum = 0;
    for (auto i = -half; i <= half; ++i)
        sum += bell (i);

    std::vector<uint32_t> weights ((size_t) (2 * half + 1));
    for (auto i = -half; i <= half; ++i)
        weights[(size_t) (i + half)] = (uint32_t) std::floor (65536 * bell (i) / sum + 0.5);

    // Rounding can miss 65536, so the centre takes the difference: radius 0.5 gives 17, 6976,
    // 51549, 6976, 17, one short, and the centre becomes 51550.
    weights[(size_t) half] += 65536 - std::accumulate (weights.begin(), weights.end(), 0u);
    return weights;
}

void edgecrisp::GaussianBlur (const uint32_t* source, uint32_t* target, long width, long height, double radiusX, double radiusY)
{
    forGaussianRows (source, width, height, radiusX, radiusY, target,
                     [=] (const uint32_t*, const uint32_t* blurred, long y) { std::copy_n (blurred, width, target + y * width); });
}
