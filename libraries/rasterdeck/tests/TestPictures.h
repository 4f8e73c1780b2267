// Pictures for tests of kernels.
#pragma once

#include <rasterdeck/tests/PlainFormulas.h>
#include <testkit/TestKit.h>
#include <toolkit/Pixels.h>

namespace test
{
    inline void expectEqual (const Pixels& found, const Pixels& wanted, const std::string& what)
    {
        // The assertion leaves this function at once, as std::mismatch would otherwise read beyond
        // a shorter wanted. Only the first differing pixel is reported.
        ASSERT_EQ (found.size(), wanted.size());
        const auto [a, b] = std::mismatch (found.begin(), found.end(), wanted.begin());
        if (a != found.end())
            ADD_FAILURE() << what << ": pixel " << a - found.begin() << juce::String::formatted (" is %08x, not %08x", *a, *b);
    }

    // Runs a kernel over a large random picture and compares each pixel with the formula as it is written down.
    inline void expectFormula (const std::string& what, const std::function<void (uint32_t*, long, long)>& kernel,
                               const std::function<uint32_t (uint32_t)>& formula)
    {
        // The odd width leaves a rest for kernels that take several pixels at a time. The formula
        // sees one pixel without its place, so this only suits kernels whose result depends on
        // that pixel alone.
        constexpr long width = 701, height = 400;
        auto pixels = randomPixels (width * height, 11), wanted = pixels;
        std::transform (wanted.begin(), wanted.end(), wanted.begin(), formula);
        kernel (pixels.data(), width, height);
        expectEqual (pixels, wanted, what);
    }

    // Cuts the fraction off, so 254.9 gives 254; a formula that rounds has to add its half
    // beforehand.
    inline int clamped (double v)    { return (int) std::clamp (v, 0.0, 255.0); }

    template <typename Formula>
    uint32_t colours (uint32_t p, Formula f)
    {
        return pixel::word (pixel::alpha (p), f (pixel::red (p)), f (pixel::green (p)), f (pixel::blue (p)));
    }
}
