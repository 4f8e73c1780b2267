/*
 * Checks how masks change the alpha of a picture, alone and one after the other. The helpers build
 * rectangular paths, apply them to a small even canvas and read back one row of alphas, so that
 * each expectation is a list of six numbers. The second test draws one mask again and again and
 * changes it in between, so that nothing remembered from an earlier drawing may show.
 */
#include <testkit/TestKit.h>
#include <motionstage/scene/Mask.h>

namespace
{
    // A rectangle without bends
    std::unique_ptr<Mask> rectangle (float left, float top, float right, float bottom, MaskMode mode = MaskModeAdd, int opacity = 100)
    {
        // The first corner comes again at the end, which closes the path with a fourth edge.
        const juce::Point<float> corners[] { { left, top }, { right, top }, { right, bottom }, { left, bottom }, { left, top } };
        auto mask = std::make_unique<Mask>();
        mask->mode = mode;
        mask->opacity = opacity;
        mask->points = { left, top };

        // Each edge adds three points: a handle on the corner it leaves, a handle on the corner it
        // reaches, and that corner. Handles on the corners keep the edge straight. With the start
        // this makes 13 points, or 26 numbers.
        for (int i = 1; i < 5; ++i)
            for (auto corner : { corners[i - 1], corners[i], corners[i] })
                mask->points.insert (mask->points.end(), { corner.x, corner.y });

        return mask;
    }

    // The alpha of a row after the masks; the layer's own is 200 everywhere.
    std::vector<int> row (std::vector<std::unique_ptr<Mask>> masks, float scale = 1)
    {
        // Owns the masks from here on and deletes them when the row has been read.
        juce::OwnedArray<Mask> list;

        for (auto& mask : masks)
            list.add (std::move (mask));

        Canvas canvas (6, 4), coverage;
        // 0xc8 is the alpha of 200, the rest a colour with three different parts, so that a
        // mixed-up channel would show.
        canvas.Fill (0xc8102030);
        ApplyMasksToCanvas (canvas, list, scale, scale, coverage);

        std::vector<int> alphas;

        for (int x = 0; x < 6; ++x)
        {
            // The second row, as a row has 6 pixels; the top edge of a mask is not involved.
            const auto pixel = canvas.getFrameBuffer()[6 + x];
            alphas.push_back ((int) (pixel >> 24));
            EXPECT_EQ (pixel & 0xffffff, 0x102030u);
        }

        return alphas;
    }

    // Masks can only be moved, which a braced list of a vector doesn't allow. The fold appends
    // them from left to right, and that order is the order of the masks.
    template <typename... Masks>
    std::vector<std::unique_ptr<Mask>> list (Masks... masks)
    {
        std::vector<std::unique_ptr<Mask>> all;
        (all.push_back (std::move (masks)), ...);
        return all;
    }

    using Row = std::vector<int>;
}

TEST (Masks, CutTheAlpha)
{
    auto inverted = rectangle (0, 0, 3, 4);
    inverted->inverted = true;

    EXPECT_EQ (row (list (rectangle (0, 0, 3, 4))), (Row { 200, 200, 200, 0, 0, 0 }));
    EXPECT_EQ (row (list (std::move (inverted))), (Row { 0, 0, 0, 200, 200, 200 }));
    EXPECT_EQ (row (list (rectangle (0, 0, 3, 4, MaskModeSubtract))), (Row { 0, 0, 0, 200, 200, 200 }));
    EXPECT_EQ (row (list (rectangle (0, 0, 3, 4, MaskModeAdd, 50))), (Row { 100, 100, 100, 0, 0, 0 }));

    // In the source's pixels, for a frame of half the size
    EXPECT_EQ (row (list (rectangle (0, 0, 6, 8)), 2), (Row { 200, 200, 200, 0, 0, 0 }));

    // One after the other; the second meets the first, not the layer's own alpha.
    EXPECT_EQ (row (list (rectangle (0, 0, 3, 4), rectangle (2, 0, 5, 4))), (Row { 200, 200, 200, 200, 200, 0 }));
    // Both cover only column 2, which drops out; columns 0, 1, 3 and 4 have one mask each and
    // stay.
    EXPECT_EQ (row (list (rectangle (0, 0, 3, 4), rectangle (2, 0, 5, 4, MaskModeDifference))), (Row { 200, 200, 0, 200, 200, 0 }));
    // Only column 2 is in both, and half of 200 is left there.
    EXPECT_EQ (row (list (rectangle (0, 0, 3, 4), rectangle (2, 0, 5, 4, MaskModeIntersect, 50))), (Row { 0, 0, 100, 0, 0, 0 }));
}

TEST (Masks, AreDrawnAnewWhenTheyChange)
{
    // One mask for all drawings. A new one each time would have nothing to remember.
    const auto mask = rectangle (0, 0, 10, 20);

    const auto alphaAt = [&] (int x, long width = 20)
    {
        Canvas canvas (width, 20);
        canvas.Fill (0xff000000);
        mask->render (canvas, true, 1, 1);
        // Looks at row 10 of 20, far from the upper and lower edge.
        return (int) (canvas.getFrameBuffer()[10 * width + x] >> 24);
    };

    EXPECT_EQ (alphaAt (11), 0);
    mask->featherX = 4;
    // Column 11 lies just outside the edge at 10; only the feather brings something there.
    EXPECT_GT (alphaAt (11), 20);
    mask->points = rectangle (15, 0, 20, 20)->points;
    mask->featherX = 0;
    // Column 5 was inside the old path, so an old drawing would still show 255.
    EXPECT_EQ (alphaAt (5), 0);
    EXPECT_EQ (alphaAt (16), 255);
    // Nothing about the mask has changed here, only the width of the canvas.
    EXPECT_EQ (alphaAt (16, 40), 255);
}
