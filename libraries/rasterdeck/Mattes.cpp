/*
 * Rewrites single channels of a picture, mostly its alpha, from its own channels or from a second
 * picture. Each function settles its options once, builds a formula that takes whole pixel words,
 * and hands it to a loop over pixels or rows. The general matte function first works out where the
 * two pictures overlap, and the function that sets up to four channels calls it once for each. The
 * track mattes and masks choose a rule by mode and share one wrapper that puts the new alpha back
 * above the untouched colours. These two take a second picture of the same size as the first.
 */
#include <rasterdeck/CanvasFunctions.h>
#include <rasterdeck/ChannelValue.h>
#include <rasterdeck/LookupTables.h>
#include <rasterdeck/NarrowChannels.h>
#include <toolkit/WorkMemory.h>

using namespace pixel;

void CanvasFunctions::ShiftChannels_32_LE (uint32_t* pixels, long width, long height,
                                           ChannelType forAlpha, ChannelType forRed, ChannelType forGreen, ChannelType forBlue)
{
    // The four readers all see the same old word p, so channels can be swapped without a temporary
    // picture.
    const ChannelValue a (forAlpha), r (forRed), g (forGreen), b (forBlue);
    eachPixel (pixels, width, height, [=] (uint32_t p) { return word (a.of (p), r.of (p), g.of (p), b.of (p)); });
}

namespace
{
    // One direction of a matte's place on a picture.
    struct Span
    {
        long start, matteStart, length;

        Span (long size, long matteSize, bool centre, long at, long matteAt)
        {
            // A positive margin is where a smaller matte starts on the picture, a negative one how
            // much of a larger matte is cut off. Size 100 with a matte of 40 gives start 30 and
            // matteStart 0; size 40 with a matte of 100 gives 0 and 30.
            const auto margin = size / 2 - matteSize / 2;
            start = centre ? std::max (0L, margin) : at;
            matteStart = centre ? std::max (0L, -margin) : matteAt;

            // Clipped at the beginning of either picture, then at the end.
            const auto skipped = std::max ({ 0L, -start, -matteStart });
            // Both starts move together, so the same matte pixel stays on the same picture pixel.
            // A matte of 40 placed at -10 starts at 0 with its pixel 10, and 30 pixels are left.
            // Without any overlap the length is zero or negative, which the caller checks.
            start += skipped;
            matteStart += skipped;
            length = std::min (size - start, matteSize - matteStart);
        }
    };

    // The bits of a pixel word that a target covers. Any other target gives 0, and then the
    // formulas below leave the pixels as they were.
    uint32_t bytesOf (Channel target)
    {
        switch (target)
        {
            case Alpha:  return 0xff000000;
            case Red:    return 0xff0000;
            case Green:  return 0xff00;
            case Blue:   return 0xff;
            case RGB:    return 0xffffff;
            default:     return 0;
        }
    }
}

void CanvasFunctions::SetMatte_32_LE (uint32_t* pixels, long width, long height, const uint32_t* matte, long matteWidth, long matteHeight,
                                      ChannelType source, bool invert, bool premultiply, bool composite, Channel target,
                                      bool centre, long x, long y, long matteX, long matteY)
{
    const Span columns (width, matteWidth, centre, x, matteX), rows (height, matteHeight, centre, y, matteY);
    // When the matte misses the picture, nothing is changed, not even the area that is otherwise
    // cleared outside the matte.
    if (pixels == nullptr || matte == nullptr || width < 1 || height < 1 || columns.length <= 0 || rows.length <= 0)
        return;

    FrameMemory copy;
    // If the two memory ranges overlap, writing pixels would change matte pixels that are still to
    // be read, so the matte is copied first. The copy is declared outside the block because matte
    // points into it until the last row is done.
    if (matte < pixels + width * height && pixels < matte + matteWidth * matteHeight)
    {
        copy = WorkMemory::copy (matte, (size_t) (matteWidth * matteHeight));
        matte = copy.data();
    }

    const auto bytes = bytesOf (target);
    // Outside the matte its value counts as 0, so the target is cleared there. Inverted mattes and
    // the RGB target leave the outside alone.
    const auto clearsOutside = ! invert && target != RGB;
    const ChannelValue value (source);
    const auto weighted = premultiply && source >= RedChannel && source <= LuminanceChannel && source != AlphaChannel;

    const auto formula = [=] (uint32_t p, uint32_t m)
    {
        // The order matters: inverting after the weighting turns transparent matte pixels into
        // 255, and the picture's own alpha is applied last, read from p before it is replaced. The
        // shift divides by 256, so 255 times 255 gives 254.
        auto v = value.of (m);
        v = weighted ? v * alpha (m) >> 8 : v;
        v = invert ? 255 - v : v;
        v = composite ? v * alpha (p) >> 8 : v;
        // The multiplication repeats v in all four bytes and the mask picks the wanted ones: 0x80
        // for Green becomes 0x8000.
        return (p & ~bytes) | ((uint32_t) v * 0x01010101u & bytes);
    };

    inRows (width, height, [&] (long first, long end)
    {
        for (auto row = first; row < end; ++row)
        {
            auto* line = pixels + row * width;
            const auto inside = row >= rows.start && row < rows.start + rows.length;
            // A row outside the matte has left and right at width, so the first clearing loop
            // takes the whole line and the second one gets a length of 0.
            const auto left = inside ? columns.start : width, right = inside ? columns.start + columns.length : width;

            if (clearsOutside)
            {
                const auto clear = [bytes] (uint32_t p) { return p & ~bytes; };
                PixelLoop<decltype (clear)>::run (line, left, clear);
                PixelLoop<decltype (clear)>::run (line + right, width - right, clear);
            }
            if (inside)
                PixelLoop<decltype (formula)>::run (line + left,
                                                    matte + (row - rows.start + rows.matteStart) * matteWidth + columns.matteStart,
                                                    right - left, formula);
        }
    });
}

void CanvasFunctions::SetChannels_32_LE (uint32_t* pixels, long width, long height, SetChannelArg& arg)
{
    const auto set = [=] (bool wanted, ChannelType source, const uint32_t* image, long imageWidth, long imageHeight, Channel target)
    {
        if (wanted)
            SetMatte_32_LE (pixels, width, height, image, imageWidth, imageHeight, source, false, false, false, target, true, 0, 0, 0, 0);
    };
    // The calls run one after another. If one of the images is the picture itself, a later call
    // reads what the earlier ones have written. A missing image is passed over by SetMatte_32_LE.
    set (arg.setAlphaChannel, arg.channelForAlpha, arg.layerAlphaImage, arg.layerAlphaWidth, arg.layerAlphaHeight, Alpha);
    set (arg.setRedChannel, arg.channelForRed, arg.layerRedImage, arg.layerRedWidth, arg.layerRedHeight, Red);
    set (arg.setGreenChannel, arg.channelForGreen, arg.layerGreenImage, arg.layerGreenWidth, arg.layerGreenHeight, Green);
    set (arg.setBlueChannel, arg.channelForBlue, arg.layerBlueImage, arg.layerBlueWidth, arg.layerBlueHeight, Blue);
}

void CanvasFunctions::SetMatteAlphaInverted (uint32_t* pixels, long width, long height, const uint32_t* matte, long matteWidth,
                                             long matteHeight, int opacity)
{
    // Both pictures are aligned at their top left corners, and pixels beyond the common area keep
    // their alpha.
    const auto columns = std::min (width, matteWidth), common = std::min (height, matteHeight);
    if (pixels == nullptr || matte == nullptr || columns < 1 || common < 1)
        return;

    const auto formula = [opacity = percentage (opacity)] (uint32_t p, uint32_t m)
    {
        // An alpha of 200 under an opaque matte pixel at 50 percent becomes 200 * (255 - 128) >> 8
        // = 99.
        return (p & 0xffffff) | (uint32_t) (alpha (p) * (255 - alphaAt (alpha (m), opacity)) >> 8) << 24;
    };
    inRows (columns, common, [=] (long first, long end)
    {
        for (auto row = first; row < end; ++row)
            PixelLoop<decltype (formula)>::run (pixels + row * width, matte + row * matteWidth, columns, formula);
    });
}

void CanvasFunctions::TrackMatte_32_LE (uint32_t* pixels, long width, long height, const uint32_t* matte, BlendMode mode, int opacity)
{
    // Takes the rule as a template argument, so the mode is decided once for the picture and not
    // again for each pixel. The rule returns how much of the alpha stays, from 0 to 255.
    const auto apply = [=] (auto rule)
    {
        eachPixel (pixels, matte, width, height, [=, opacity = percentage (opacity)] (uint32_t p, uint32_t m)
        {
            return (p & 0xffffff) | (uint32_t) over255 (alpha (p) * rule (m, alphaAt (alpha (m), opacity)) + 127) << 24;
        });
    };
    // Luminance counts only as far as the matte is visible. White at alpha 128 gives 128, and the
    // inverted mode then keeps 127; a transparent matte pixel keeps everything there.
    const auto brightness = [] (uint32_t m, int visible) { return over255 (luminance::whole (m) * visible + 127); };

    switch (mode)
    {
        case TrackMatteAlpha:           return apply ([] (uint32_t, int visible) { return visible; });
        case TrackMatteAlphaInverted:   return apply ([] (uint32_t, int visible) { return 255 - visible; });
        case TrackMatteLuma:            return apply (brightness);
        case TrackMatteLumaInverted:    return apply ([=] (uint32_t m, int visible) { return 255 - brightness (m, visible); });
        default:                        return;
    }
}

//==============================================================================
void CanvasFunctions::ApplyMask_32_LE (uint32_t* pixels, long width, long height, const uint32_t* maskPixels,
                                       MaskMode mode, int opacity, bool first, bool inverted)
{
    opacity = percentage (opacity);

    // Combines alpha a and coverage m; part (x) is what x leaves of the alpha.
    const auto apply = [=] (auto rule)
    {
        eachPixel (pixels, maskPixels, width, height, [=] (uint32_t p, uint32_t maskPixel)
        {
            const auto a = alpha (p), m = inverted ? 255 - alpha (maskPixel) : alpha (maskPixel);
            // Coverage and opacity are divided out in one step, 255 * 100 = 25500, with half of it
            // added for rounding. The product stays below 6.6 million and fits easily into an int.
            const auto part = [=] (int x) { return (int) ((uint32_t) (a * x * opacity + 12750) / 25500); };
            return (p & 0xffffff) | (uint32_t) rule (a, m, alphaAt (m, opacity), part) << 24;
        });
    };

    const auto remainder = [] (int, int m, int, auto part)    { return part (m); };

    if (mode == MaskModeNONE)
        return;
    // Has to come before the test for the first mask, which would otherwise turn a subtraction
    // into an intersection. Where the coverage is 0, later masks leave the alpha alone, while a
    // first one still applies the opacity: 200 at 50 percent becomes 100.
    if (mode == MaskModeSubtract)
        return apply ([first] (int a, int m, int, auto part) { return m == 0 && ! first ? a : part (255 - m); });
    // A first mask has nothing to be combined with, so it cuts the layer's own alpha. Adding it to
    // an opaque layer would leave 255 everywhere and hide nothing.
    if (first || mode == MaskModeIntersect)
        return apply (remainder);

    switch (mode)
    {
        // The limit is needed because the shift divides by 256: two values of 255 give 255 + 255 -
        // 254 = 256, which would spill out of the alpha byte.
        case MaskModeAdd:         return apply ([] (int a, int, int m, auto) { return smaller (255, a + m - (a * m >> 8)); });
        case MaskModeLighten:     return apply ([] (int a, int, int m, auto) { return larger (a, m); });
        case MaskModeDarken:      return apply ([] (int a, int, int m, auto) { return smaller (a, m); });
        case MaskModeDifference:  return apply ([] (int a, int, int m, auto) { return larger (a, m) - smaller (a, m); });
        default:                  return;
    }
}
