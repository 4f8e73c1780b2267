/*
 * Blurs and sharpens pictures in place or into a target of equal size. The plain blurs pass whole
 * pixels to a box filter, while the others lift one channel into a plane of its own, blur it and
 * merge it back. As the picture isn't touched until the merge, its formula can still read the old
 * pixel.
 */
#include <edgecrisp/UnsharpMask.h>
#include <rasterdeck/CanvasFunctions.h>
#include <rasterdeck/ChannelPlane.h>
#include <rasterdeck/NarrowChannels.h>

using namespace pixel;

static BoxFilter boxFilter (int passes, bool repeatEdgePixels)
{
    return { .passes = passes, .edges = repeatEdgePixels ? BoxFilter::Edges::repeated : BoxFilter::Edges::fading };
}

void CanvasFunctions::BoxBlur_32_LE (uint32_t* pixels, long width, long height, bool repeatEdgePixels, int horizontalRadius,
                                     int verticalRadius)
{
    boxFilter (1, repeatEdgePixels).blur (pixels, width, height, horizontalRadius, verticalRadius);
}

void CanvasFunctions::FastBlur_32_LE (uint32_t* pixels, long width, long height, bool repeatEdgePixels, int horizontalRadius,
                                      int verticalRadius)
{
    // Three box passes in a row come close to a Gaussian curve.
    boxFilter (3, repeatEdgePixels).blur (pixels, width, height, horizontalRadius, verticalRadius);
}

void CanvasFunctions::AlphaBlur_32_LE (uint32_t* pixels, long width, long height, int rx, int ry)
{
    if (pixels == nullptr || width < 1 || height < 1)
        return;

    ChannelPlane blurred (width, height);
    blurred.readFrom (pixels, [] (uint32_t p) { return alpha (p); });
    blurred.blur ({ .rounds = false }, rx, ry);

    // What was visible keeps as much colour as it had.
    blurred.writeTo (pixels, [] (uint32_t p, int a)
    {
        // Both outcomes are computed before one is chosen, so a new alpha of 0 must not divide by
        // zero.
        const auto reciprocal = 1.0f / (float) larger (a, 1);
        // Colour 100 at alpha 200 becomes 80 when the alpha rises to 250, and 200 when it falls to
        // 100. At 50 it would need 400 and stops at 255.
        const auto scaled = mapColours (p, [=] (int c) { return smaller (255, quotient (c * alpha (p), reciprocal)); });
        return ((a == 0 ? p : scaled) & 0xffffff) | (uint32_t) a << 24;
    });
}

void CanvasFunctions::ChannelBlur_32_LE (uint32_t* pixels, long width, long height, ChannelBlurArg& arg)
{
    if (pixels == nullptr || width < 1 || height < 1)
        return;

    const BoxFilter filter { .passes = 3, .edges = arg.repeatEdgePixels ? BoxFilter::Edges::repeated : BoxFilter::Edges::empty };
    const auto blur = [=] (int shift, int horizontalRadius, int verticalRadius)
    {
        // With neither radius set the channel is left as it is, and no plane is allocated.
        if (horizontalRadius <= 0 && verticalRadius <= 0)
            return;

        ChannelPlane channel (width, height);
        channel.readFrom (pixels, [shift] (uint32_t p) { return p >> shift & 255; });
        channel.blur (filter, horizontalRadius, verticalRadius);
        // Clears only the channel's own byte before the new value goes in, so the four blurs don't
        // depend on each other's order.
        channel.writeTo (pixels, [shift] (uint32_t p, int c) { return (p & ~(255u << shift)) | (uint32_t) c << shift; });
    };
    blur (24, arg.hAlphaAmount, arg.vAlphaAmount);
    blur (16, arg.hRedAmount, arg.vRedAmount);
    blur (8, arg.hGreenAmount, arg.vGreenAmount);
    blur (0, arg.hBlueAmount, arg.vBlueAmount);
}

void CanvasFunctions::UnsharpenMask (const uint32_t* source, unsigned long width, unsigned long height, uint32_t* target,
                                     unsigned long targetWidth,
                                     unsigned long targetHeight, double radius, int threshold, int amount)
{
    // Pictures of different sizes leave the target untouched. The threshold is turned round, 10
    // becoming 245, and an amount of 100 becomes 256.
    if (source != nullptr && target != nullptr && width == targetWidth && height == targetHeight)
        edgecrisp::UnsharpMask (source, target, (long) width, (long) height, radius, radius, std::clamp (255 - threshold, 0, 255),
                                (int) std::floor (amount * 2.56 + 0.5));
}
