// What patterns of cells, checkerboards and grids, have in common.
#pragma once

#include <motionstage/effects/BlendChoice.h>
#include <rasterdeck/Canvas.h>

struct CellControls
{
    Attribute &anchor, &sizeFrom, &corner, &width, &height;

    static juce::StringArray modes()
    {
        return { "None", "Normal", "Stencil Alpha", "", "Add", "Multiply", "Screen", "Overlay", "Soft Light", "Hard Light", "",
                 "Color Dodge", "Color Burn", "", "Darken", "Lighten", "Difference", "Exclusion", "", "Hue", "Saturation", "Color",
                 "Luminosity" };
    }

    // One whole cell, its top-left corner at the anchor.
    juce::Rectangle<int> cellAt (const FrameContext& frame) const
    {
        const auto at = anchor.point (frame);
        const auto size = [&]() -> juce::Point<int>
        {
            switch (sizeFrom.choice (frame))
            {
                case 1:     return { std::abs ((int) (corner.point (frame).x - at.x)), std::abs ((int) (corner.point (frame).y - at.y)) };
                case 2:     return { (int) width.number (frame), (int) width.number (frame) };
                default:    return { (int) width.number (frame), (int) height.number (frame) };
            }
        }();

        const auto start = frame.pixelsOnCanvas (at);
        return { start.x, start.y, frame.pixelsOnCanvas (size.x), frame.pixelsOnCanvas (size.y) };
    }

    // The pattern takes the picture's place, or is blended over it in the mode of that name.
    template <typename Draw>
    static void draw (Canvas& canvas, const juce::String& mode, int opacity, Draw&& drawPattern)
    {
        if (mode == "None")
            return drawPattern (canvas, opacity);

        Canvas pattern (canvas);
        drawPattern (pattern, 100);
        canvas.SetBlendMode (BlendChoice::mode (mode));
        canvas.Blend (&pattern, opacity);
    }
};
