/*
 * Moves pixels to new places: scaling, tiling, shifting, flipping, mirroring and displacing. Apart
 * from the flips, which swap pixels, the work goes from the target to the source: for each place
 * it is worked out which old pixel belongs there, so no holes can appear. Where a picture is
 * changed in place and old pixels are needed after they may have been overwritten, rebuild hands a
 * copy to the row function, while MotionTile_32_LE reads from a scaled tile. Rows are handed out
 * in ranges, so a row must not rely on one from another range.
 */
#include <rasterdeck/CanvasFunctions.h>
#include <rasterdeck/ChannelValue.h>
#include <rasterdeck/Sampler.h>
#include <toolkit/WorkMemory.h>

using namespace pixel;

namespace
{
    bool isPicture (const uint32_t* pixels, long width, long height)    { return pixels != nullptr && width > 0 && height > 0; }

    long modulo (long a, long b)    { return (a % b + b) % b; }

    // Replaces the picture by one whose rows are made from the old picture.
    template <typename Row>
    void rebuild (uint32_t* pixels, long width, long height, const Row& makeRow)
    {
        if (! isPicture (pixels, width, height))
            return;

        // A row function may read any old row, including those already replaced. Pixels it doesn't
        // write keep their old value, which Mirror_32_LE uses for the side that stays.
        const auto old = WorkMemory::copy (pixels, (size_t) (width * height));
        inRows (width, height, [&] (long first, long end)
        {
            for (auto y = first; y < end; ++y)
                makeRow (y, pixels + y * width, old.data());
        });
    }

    // A row of `source`, repeated so that it begins at column x.
    void repeatRow (uint32_t* target, long width, const uint32_t* source, long sourceWidth, long x)
    {
        // Begins in the middle of the source, then goes on with whole copies. For x = 3 and a
        // source of 5 pixels it starts at pixel 2; three pixels later, at column 3, pixel 0
        // follows. Source and target must not overlap.
        for (long done = 0, from = modulo (-x, sourceWidth); done < width; from = 0)
        {
            const auto count = std::min (width - done, sourceWidth - from);
            std::copy_n (source + from, count, target + done);
            done += count;
        }
    }
}

void CanvasFunctions::ScaleNN_32_LE (const uint32_t* pixels, long width, long height, long newWidth, long newHeight, uint32_t* target)
{
    if (! isPicture (pixels, width, height) || ! isPicture (target, newWidth, newHeight))
        return;

    // The source column of each target column, the same for all rows. From 3 to 6 pixels: 0, 0, 1,
    // 1, 2, 2.
    std::vector<int> columns ((size_t) newWidth);
    for (long i = 0; i < newWidth; ++i)
        columns[(size_t) i] = (int) (i * width / newWidth);

    inRows (newWidth, newHeight, [&] (long first, long end)
    {
        for (auto y = first; y < end; ++y)
        {
            const auto* from = pixels + y * height / newHeight * width;
            auto* to = target + y * newWidth;

            // When enlarging, neighbouring rows often come from the same source row, and the
            // finished one is copied. The first row of a range is excluded, since the row above it
            // belongs to another range and may not be ready.
            if (y > first && from == pixels + (y - 1) * height / newHeight * width)
                std::copy_n (to - newWidth, newWidth, to);
            else
                for (long i = 0; i < newWidth; ++i)
                    to[i] = from[columns[(size_t) i]];
        }
    });
}

void CanvasFunctions::Tile (uint32_t* target, long width, long height, const uint32_t* tile, long tileWidth, long tileHeight)
{
    if (! isPicture (target, width, height))
        return;

    // Without a tile the target becomes transparent instead of keeping what it held.
    if (! isPicture (tile, tileWidth, tileHeight))
        return std::fill_n (target, width * height, 0u), void();

    // The first rows, up to one tile's height, are made from the tile. They must be complete
    // before the rows below are copied from them.
    const auto band = std::min (height, tileHeight);
    for (long y = 0; y < band; ++y)
        repeatRow (target + y * width, width, tile + y * tileWidth, tileWidth, 0);

    inRows (width, height - band, [=] (long first, long end)
    {
        for (auto y = band + first; y < band + end; ++y)
            std::copy_n (target + y % tileHeight * width, width, target + y * width);
    });
}

void CanvasFunctions::Offset_32_LE (uint32_t* pixels, long width, long height, long dx, long dy)
{
    // What leaves at one edge comes back at the other: with height 10 and dy = 2, row 0 is taken
    // from old row 8.
    rebuild (pixels, width, height, [=] (long y, uint32_t* row, const uint32_t* old)
             { repeatRow (row, width, old + modulo (y - dy, height) * width, width, dx); });
}

void CanvasFunctions::FlipHorizontal_32_LE (uint32_t* pixels, long width, long height)
{
    if (isPicture (pixels, width, height))
        inRows (width, height, [=] (long first, long end)
        {
            for (auto y = first; y < end; ++y)
                std::reverse (pixels + y * width, pixels + (y + 1) * width);
        });
}

void CanvasFunctions::FlipVertical_32_LE (uint32_t* pixels, long width, long height)
{
    // Half the rows are enough, as each swap settles two. With height 5 rows 0 and 1 change places
    // with 4 and 3, and row 2 stays.
    if (isPicture (pixels, width, height))
        inRows (width, height / 2, [=] (long first, long end)
        {
            for (auto y = first; y < end; ++y)
                std::swap_ranges (pixels + y * width, pixels + (y + 1) * width, pixels + (height - 1 - y) * width);
        });
}

void CanvasFunctions::MotionTile_32_LE (uint32_t* pixels, long width, long height, long x, long y, int tileWidthPercent,
                                        int tileHeightPercent)
{
    const auto tileWidth = width * tileWidthPercent / 100, tileHeight = height * tileHeightPercent / 100;
    if (! isPicture (pixels, width, height) || tileWidth < 1 || tileHeight < 1)
        return;

    // Holds the whole picture, scaled, before the first pixel is overwritten.
    const auto tile = WorkMemory ((size_t) (tileWidth * tileHeight));
    ScaleNN_32_LE (pixels, width, height, tileWidth, tileHeight, tile.data());
    // A tile begins at row y and column x, and the others continue from it in all directions. With
    // y = 10 and tiles 50 high, row 0 shows tile row 40.
    inRows (width, height, [&] (long first, long end)
    {
        for (auto row = first; row < end; ++row)
            repeatRow (pixels + row * width, width, tile.data() + modulo (row - y, tileHeight) * tileWidth, tileWidth, x);
    });
}

void CanvasFunctions::Mirror_32_LE (uint32_t* pixels, long width, long height, long x, long y, float angle)
{
    // A direction of length 1 at right angles to the mirror line, which passes through (x, y). So
    // the sum of products below is the distance from the line in pixels, positive on the side that
    // gets replaced.
    const auto radians = angle * juce::MathConstants<double>::pi / 180, nx = std::cos (radians), ny = std::sin (radians);

    rebuild (pixels, width, height, [=] (long row, uint32_t* line, const uint32_t* old)
    {
        const Sampler sampler (old, width, height);
        // Going back twice the distance lands on the mirrored point: at angle 0 with x = 100,
        // column 130 is 30 away and takes its pixel from column 70.
        for (long column = 0; column < width; ++column)
            if (const auto distance = (double) (column - x) * nx + (double) (row - y) * ny; distance > 0)
                line[column] = sampler.at ((double) column - 2 * distance * nx, (double) row - 2 * distance * ny);
    });
}

void CanvasFunctions::DisplacementMap_32_LE (uint32_t* pixels, long width, long height, const uint32_t* map, long mapWidth, long mapHeight,
                                             ChannelType horizontal, int hMax, ChannelType vertical, int vMax, bool wrap)
{
    if (! isPicture (map, mapWidth, mapHeight) || ! isPicture (pixels, width, height))
        return;

    // Declared outside the condition because map points into it until the end.
    FrameMemory scaled;
    if (mapWidth != width || mapHeight != height)
    {
        scaled = WorkMemory ((size_t) (width * height));
        ScaleNN_32_LE (map, mapWidth, mapHeight, width, height, scaled.data());
        map = scaled.data();
    }

    // (v - 128) * 2 / 256 * most * alpha / 255, towards zero.
    const auto displacement = [] (ChannelType type, long most)
    {
        // For v = 192, most = 100 and an opaque map pixel this is 64 * 100 * 255 / 32640 = 50. A
        // level of 128 moves nothing, lower ones move the other way. The product comes before the
        // division to keep the precision.
        return [=, value = ChannelValue (type)] (uint32_t m)
        {
            // Alpha as the source of the value isn't weighted by itself once more.
            const long strength = type == AlphaChannel ? 255 : alpha (m);
            return type == NoChannel || alpha (m) == 0 ? 0 : (value.of (m) - 128) * most * strength / (128 * 255);
        };
    };
    // Wraps round once. A place more than a whole size outside stays outside, and the check below
    // makes that pixel transparent, as it does without wrapping.
    const auto place = [wrap] (long at, long size) { return ! wrap ? at : at < 0 ? at + size : at >= size ? at - size : at; };

    rebuild (pixels, width, height, [=, across = displacement (horizontal, hMax), down = displacement (vertical, vMax)]
                                    (long y, uint32_t* row, const uint32_t* old)
    {
        for (long x = 0; x < width; ++x)
        {
            const auto m = map[y * width + x];
            const auto fromX = place (x + across (m), width), fromY = place (y + down (m), height);
            row[x] = fromX >= 0 && fromX < width && fromY >= 0 && fromY < height ? old[fromY * width + fromX] : 0;
        }
    });
}
