// Ramps, checker boards and grids.
#include <rasterdeck/CanvasFunctions.h>
#include <toolkit/Pixels.h>

using namespace pixel;

namespace
{
    // The colours from start to end, the end included; alpha is left out, as ramps keep the picture's.
    std::vector<uint32_t> rampColours (uint32_t start, uint32_t end, long steps)
    {
        // One more than the steps, so that the end colour has its own index. Steps must be at
        // least 1, as they divide below; both ramps check their length first.
        std::vector<uint32_t> colours ((size_t) steps + 1);
        for (long i = 0; i <= steps; ++i)
        {
            // From 0 to 255 in 4 steps this gives 0, 64, 128, 191 and 255.
            const auto channel = [=] (int a, int b) { return (int) std::floor (a + (b - a) * (double) i / (double) steps + 0.5); };
            colours[(size_t) i] = word (0, channel (red (start), red (end)), channel (green (start), green (end)),
                                        channel (blue (start), blue (end)));
        }
        return colours;
    }

    // Each pixel takes the colour at index (x, y), limited to the ramp.
    template <typename Index>
    void paintRamp (uint32_t* pixels, long width, long height, const std::vector<uint32_t>& colours, const Index& index)
    {
        const auto last = (double) (colours.size() - 1);
        inRows (width, height, [&] (long first, long end)
        {
            for (auto y = first; y < end; ++y)
                for (long x = 0; x < width; ++x)
                {
                    auto& p = pixels[y * width + x];
                    // Limited while still a real number, because converting a negative one to
                    // size_t is undefined. The fraction is then cut off. Pixels before the ramp
                    // get its start colour, those past it the end colour.
                    p = (p & 0xff000000) | colours[(size_t) std::clamp (index (x, y), 0.0, last)];
                }
        });
    }

    // A picture whose rows are all one of two kinds.
    template <typename Pixel, typename RowKind>
    void paintRows (uint32_t* pixels, long width, long height, const Pixel& pixel, const RowKind& isSecondKind)
    {
        // Both kinds of row are worked out once and then copied, so the colour function runs twice
        // per column instead of once per pixel.
        std::vector<uint32_t> rows[2];
        for (long x = 0; x < width; ++x)
        {
            rows[0].push_back (pixel (x, false));
            rows[1].push_back (pixel (x, true));
        }
        for (long y = 0; y < height; ++y)
            std::copy_n (rows[isSecondKind (y) ? 1 : 0].begin(), width, pixels + y * width);
    }

    // The remainder is never negative for a positive b: -1 % 8 is -1, but this gives 7.
    long modulo (long a, long b)      { return (a % b + b) % b; }
    // Rounds down also below zero: -1 / 8 is 0, but this gives -1. Otherwise the cells on both
    // sides of the anchor would share number 0 and look like one of double width.
    long floored (long a, long b)     { return (a - modulo (a, b)) / b; }

    // Cell sizes must be positive because modulo divides by them. The anchor may lie on the far
    // edges of the picture, but not beyond.
    template <typename Arg>
    bool hasCells (const uint32_t* pixels, long width, long height, const Arg& arg)
    {
        return pixels != nullptr && width > 0 && height > 0 && arg.gridWidth > 0 && arg.gridHeight > 0
            && arg.anchorX >= 0 && arg.anchorX <= width && arg.anchorY >= 0 && arg.anchorY <= height;
    }
}

void CanvasFunctions::LinearColorRamp_32_LE (uint32_t* pixels, long width, long height, uint32_t start, uint32_t end, float angle,
                                             int offsetX, long length)
{
    if (pixels == nullptr || length < 3)
        return;

    // Sines and cosines of right angles miss 0 by a hair, and a row of one colour would become ragged.
    const auto radians = angle * juce::MathConstants<double>::pi / 180;
    const auto exact = [] (double part) { return std::abs (part) < 1e-12 ? 0 : part; };
    const auto dx = exact (std::cos (radians)), dy = exact (std::sin (radians));
    const auto middleX = (double) width / 2 + offsetX, middleY = (double) height / 2;
    // The distance of the pixel's centre from the middle, measured along the ramp, with half the
    // length added so that the middle gets the middle colour. At angle 0, width 200 and length
    // 100, column 100 gives 100.5 - 100 + 50 = 50.5, so colour 50.
    paintRamp (pixels, width, height, rampColours (start, end, length), [=] (long x, long y)
               { return ((double) x + 0.5 - middleX) * dx + ((double) y + 0.5 - middleY) * dy + (double) length / 2; });
}

void CanvasFunctions::RadialColorRamp_32_LE (uint32_t* pixels, long width, long height, uint32_t start, uint32_t end, int cx,
                                             int cy, int radius)
{
    // A circle whose bounding square misses the picture changes nothing; one that reaches it
    // paints the whole picture, with the end colour outside the radius.
    if (pixels == nullptr || radius <= 0 || cx + radius < 0 || cy + radius < 0 || cx - radius >= width || cy - radius >= height)
        return;

    // The half rounds the distance to the nearest step once the fraction is cut off.
    paintRamp (pixels, width, height, rampColours (start, end, radius), [=] (long x, long y)
               { return std::sqrt ((double) ((x - cx) * (x - cx) + (y - cy) * (y - cy))) + 0.5; });
}

void CanvasFunctions::CheckerBoard_32_LE (uint32_t* pixels, long width, long height, CheckerBoardArg& arg)
{
    if (! hasCells (pixels, width, height, arg))
        return;

    // With cells of one pixel the anchor is ignored, and the top left pixel gets colorA.
    const auto single = arg.gridWidth == 1 && arg.gridHeight == 1;
    const long anchorX = single ? 0 : arg.anchorX, anchorY = single ? 0 : arg.anchorY;
    const auto isOdd = [] (long at, long anchor, long cell) { return modulo (floored (at - anchor, cell), 2) == 1; };

    // Column and row of equal parity give colorA, so the cell that begins at the anchor has it.
    paintRows (pixels, width, height,
               [&] (long x, bool oddRow) { return isOdd (x, anchorX, arg.gridWidth) == oddRow ? arg.colorA : arg.colorB; },
               [&] (long y) { return isOdd (y, anchorY, arg.gridHeight); });
    BoxBlur_32_LE (pixels, width, height, false, arg.featherWidth, arg.featherHeight);
}

void CanvasFunctions::Grid_32_LE (uint32_t* pixels, long width, long height, GridArg& arg)
{
    if (! hasCells (pixels, width, height, arg))
        return;

    // Opacity is in percent and replaces the colour's own alpha: 50 gives 127.5, cut to 127.
    const auto colour = (arg.color & 0xffffff) | (uint32_t) std::clamp ((int) ((float) arg.opacity * 2.55f), 0, 255) << 24;
    // Half the border is added to centre the line on the anchor: a border of 5 covers the offsets
    // -2 to 2, which become 0 to 4.
    const auto isLine = [&] (long at, long anchor, long cell) { return modulo (at - anchor + arg.border / 2, cell) < arg.border; };

    // What isn't painted becomes 0, so the old picture doesn't show through the gaps.
    paintRows (pixels, width, height,
               [&] (long x, bool lineRow) { return (lineRow || isLine (x, arg.anchorX, arg.gridWidth)) != arg.invertGrid ? colour : 0; },
               [&] (long y) { return isLine (y, arg.anchorY, arg.gridHeight); });
    BoxBlur_32_LE (pixels, width, height, false, arg.featherWidth, arg.featherHeight);
}
