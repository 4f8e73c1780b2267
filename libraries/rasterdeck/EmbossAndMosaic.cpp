// Emboss and mosaic.
#include <rasterdeck/CanvasFunctions.h>
#include <toolkit/WorkMemory.h>
#include <toolkit/Pixels.h>

using namespace pixel;

// Mixes the negative of the picture about half and half with a copy of the original moved by dx
// and dy. Where both show the same colour they cancel out: an opaque level of 200 meets 55, which
// gives a grey near 128. Edges, where the moved copy differs, stay visible.
void CanvasFunctions::Emboss_32_LE (uint32_t* pixels, long width, long height, long dx, long dy, short contrast)
{
    if (pixels == nullptr || width < 1 || height < 1)
        return;

    // Taken before the inversion, as a copy of the negative would not cancel the negative.
    const auto relief = WorkMemory::copy (pixels, (size_t) (width * height));
    ChangeOpacity_32_LE (relief.data(), relief.size(), 128);
    Invert_32_LE (pixels, width, height, RGB);
    BlendFunctions::Blend_Normal_32_LE (pixels, width, height, relief.data(), 100, width, height, dx, dy, nullptr);
    AdjustBrightnessContrast_32_LE (pixels, width, height, 0, contrast, RGB);
}

// The mean of a block, colours weighted by alpha.
static uint32_t meanOf (const uint32_t* pixels, long stride, long width, long height)
{
    // In 32 bits the sums would overflow from some 66,000 opaque white pixels on.
    uint64_t a = 0, r = 0, g = 0, b = 0;
    for (long y = 0; y < height; ++y, pixels += stride)
        for (long x = 0; x < width; ++x)
        {
            const auto weight = (uint64_t) alpha (pixels[x]);
            a += weight;
            r += weight * (uint64_t) red (pixels[x]);
            g += weight * (uint64_t) green (pixels[x]);
            b += weight * (uint64_t) blue (pixels[x]);
        }

    const auto rounded = [] (uint64_t n, uint64_t d) { return (int) ((n + d / 2) / d); };
    // An opaque pixel of red 255 beside a transparent one gives alpha (255 + 1) / 2 = 128 but
    // still red 255, so transparency doesn't darken the colour. Without any alpha there is nothing
    // to divide by.
    return a == 0 ? 0 : word (rounded (a, (uint64_t) (width * height)), rounded (r, a), rounded (g, a), rounded (b, a));
}

void CanvasFunctions::Mosaic_32_LE (uint32_t* pixels, long width, long height, int horizontalBlocks, int verticalBlocks, bool sharpColors)
{
    const auto across = std::min<long> (horizontalBlocks, width), down = std::min<long> (verticalBlocks, height);
    if (pixels == nullptr || across < 1 || down < 1 || (across == width && down == height))
        return;

    inRows (width * height / down, down, [=] (long first, long end)
    {
        for (auto row = first; row < end; ++row)
        {
            // One block's bottom is the next one's top, so there are no gaps: 10 rows in 3 blocks
            // are cut at 0, 3, 6 and 10.
            const auto top = row * height / down, bottom = (row + 1) * height / down;
            for (long column = 0; column < across; ++column)
            {
                const auto left = column * width / across, right = (column + 1) * width / across;
                auto* block = pixels + top * width + left;
                // Kept by value, since the fill below overwrites the block it was read from.
                const auto colour = sharpColors ? block[(bottom - top) / 2 * width + (right - left) / 2]
                                                : meanOf (block, width, right - left, bottom - top);
                for (auto y = top; y < bottom; ++y)
                    std::fill (pixels + y * width + left, pixels + y * width + right, colour);
            }
        }
    });
}
