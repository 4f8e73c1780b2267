/*
 * Covers a picture with a grid of cells and blends one copy of a pattern over the middle of each,
 * with fixed or randomly drawn scale, rotation and offset. The grid is walked row by row, and each
 * cell becomes a placement in a list. The list is drawn whenever it or the resized patterns it
 * points to grow too large, and once more at the end. Drawing splits the picture into bands of
 * rows, and each band goes through the list in the same order, so overlapping copies are stacked
 * alike in all of them.
 */
#include <platform/media/OpenedMovie.h>
#include <rasterdeck/BlendFormulas.h>
#include <rasterdeck/CanvasFunctions.h>
#include <rasterdeck/CgRandom.h>
#include <rasterdeck/Sampler.h>

namespace
{
    // Draws whole numbers between two limits, both included.
    class Variation
    {
    public:
        // low is declared before high, so it is ready when high is limited by it: limits in the
        // wrong order yield the lowest value each time.
        Variation (double seed, double lowest, double highest) : low ((long) lowest), high (std::max (low, (long) highest))
        {
            // Goes through long because converting a negative double straight to an unsigned type
            // is undefined.
            random.seedgen ((unsigned long) (long) seed);
        }

        double next()    { return (double) (low + (long) random.uniform (0, (unsigned) (high - low + 1))); }

    private:
        CgRandom random;
        const long low, high;
    };

    // One drawn pattern: its middle, its size and the direction of its upper edge.
    struct Placement
    {
        const uint32_t* pattern;
        long patternWidth, patternHeight;
        double x, y, scaleX, scaleY, cosine, sine;

        void draw (uint32_t* pixels, long width, long firstRow, long endRow) const
        {
            // The drawing divides by both scales. Negative ones are allowed and mirror the
            // pattern.
            if (scaleX == 0 || scaleY == 0)
                return;

            // The box that the turned pattern can reach, and half a pixel of its soft edge.
            const auto halfWidth = std::abs ((double) patternWidth * scaleX) / 2 + 1,
                halfHeight = std::abs ((double) patternHeight * scaleY) / 2 + 1;
            const auto reachX = halfWidth * std::abs (cosine) + halfHeight * std::abs (sine);
            const auto reachY = halfWidth * std::abs (sine) + halfHeight * std::abs (cosine);
            // Columns are clipped to the picture and rows to the band, so bands drawn at the same
            // time don't write to each other's pixels.
            const auto left = std::max (0L, (long) std::floor (x - reachX)), right = std::min (width, (long) std::ceil (x + reachX));
            const auto top = std::max (firstRow, (long) std::floor (y - reachY)), bottom = std::min (endRow, (long) std::ceil (y + reachY));
            const Sampler sampler (pattern, patternWidth, patternHeight);

            for (auto row = top; row < bottom; ++row)
                for (auto column = left; column < right; ++column)
                {
                    // Turns the way from the pattern's middle to the pixel's centre back by the
                    // angle and undoes the scale. The last 0.5 is taken off because the sampler
                    // counts from pixel centres: the middle of a pattern 4 wide is 1.5.
                    const auto dx = (double) column + 0.5 - x, dy = (double) row + 0.5 - y;
                    const auto colour = sampler.at ((dx * cosine + dy * sine) / scaleX + (double) patternWidth / 2 - 0.5,
                                                    (dy * cosine - dx * sine) / scaleY + (double) patternHeight / 2 - 0.5);
                    auto& p = pixels[row * width + column];
                    p = blending::Over<blending::Normal>::of (p, colour, 100);
                }
        }
    };
}

void CanvasFunctions::PatternFillEffect (uint32_t* pixels, long width, long height, const uint32_t* pattern, long patternWidth,
                                         long patternHeight,
                                         PatternFillArg& arg, float scale, bool resampleFirst, FREE_IMAGE_FILTER filter)
{
    if (pixels == nullptr || pattern == nullptr || width < 1 || height < 1 || patternWidth < 1 || patternHeight < 1 || scale == 0)
        return;

    // Of the whole picture: a smaller one shows the same.
    const auto cellWidth = ((double) width * scale * arg._tileSizeX + arg._spaceX) / scale;
    // Sizes and spaces are measured at full size and then divided by scale. Height 100 at scale 2,
    // a tile size of 0.25 and a space of 10 give (50 + 10) / 2 = 30.
    const auto cellHeight = ((double) height * scale * arg._tileSizeY + arg._spaceY) / scale;
    // Written as a negated test so that NaN returns as well. Cells below one full-size pixel,
    // possible with negative spaces, would make the loops over the grid run far too long or
    // without end.
    if (! (cellWidth * scale >= 1 && cellHeight * scale >= 1))
        return;

    const auto rounded = [] (double v) { return std::floor (v + 0.5); };
    // Scales are drawn in whole hundredths and divided by 100 later. Rounding comes before the cut
    // to whole numbers, since 0.29 * 100 falls just short of 29.
    Variation scales (rounded (arg._rndSeedScale * 100.0), rounded (arg._minScale * 100.0), rounded (arg._maxScale * 100.0));
    // Each kind of variation has its own generator, so switching one on or off doesn't change what
    // the others draw.
    Variation rotations (arg._rndSeedRotate, arg._minRotate, arg._maxRotate), offsets (arg._rndSeedOffset, arg._minOffset, arg._maxOffset);
    std::map<std::pair<int, int>, std::unique_ptr<uint32_t[]>> resampled;
    std::vector<Placement> placements;
    long resampledPixels = 0;

    // Small tiles are many, and close together each pixel lies below thousands of them.
    const auto drawPlacements = [&, shouldEnd = media::readersEndWhen]
    {
        inRows (width, height, [&] (long first, long end)
        {
            for (auto& placement : placements)
            {
                if (shouldEnd != nullptr && shouldEnd())
                    return;

                placement.draw (pixels, width, first, end);
            }
        });

        // Placements hold bare pointers into the resized patterns, so both are emptied together,
        // and only after all bands are done.
        placements.clear();
        resampled.clear();
        resampledPixels = 0;
    };

    for (int row = 0; row * cellHeight < (double) height; ++row)
        for (int column = 0; column * cellWidth < (double) width; ++column)
        {
            double scaleX = arg._scaleX, scaleY = arg._scaleY, offsetX = arg._offsetX, offsetY = arg._offsetY;
            if (arg._scaleRandom)
            {
                // The order and number of draws decide the layout. With a fixed aspect one number
                // is drawn for each cell, otherwise two, the horizontal one first.
                scaleX = scales.next() / 100;
                scaleY = arg._aspect ? scaleX * arg._aspectratio : scales.next() / 100;
            }
            const auto degrees = arg._rotationRandom ? rotations.next() : arg._rotation;
            if (arg._offsetRandom)
            {
                offsetX = offsets.next();
                offsetY = offsets.next();
            }

            const auto angle = degrees * 3.142857 / 180;        // layouts are stored for this value
            Placement placement { pattern, patternWidth, patternHeight,
                                  (column + 0.5) * cellWidth + offsetX / scale, (row + 0.5) * cellHeight + offsetY / scale,
                                  scaleX / scale, scaleY / scale, std::cos (angle), std::sin (angle) };

            if (resampleFirst)
            {
                // Resizes once for each size in whole pixels and shares the result among the
                // placements that need it. Signs are dropped here and return below as a scale of 1
                // or -1, which keeps the mirroring.
                const auto scaled = [&] (long length, double by) { return (int) rounded (std::abs ((double) length * by)); };
                const auto size = std::pair (scaled (patternWidth, placement.scaleX), scaled (patternHeight, placement.scaleY));
                auto& own = resampled[size];
                if (own == nullptr)
                {
                    own = Rescale (pattern, (int) patternWidth, (int) patternHeight, size.first, size.second, filter, 4);
                    resampledPixels += (long) size.first * size.second;
                }
                // A size that rounds to 0 gives no picture, and the cell stays empty. Its random
                // numbers are already drawn, so the following cells aren't affected.
                if (own == nullptr)
                    continue;

                placement.pattern = own.get();
                placement.patternWidth = size.first;
                placement.patternHeight = size.second;
                placement.scaleX = std::copysign (1.0, placement.scaleX);
                placement.scaleY = std::copysign (1.0, placement.scaleY);
            }
            placements.push_back (placement);

            constexpr size_t mostAtOnce = 1 << 16;
            constexpr long mostPixels = 1 << 25;
            // Goes on collecting until 65536 placements or 33554432 resized pixels, which take 128
            // MB, are reached.
            if (placements.size() < mostAtOnce && resampledPixels < mostPixels)
                continue;

            drawPlacements();
            if (media::shouldReadersEnd())
                return;
        }

    // Draws what was collected since the last full list.
    drawPlacements();
}
