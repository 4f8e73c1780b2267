#include <mediagate/FieldInterpolation.h>
#include <rasterdeck/Canvas.h>

// Rebuilds every second row from `first` on.
static void rebuildRows (Canvas& canvas, long first)
{
    const auto width = canvas.getWidth(), height = canvas.getHeight();
    auto* pixels = canvas.getFrameBuffer();

    for (long y = first; y < height; y += 2)
    {
        auto* row = pixels + y * width;
        const auto* above = y > 0 ? row - width : row + width;
        const auto* below = y + 1 < height ? row + width : row - width;

        // All four channels at once: what they share, and half of what differs.
        for (long x = 0; x < width; ++x)
            row[x] = (above[x] & below[x]) + (((above[x] ^ below[x]) & 0xfefefefe) >> 1);
    }
}

void UpperFieldedInterpolate (Canvas& canvas)
{
    rebuildRows (canvas, 1);
}

void LowerFieldedInterpolate (Canvas& canvas)
{
    if (canvas.getHeight() > 1)
        rebuildRows (canvas, 0);
}
