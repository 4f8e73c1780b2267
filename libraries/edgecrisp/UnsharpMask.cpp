/*
 * Sharpens a picture against its Gaussian blur, mixes the channels of pixels by a matrix, and
 * averages each row with its neighbours. The sharpening reads one picture and writes another, a
 * row at a time as the blurred rows arrive, while the other two change their pixels in place. The
 * averaging therefore keeps copies of unchanged rows.
 */
#include <edgecrisp/GaussianRows.h>
#include <edgecrisp/UnsharpMask.h>

using namespace pixel;

void edgecrisp::UnsharpMask (const uint32_t* source, uint32_t* target, long width, long height, double radiusX, double radiusY,
                             int threshold, int strength)
{
    const auto sharpened = [=] (uint32_t p, uint32_t blurred)
    {
        const int differences[] { alpha (p) - alpha (blurred), red (p) - red (blurred), green (p) - green (blurred),
                                  blue (p) - blue (blurred) };
        int largest = 0;
        for (auto d : differences)
            largest = std::max (largest, std::abs (d));

        // Adding 128 rounds to the nearest: a difference of -6 at strength 90 gives -412 >> 8 =
        // -2.
        const auto crisp = [=] (int c, int difference) { return limited (c + ((difference * strength + 128) >> 8)); };
        const auto result = word (crisp (alpha (p), differences[0]), crisp (red (p), differences[1]),
                                  crisp (green (p), differences[2]), crisp (blue (p), differences[3]));
        // Decided for the whole pixel by its strongest channel: a threshold of 250 needs a
        // difference of 5 somewhere, 0 needs one of 255.
        return largest + threshold >= 255 ? result : p;
    };

    forGaussianRows (source, width, height, radiusX, radiusY, target, [=] (const uint32_t* row, const uint32_t* blurred, long y)
    {
        auto* line = target + y * width;
        for (long x = 0; x < width; ++x)
            line[x] = sharpened (row[x], blurred[x]);
    });
}

void edgecrisp::MixChannels (uint32_t* pixels, long width, long height, const int (&weights)[4][4])
{
    std::array<std::array<int, 4>, 4> own;
    for (size_t i = 0; i < 4; ++i)
        std::copy_n (weights[i], 4, own[i].begin());

    eachPixel (pixels, width, height, [own] (uint32_t p)
    {
        const auto mixed = [p] (const std::array<int, 4>& w)
        {
            return limited ((w[0] * alpha (p) + w[1] * red (p) + w[2] * green (p) + w[3] * blue (p)) / 256);
        };
        return word (mixed (own[0]), mixed (own[1]), mixed (own[2]), mixed (own[3]));
    });
}

void edgecrisp::Deflicker (uint32_t* pixels, long width, long height)
{
    if (pixels == nullptr || width < 1 || height < 1)
        return;

    auto* bytes = (uint8_t*) pixels;
    const auto length = width * 4;
    // The first row has none above it, so it stands in for that one itself.
    std::vector<uint8_t> above (bytes, bytes + length), row;

    for (long y = 0; y < height; ++y)
    {
        auto* line = bytes + y * length;
        const auto* below = y + 1 < height ? line + length : line;
        // Kept unchanged, as the next row needs it after this one is overwritten.
        row.assign (line, line + length);
        // A column of 0, 255, 0 becomes 64, 128, 64.
        for (long i = 0; i < length; ++i)
            line[i] = (uint8_t) ((above[(size_t) i] + 2 * row[(size_t) i] + (y + 1 < height ? below[i] : row[(size_t) i]) + 2) / 4);
        above.swap (row);
    }
}
