/*
 * Checks how WarpedPicture draws a picture into four freely placed corners, and how track mattes
 * change alpha. The reference, drawnPlainly, sends the same picture and corners through Anti-Grain
 * Geometry. Its counterpart, drawn, asks WarpedPicture for its bounds and assembles the frame from
 * strips. The reference returns premultiplied colours and drawn plain ones, so they have to be
 * brought to the same form before they are compared. Other tests need no reference, as their
 * outcome is known beforehand.
 */
#include "TestPictures.h"
#include <rasterdeck/WarpedPicture.h>

#include <agg2/agg_image_accessors.h>
#include <agg2/agg_pixfmt_rgba.h>
#include <agg2/agg_rasterizer_scanline_aa.h>
#include <agg2/agg_renderer_scanline.h>
#include <agg2/agg_scanline_u.h>
#include <agg2/agg_span_allocator.h>
#include <agg2/agg_span_image_filter_rgba.h>
#include <agg2/agg_span_interpolator_trans.h>
#include <agg2/agg_trans_perspective.h>

namespace
{
    constexpr int frameWidth = 200, frameHeight = 150, width = 90, height = 70;
    using Corners = WarpedPicture::Corners;

    // The same with the graphics library's own filter and renderer, which want premultiplied colours.
    test::Pixels drawnPlainly (test::Pixels picture, const Corners& corners, bool isBicubic)
    {
        using Format = agg::pixfmt_alpha_blend_rgba<agg::blender_rgba_pre<agg::rgba8, agg::order_bgra>, agg::rendering_buffer>;
        test::Pixels frame (frameWidth * frameHeight);
        // The picture was passed by value, so premultiplying in place leaves the caller's pixels
        // as they are.
        CanvasFunctions::PremultiplyData (picture.data(), width, height);

        // The buffers only refer to the pixels of frame and picture, and the row length is given
        // in bytes, four to a pixel. The objects below refer to one another in the same way, so
        // all of them have to live until the shape is rendered.
        agg::rendering_buffer target ((agg::int8u*) frame.data(), frameWidth, frameHeight, frameWidth * 4),
            source ((agg::int8u*) picture.data(), width, height, width * 4);
        Format targetFormat (target), sourceFormat (source);
        agg::renderer_base<Format> renderer (targetFormat);

        double quad[8];
        agg::rasterizer_scanline_aa<> shape;
        shape.clip_box (0, 0, frameWidth, frameHeight);
        for (size_t i = 0; i < 4; ++i)
        {
            quad[2 * i] = corners[i].x;
            quad[2 * i + 1] = corners[i].y;
            // The first corner starts the outline and the others extend it; the rasterizer closes
            // it by itself.
            i == 0 ? shape.move_to_d (corners[i].x, corners[i].y) : shape.line_to_d (corners[i].x, corners[i].y);
        }

        // This maps from the quadrilateral back to the picture's rectangle: for each pixel of the
        // frame the renderer asks which place in the picture it shows.
        agg::trans_perspective perspective (quad, 0, 0, width, height);
        agg::span_interpolator_trans<agg::trans_perspective, 8u> places (perspective);
        // Beyond its edge the picture goes on with the nearest edge pixel, so the filters don't
        // mix in transparent black there. The soft outline comes from the rasterizer's coverage
        // alone.
        agg::image_accessor_clone<Format> accessor (sourceFormat);
        agg::image_filter_lut linear (agg::image_filter_bilinear(), false), cubic (agg::image_filter_bicubic(), true);
        // In spite of its name this one is bilinear, mixing 2 x 2 pixels. The bicubic one reads
        // its weights from a table that was normalised, so that rounded weights still add up to
        // one.
        agg::span_image_filter_rgba_2x2<decltype (accessor), decltype (places)> nearest (accessor, places, linear);
        agg::span_image_filter_rgba<decltype (accessor), decltype (places)> wide (accessor, places, cubic);
        agg::span_allocator<agg::rgba8> allocator;
        agg::scanline_u8 line;
        if (isBicubic)
            agg::render_scanlines_aa (shape, line, renderer, allocator, wide);
        else
            agg::render_scanlines_aa (shape, line, renderer, allocator, nearest);
        return frame;
    }

    test::Pixels drawn (const test::Pixels& picture, const Corners& corners, FREE_IMAGE_FILTER filter = FILTER_BILINEAR, int rowsAtOnce = 7)
    {
        const WarpedPicture warped (picture.data(), width, height, corners, filter);
        const auto bounds = warped.boundsIn (frameWidth, frameHeight);
        test::Pixels frame (frameWidth * frameHeight), area;

        // Drawing in strips of a few rows shows whether the outcome depends on where an area
        // begins. The last strip may be shorter.
        for (int y = bounds.getY(); y < bounds.getBottom(); y += rowsAtOnce)
        {
            const auto rows = bounds.withY (y).withBottom (std::min (bounds.getBottom(), y + rowsAtOnce));
            // The filling is no expected colour, so a pixel that draw leaves unwritten stands out.
            // Outside the bounds the frame keeps its zeros.
            area.assign ((size_t) (rows.getWidth() * rows.getHeight()), 0x12345678);
            warped.draw (area.data(), rows);
            for (int row = 0; row < rows.getHeight(); ++row)
                std::copy_n (area.begin() + row * rows.getWidth(), rows.getWidth(), frame.begin() + (y + row) * frameWidth + rows.getX());
        }
        return frame;
    }

    // Upper left, upper right, lower right, lower left: the order in which the corners of the
    // picture itself are assigned.
    Corners corners (double x, double y, double w, double h)    { return { { { x, y }, { x + w, y }, { x + w, y + h }, { x, y + h } } }; }
}

TEST (WarpedPicture, IsWhatTheGraphicsLibraryDraws)
{
    const auto picture = test::randomPixels (width * height, 3);
    const std::pair<const char*, Corners> cases[]
    {
        { "moved by half a pixel", corners (20.5, 10.25, width, height) },
        { "enlarged",              corners (-30, 5, 250, 130) },
        { "reduced",               corners (10, 10, 40.3, 30.7) },
        { "turned",                { { { 60, 5 }, { 150, 60 }, { 110, 140 }, { 12, 80 } } } },
        { "turned by 90 degrees",  { { { 120, 20 }, { 120, 110 }, { 50, 110 }, { 50, 20 } } } },
        { "mirrored",              { { { 150, 20 }, { 40, 20 }, { 40, 120 }, { 150, 120 } } } },
        { "in perspective",        { { { 20, 40 }, { 190, 5 }, { 180, 145 }, { 30, 90 } } } },
        { "much larger",           { { { -2000, -900 }, { 1500, -1200 }, { 1900, 1300 }, { -1500, 1600 } } } }
    };

    for (auto isBicubic : { false, true })
    for (auto& [name, place] : cases)
    {
        auto found = drawn (picture, place, isBicubic ? FILTER_BICUBIC : FILTER_BILINEAR);
        const auto wanted = drawnPlainly (picture, place, isBicubic);
        // Makes sure that the reference has drawn something; two empty frames would agree as well.
        EXPECT_NE (std::count (wanted.begin(), wanted.end(), 0u), frameWidth * frameHeight) << name;
        // Premultiplied, the colours of nearly transparent pixels count for little, where plain
        // ones could differ widely through rounding alone.
        CanvasFunctions::PremultiplyData (found.data(), frameWidth, frameHeight);

        int most = 0;
        for (size_t i = 0; i < found.size(); ++i)
            for (int shift : { 0, 8, 16, 24 })
                most = std::max (most, std::abs ((int) (found[i] >> shift & 255) - (int) (wanted[i] >> shift & 255)));
        // Two levels are allowed, since both sides round their places and weights on their own.
        EXPECT_LE (most, 2) << name;
    }
}

TEST (WarpedPicture, KeepsThePixelsOfAnUntouchedPicture)
{
    const auto picture = test::randomPixels (width * height, 4);

    // One place lies within the frame, the other two reach over its edges, so clipping is covered
    // as well.
    for (auto [x, y] : { std::pair { 10, 20 }, { -30, -10 }, { 150, 100 } })
    {
        // A shift of 0.004 pixels is to count as none: the pixels must come through unfiltered.
        const auto frame = drawn (picture, corners (x + 0.004, y - 0.004, width, height));
        for (int row = 0; row < frameHeight; ++row)
            for (int column = 0; column < frameWidth; ++column)
            {
                const auto px = column - x, py = row - y;
                const auto inside = px >= 0 && py >= 0 && px < width && py < height;
                // Exact equality also covers the colours of transparent pixels, which would be
                // lost if they were premultiplied and divided again.
                ASSERT_EQ (frame[(size_t) (row * frameWidth + column)], inside ? picture[(size_t) (py * width + px)] : 0);
            }
    }
}

TEST (WarpedPicture, FiltersKeepOpaquePicturesOpaque)
{
    test::Pixels picture (width * height, 0xff804020);

    for (auto filter : { FILTER_BOX, FILTER_BICUBIC, FILTER_BILINEAR, FILTER_BSPLINE, FILTER_CATMULLROM, FILTER_LANCZOS3 })
    {
        const auto frame = drawn (picture, { { { 40, 12 }, { 160, 40 }, { 130, 140 }, { 20, 100 } } }, filter);
        // (90, 75) lies well inside the shape. Filter weights that didn't add up to one would
        // change its alpha or colour, even in a picture of a single colour.
        EXPECT_EQ (frame[75 * frameWidth + 90], 0xff804020) << filter;
        EXPECT_EQ (frame[0], 0u);
    }
}

TEST (WarpedPicture, SeenEdgeOnThereIsNothing)
{
    const test::Pixels picture (width * height, ~0u);
    // All corners share x = 50, so the shape has no area and no way back from frame to picture
    // exists. The bounds have to be empty, which leaves drawn nothing to loop over.
    const WarpedPicture warped (picture.data(), width, height, { { { 50, 10 }, { 50, 10 }, { 50, 90 }, { 50, 90 } } });
    EXPECT_TRUE (warped.boundsIn (frameWidth, frameHeight).isEmpty());
}

TEST (TrackMattes, MultiplyTheAlpha)
{
    // A grey matte of three quarters at half opacity
    constexpr uint32_t matte = 0xbf808080;
    // The matte's alpha is 191 / 255 = 0.749, its grey 128 / 255 = 0.502, and the opacity halves
    // either. From 200 that leaves 200 * 0.749 * 0.5 = 75 by alpha and 200 * 0.749 * 0.502 * 0.5 =
    // 38 by luma. Inverting comes after the opacity: 200 * (1 - 0.3745) = 125 and 200 * (1 -
    // 0.188) = 162.
    const std::pair<BlendMode, int> cases[] { { TrackMatteAlpha, 75 }, { TrackMatteAlphaInverted, 125 }, { TrackMatteLuma, 38 },
                                              { TrackMatteLumaInverted, 162 }, { NoTrackMatte, 200 } };

    for (auto [mode, alpha] : cases)
    {
        uint32_t pixel = 0xc8102030;
        CanvasFunctions::TrackMatte_32_LE (&pixel, 1, 1, &matte, mode, 50);
        EXPECT_EQ (pixel & 0xffffff, 0x102030u);
        EXPECT_NEAR ((int) (pixel >> 24), alpha, 1) << mode;
    }
}
