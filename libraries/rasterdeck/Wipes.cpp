// Transitions: each makes a mask, softens it and lowers the picture's alpha by it.
#include <rasterdeck/CanvasFunctions.h>
#include <rasterdeck/ChannelPlane.h>

using namespace pixel;

namespace
{
    // The three entry points call this first and leave without writing anything when it fails, so
    // later divisions and allocations can rely on sizes of at least 1.
    bool isPicture (const uint32_t* pixels, long width, long height)    { return pixels != nullptr && width > 0 && height > 0; }

    // Alpha blurs drop fractions.
    void soften (ChannelPlane& mask, long horizontalRadius, long verticalRadius)
    {
        mask.blur ({ .rounds = false }, horizontalRadius, verticalRadius);
    }

    // What was not touched stays as it is.
    void applyMask (uint32_t* pixels, const ChannelPlane& mask)
    {
        // The low 24 bits pass through, so a pixel whose alpha falls to 0 still carries its
        // colour.
        mask.writeTo (pixels, [] (uint32_t p, int m) { return (p & 0xffffff) | (uint32_t) over255 (alpha (p) * m + 127) << 24; });
    }
}

// Pixels are measured along the direction of the angle: 0 points up, 90 to the right. Those lying
// before the edge vanish, so the picture disappears from the side the direction comes from.
void CanvasFunctions::LinearWipe_32_LE (uint32_t* pixels, long width, long height, float angle, int completion, int featherX, int featherY)
{
    if (! isPicture (pixels, width, height) || completion == 0)
        return;

    const auto radians = angle * juce::MathConstants<double>::pi / 180, dx = std::sin (radians), dy = -std::cos (radians);
    const auto farX = (double) width * dx, farY = (double) height * dy;
    // The least and greatest projection of the four corners. With completion 100 the edge sits on
    // the farthest corner, and since pixel centres lie at least half a pixel before it, the whole
    // mask becomes 0.
    const auto lowest = std::min (0.0, farX) + std::min (0.0, farY), highest = std::max (0.0, farX) + std::max (0.0, farY);
    const auto edge = lowest + (highest - lowest) * completion / 100;

    ChannelPlane mask (width, height);
    inRows (width, height, [&] (long first, long end)
    {
        for (auto y = first; y < end; ++y)
        {
            auto* row = mask.row (y);
            // Measured at the pixel's centre, with a ramp one pixel wide around the edge. For
            // width 100, angle 90 and completion 25 the edge is at 25: column 24 gives 24.5 - 25 +
            // 0.5 = 0, column 25 gives 1, hence 255.
            const auto start = 0.5 * dx + ((double) y + 0.5) * dy - edge + 0.5;
            for (long x = 0; x < width; ++x)
                row[x] = (uint16_t) (std::clamp (255 * (start + (double) x * dx), 0.0, 255.0) + 0.5);
        }
    });
    soften (mask, featherX, featherY);
    applyMask (pixels, mask);
}

//==============================================================================
namespace
{
    // From the centre to the point above it, along the border for part of its length, and back. Clockwise for a positive share.
    juce::Path borderSector (float width, float height, juce::Point<float> centre, float share)
    {
        const juce::Point<float> start (centre.x, 0);
        juce::Path sector;
        sector.startNewSubPath (centre);
        sector.lineTo (start);

        // The share is one of border length, not of angle. In a picture of 200 by 100 with its
        // centre in the middle, 0.25 gives 150: 100 to the top right corner, then 50 down to (200,
        // 50).
        auto left = std::abs (share) * 2 * (width + height);
        auto at = start;
        const auto clockwise = share > 0;
        const std::array<juce::Point<float>, 4> corners { { { width, 0 }, { width, height }, { 0, height }, { 0, 0 } } };

        // Four corners and then the start again, so a share of 1 closes the whole border. A corner
        // at distance 0 is passed without using up length, and the division is reached only with a
        // distance above 0.
        for (size_t i = 0; left > 0 && i < 5; ++i)
        {
            const auto corner = i == 4 ? start : corners[clockwise ? i : 3 - i];
            const auto distance = at.getDistanceFrom (corner);
            at = left < distance ? at + (corner - at) * (left / distance) : corner;
            left -= distance;
            sector.lineTo (at);
        }
        sector.closeSubPath();
        return sector;
    }
}

void CanvasFunctions::RadialWipe_32_LE (uint32_t* pixels, long width, long height, long cx, long cy, float completion, int feather,
                                        WipeDirection direction)
{
    // Written as a negation so that a NaN leaves here too.
    if (! isPicture (pixels, width, height) || ! (completion > 0))
        return;

    const auto share = std::min (completion, 100.0f) / 100;
    const auto w = (float) width, h = (float) height;
    const juce::Point<float> centre (std::clamp ((float) cx, 0.0f, w), std::clamp ((float) cy, 0.0f, h));
    const auto keepsSector = direction == Counterclockwise;

    juce::Image image (juce::Image::SingleChannel, (int) width, (int) height, true, juce::SoftwareImageType());
    {
        juce::Graphics graphics (image);
        graphics.setColour (juce::Colours::black);

        // Counterclockwise keeps the clockwise sector of what remains, which hides the rest from
        // the top leftwards. Both hides half the share on either side of the top.
        auto sector = borderSector (w, h, centre, keepsSector ? 1 - share : direction == Both ? share / 2 : share);
        if (direction == Both)
            sector.addPath (borderSector (w, h, centre, -share / 2));
        graphics.fillPath (sector);
    }

    ChannelPlane mask (width, height);
    const juce::Image::BitmapData covered (image, juce::Image::BitmapData::readOnly);
    for (int y = 0; y < height; ++y)
        std::transform (covered.getLinePointer (y), covered.getLinePointer (y) + width, mask.row (y), [=] (int coverage)
        {
            // The toolkit covers the last column by 254 at most.
            const auto inside = std::min (255, coverage + coverage / 128);
            // Coverage from 128 up has gained one, so 254 counts as full and leaves no faint last
            // column.
            return (uint16_t) (keepsSector ? inside : 255 - inside);
        });
    soften (mask, feather, feather);
    applyMask (pixels, mask);
}

//==============================================================================
void CanvasFunctions::BlockDissolve_32_LE (uint32_t* pixels, long width, long height, const int32_t* order, int completion, long blockWidth,
                                           long blockHeight,
                                           int feather, bool soft)
{
    if (! isPicture (pixels, width, height) || order == nullptr || completion < 1 || blockWidth < 1 || blockHeight < 1)
        return;

    // A block larger than the picture acts as one of the picture's size, which also bounds the
    // blur radii taken from it below.
    blockWidth = std::min (blockWidth, width);
    blockHeight = std::min (blockHeight, height);
    // Rounded up, so cut blocks at the right and bottom count: 100 by 50 in blocks of 30 by 20
    // gives 4 * 3 = 12.
    const auto across = (width + blockWidth - 1) / blockWidth, blocks = across * ((height + blockHeight - 1) / blockHeight);

    std::vector<uint16_t> visible ((size_t) blocks, 255);
    // The number of hidden blocks is rounded: 50 of 12 blocks gives 6, while 1 gives none. `order`
    // must hold at least that many entries. Entries out of range or repeated use up a turn, so
    // fewer blocks vanish.
    for (long i = 0; i < (std::min (completion, 100) * blocks + 50) / 100; ++i)
        if (order[i] >= 0 && order[i] < blocks)
            visible[(size_t) order[i]] = 0;

    ChannelPlane mask (width, height);
    inRows (width, height, [&] (long first, long end)
    {
        for (auto y = first; y < end; ++y)
            for (long column = 0; column < across; ++column)
                std::fill (mask.row (y) + column * blockWidth, mask.row (y) + std::min (width, (column + 1) * blockWidth),
                           visible[(size_t) (y / blockHeight * across + column)]);
    });

    if (soft)
        soften (mask, blockWidth / 2, blockHeight / 2);
    // Comes on top of the softening by half a block, not instead of it.
    if (feather != 0)
        soften (mask, feather, feather);
    // Divides by 256, unlike applyMask: 255 * 255 >> 8 is 254, so an opaque pixel in a visible
    // block ends at 254.
    mask.writeTo (pixels, [] (uint32_t p, int m) { return (p & 0xffffff) | (uint32_t) (alpha (p) * m >> 8) << 24; });
}
