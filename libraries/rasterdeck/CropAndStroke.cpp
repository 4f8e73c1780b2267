/*
 * Cuts a rectangle out of a picture, then either moves the piece or paints a stroke along the
 * rectangle's edge. The work runs from a copy of the old pixels into the cleared frame, so the
 * copy has to be made before the clearing. At the end the old picture can be blended with the
 * result.
 */
#include <rasterdeck/BlendFormulas.h>
#include <rasterdeck/CanvasFunctions.h>
#include <toolkit/WorkMemory.h>

using Area = juce::Rectangle<long>;

static void copyArea (const uint32_t* from, uint32_t* to, long width, Area area, long dx, long dy)
{
    for (auto y = area.getY(); y < area.getBottom(); ++y)
        std::copy_n (from + y * width + area.getX(), area.getWidth(), to + (y + dy) * width + area.getX() + dx);
}

void CanvasFunctions::CropAndStroke (uint32_t* pixels, long width, long height, CropAndStrokeArg& arg)
{
    if (pixels == nullptr || width < 1 || height < 1)
        return;

    const auto old = WorkMemory::copy (pixels, (size_t) (width * height));
    std::fill_n (pixels, width * height, 0u);

    const Area frame (width, height);
    const auto corner = [] (float x, float y) { return juce::Point<long> ((long) x, (long) y); };
    const auto crop = Area (corner (arg.startX, arg.startY), corner (arg.endX, arg.endY)).getIntersection (frame);

    if (! arg.strokeEnabled)
    {
        // A pan to the middle of the frame moves nothing; panX 60 at width 100 moves by 10. Source
        // columns from 90 on would then leave the frame, so the area is clipped by the frame
        // shifted back.
        const auto dx = (long) arg.panX - width / 2, dy = (long) arg.panY - height / 2;
        copyArea (old.data(), pixels, width, crop.getIntersection (frame.translated (-dx, -dy)), dx, dy);
    }
    else
    {
        const auto colour = pixel::word (std::clamp ((int) (2.55f * arg.strokeOpacity + 0.5f), 0, 255), arg.strokeRed, arg.strokeGreen,
                                         arg.strokeBlue);
        // The stroke lies across the edge of the crop: thickness 4 reaches 2 pixels out and 2 in.
        const auto outer = crop.expanded (arg.thickness / 2), inner = outer.reduced (arg.thickness),
            painted = outer.getIntersection (frame);

        for (auto y = painted.getY(); y < painted.getBottom(); ++y)
            for (auto x = painted.getX(); x < painted.getRight(); ++x)
                if (! inner.contains (x, y))
                    pixels[y * width + x] = colour;

        using Over = blending::Over<blending::Normal>;
        const bool isBehind = arg.compositeMode == (int) CompositeOriginal::BEHIND;

        // With NONE the stroke stays alone. Otherwise the old pixels return within the crop, and
        // BEHIND swaps the order of the two layers.
        if (arg.compositeMode != (int) CompositeOriginal::NONE)
            for (auto y = crop.getY(); y < crop.getBottom(); ++y)
                for (auto x = crop.getX(); x < crop.getRight(); ++x)
                {
                    auto& stroke = pixels[y * width + x];
                    const auto content = old.data()[y * width + x];
                    stroke = isBehind ? Over::of (content, stroke, 100) : Over::of (stroke, content, 100);
                }
    }

    if (arg.blendWithOriginal != 0)
        BlendFunctions::Blend_Normal_32_LE (pixels, width, height, old.data(), arg.blendWithOriginal, width, height, 0, 0, nullptr);
}
