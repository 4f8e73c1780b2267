/*
 * Blurs pictures in place and sharpens them into a separate target. BoxBlur and FastBlur share
 * `blur`, which limits the radii, decides whether alpha has to be computed and runs a BoxFilter
 * along the rows and then down the columns. AlphaBlur and ChannelBlur instead copy single channels
 * into a ChannelPlane, blur that and merge the result back into the pixels. UnsharpenMask only
 * converts its parameters and passes the work to edgecrisp.
 */
#include <edgecrisp/UnsharpMask.h>
#include <rasterdeck/CanvasFunctions.h>
#include <rasterdeck/ChannelPlane.h>
#include <rasterdeck/NarrowChannels.h>

using namespace pixel;

namespace
{
    // The two directions use copies of one filter that differ only in radius. At least one radius
    // must be positive, which `blur` makes sure of.
    template <int channels>
    void blurWeighted (uint32_t* pixels, long width, long height, BoxFilter filter, long horizontalRadius, long verticalRadius)
    {
        using Words = BoxFilter::Words<channels>;
        using Weighted = BoxFilter::Weighted<channels>;
        auto along = filter, down = filter;
        along.radius = horizontalRadius;
        down.radius = verticalRadius;

        // With one direction to do, the filter works straight on the picture and needs no scratch
        // memory.
        if (verticalRadius <= 0)
            return along.run<Words, Words> (pixels, pixels, width, height, true);
        if (horizontalRadius <= 0)
            return down.run<Words, Words> (pixels, pixels, width, height, false);

        // Room for one uint64_t per pixel. The second run starts from this wider form instead of
        // from 32-bit pixels, and `between` has to live until it has finished.
        const auto between = FrameMemory::scratch ((size_t) (2 * width * height));
        auto* weighted = (uint64_t*) between.data();
        along.run<Words, Weighted> (pixels, weighted, width, height, true);
        down.run<Weighted, Words> (weighted, pixels, width, height, false);
    }

    void blur (uint32_t* pixels, long width, long height, int passes, bool repeatEdgePixels, long horizontalRadius, long verticalRadius)
    {
        // A radius can't exceed the distance to the far edge. A picture one pixel wide gets radius
        // 0 and so no blur along its rows.
        horizontalRadius = std::min (horizontalRadius, width - 1);
        verticalRadius = std::min (verticalRadius, height - 1);
        if (pixels == nullptr || width < 1 || height < 1 || (horizontalRadius <= 0 && verticalRadius <= 0))
            return;

        const BoxFilter filter { .passes = passes, .edges = repeatEdgePixels ? BoxFilter::Edges::repeated : BoxFilter::Edges::fading };
        // With repeated edges, every average over an opaque picture takes in opaque pixels only,
        // so alpha stays 255 and three channels are enough. The picture is scanned only if the
        // edges are repeated.
        if (repeatEdgePixels && isOpaque (pixels, width, height))
            blurWeighted<3> (pixels, width, height, filter, horizontalRadius, verticalRadius);
        else
            blurWeighted<4> (pixels, width, height, filter, horizontalRadius, verticalRadius);
    }
}

void CanvasFunctions::BoxBlur_32_LE (uint32_t* pixels, long width, long height, bool repeatEdgePixels, int horizontalRadius, int verticalRadius)
{
    blur (pixels, width, height, 1, repeatEdgePixels, horizontalRadius, verticalRadius);
}

// Three passes of a box come close to a Gaussian blur; BoxBlur_32_LE makes one.
void CanvasFunctions::FastBlur_32_LE (uint32_t* pixels, long width, long height, bool repeatEdgePixels, int horizontalRadius, int verticalRadius)
{
    blur (pixels, width, height, 3, repeatEdgePixels, horizontalRadius, verticalRadius);
}

void CanvasFunctions::AlphaBlur_32_LE (uint32_t* pixels, long width, long height, int rx, int ry)
{
    if (pixels == nullptr || width < 1 || height < 1)
        return;

    ChannelPlane blurred (width, height);
    blurred.readFrom (pixels, alpha);
    blurred.blur ({ .rounds = false }, rx, ry);

    // What was visible keeps as much colour as it had.
    blurred.writeTo (pixels, [] (uint32_t p, int a)
    {
        // Colour times alpha is held constant: if alpha falls from 200 to 100, a channel of 50
        // becomes about 100, while one of 200 would need 400 and stops at 255.
        const auto reciprocal = 1.0f / (float) larger (a, 1);
        const auto scaled = mapColours (p, [=] (int c) { return smaller (255, quotient (c * alpha (p), reciprocal)); });
        // Where the new alpha is 0 the old colour is kept, as there is nothing to scale it by.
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
        // A channel without a radius stays exactly as it is and costs no plane.
        if (horizontalRadius <= 0 && verticalRadius <= 0)
            return;

        ChannelPlane channel (width, height);
        channel.readFrom (pixels, [shift] (uint32_t p) { return p >> shift & 255; });
        channel.blur (filter, horizontalRadius, verticalRadius);
        // Replaces one byte and keeps the other three. The channels don't influence each other,
        // and colours aren't rescaled when alpha changes, so the order of the four calls below
        // doesn't matter.
        channel.writeTo (pixels, [shift] (uint32_t p, int c) { return (p & ~(255u << shift)) | (uint32_t) c << shift; });
    };
    blur (24, arg.hAlphaAmount, arg.vAlphaAmount);
    blur (16, arg.hRedAmount, arg.vRedAmount);
    blur (8, arg.hGreenAmount, arg.vGreenAmount);
    blur (0, arg.hBlueAmount, arg.vBlueAmount);
}

void CanvasFunctions::UnsharpenMask (const uint32_t* source, unsigned long width, unsigned long height, uint32_t* target, unsigned long targetWidth,
                                     unsigned long targetHeight, double radius, int threshold, int amount)
{
    // Pictures of different sizes leave the target untouched. The threshold is passed on reversed,
    // so 0 becomes 255, and the amount is scaled so that 100 becomes 256 and 50 becomes 128.
    if (source != nullptr && target != nullptr && width == targetWidth && height == targetHeight)
        edgecrisp::UnsharpMask (source, target, (long) width, (long) height, radius, radius, std::clamp (255 - threshold, 0, 255),
                                (int) std::floor (amount * 2.56 + 0.5));
}
