#include <edgecrisp/GaussianBlur.h>
#include <edgecrisp/UnsharpMask.h>
#include <testkit/TestKit.h>

using namespace edgecrisp;
using Pixels = std::vector<uint32_t>;

namespace
{
    Pixels greys (std::initializer_list<uint32_t> levels)
    {
        Pixels row;
        for (auto level : levels)
            row.push_back (0xff000000 | level * 0x010101);
        return row;
    }

    const auto edge = greys ({ 100, 100, 100, 100, 200, 200, 200, 200 });

    // As the blur is written down, one value at a time.
    Pixels plainBlur (const Pixels& source, long width, long height, double radiusX, double radiusY)
    {
        std::vector<std::array<uint64_t, 4>> values;
        for (auto p : source)
            values.push_back ({ (p & 255) * (p >> 24), (p >> 8 & 255) * (p >> 24), (p >> 16 & 255) * (p >> 24), 255 * (p >> 24) });

        const auto pass = [&] (double radius, long dx, long dy)
        {
            const auto kernel = GaussianKernel (radius);
            const auto half = (long) kernel.size() / 2;
            const auto old = values;
            for (long y = 0; y < height; ++y)
                for (long x = 0; x < width; ++x)
                    for (size_t c = 0; c < 4; ++c)
                    {
                        uint64_t sum = 32768;
                        for (auto i = -half; i <= half; ++i)
                            sum += kernel[(size_t) (i + half)] * old[(size_t) (std::clamp (y + i * dy, 0L, height - 1) * width + std::clamp (x + i * dx, 0L, width - 1))][c];
                        values[(size_t) (y * width + x)][c] = sum >> 16;
                    }
        };
        pass (radiusX, 1, 0);
        pass (radiusY, 0, 1);

        Pixels result (source.size());
        for (size_t i = 0; i < result.size(); ++i)
        {
            const auto& v = values[i];
            result[i] = (uint32_t) ((v[3] + 127) / 255) << 24;
            for (size_t c = 0; c < 3 && v[3] > 0; ++c)
                result[i] |= (uint32_t) std::min<uint64_t> (255, (255 * v[c] + v[3] / 2) / v[3]) << 8 * c;
        }
        return result;
    }

    Pixels randomPicture (size_t count, bool opaque)
    {
        juce::Random random (5);
        Pixels pixels (count);
        for (size_t i = 0; i < count; ++i)
            pixels[i] = (uint32_t) random.nextInt() | (opaque || i % 700 < 90 ? 0xff000000 : 0);
        for (size_t i = 0; i < count && ! opaque; ++i)
            if (i % 500 < 120)
                pixels[i] = 0;
        return pixels;
    }
}

TEST (GaussianBlur, hasWeightsThatAddUp)
{
    EXPECT_EQ (GaussianKernel (1), (Pixels { 291, 3539, 15862, 26152, 15862, 3539, 291 }));
    EXPECT_EQ (GaussianKernel (0.1), (Pixels { 0, 65536, 0 }));

    Pixels row (8);
    GaussianBlur (edge.data(), row.data(), 8, 1, 1, 0);
    EXPECT_EQ (row, greys ({ 100, 100, 106, 130, 170, 194, 200, 200 }));
}

TEST (GaussianBlur, equalsThePlainFormula)
{
    constexpr long width = 219, height = 130;
    for (bool opaque : { true, false })
        for (auto [radiusX, radiusY] : { std::pair (1.0, 1.0), { 4.3, 0.0 }, { 0.0, 2.5 }, { 60.0, 90.0 } })
        {
            auto pixels = randomPicture (width * height, opaque);
            auto wanted = plainBlur (pixels, width, height, radiusX, radiusY);
            GaussianBlur (pixels.data(), pixels.data(), width, height, radiusX, radiusY);

            const auto [found, expected] = std::mismatch (pixels.begin(), pixels.end(), wanted.begin());
            EXPECT_TRUE (found == pixels.end()) << opaque << radiusX << " at " << found - pixels.begin() << std::hex << ": " << *found << ", not " << *expected;
        }
}

TEST (UnsharpMask, sharpensEdgesAboveTheThreshold)
{
    const auto sharpened = [] (const Pixels& source, double radius, int threshold, int strength)
    {
        Pixels row (source.size());
        UnsharpMask (source.data(), row.data(), (long) source.size(), 1, radius, radius, threshold, strength);
        return row;
    };
    EXPECT_EQ (sharpened (edge, 1, 255, 256), greys ({ 100, 100, 94, 70, 230, 206, 200, 200 }));
    EXPECT_EQ (sharpened (edge, 1, 250, 90), greys ({ 100, 100, 98, 89, 211, 202, 200, 200 }));
    EXPECT_EQ (sharpened (edge, 1, 255, 0), edge);
    EXPECT_EQ (sharpened (edge, 0, 255, 256), edge);
    EXPECT_EQ (sharpened (edge, 1, 0, 256), edge);
}

TEST (FieldFilters, mixChannelsAndRows)
{
    uint32_t pixel = 0x80402010;
    MixChannels (&pixel, 1, 1, { { 256, 0, 0, 0 }, { 0, 0, 0, 256 }, { 0, 256, 256, 0 }, { 512, 0, 0, 0 } });
    EXPECT_EQ (pixel, 0x801060ff);

    Pixels column { 0xff000000, 0xff0000ff, 0xff000000 };
    Deflicker (column.data(), 1, 3);
    EXPECT_EQ (column, (Pixels { 0xff000040, 0xff000080, 0xff000040 }));
}
