/*
 * Changes or examines the alpha of whole canvases, held as 0xAARRGGBB words in rows without gaps.
 * The changing functions work in place and give eachPixel a function from one word to the next; it
 * computes the general result first and then picks the special cases, so divisors are kept above 0
 * even for clear pixels. The examining functions scan the words directly and check pointer and
 * size themselves.
 */
#include <rasterdeck/CanvasFunctions.h>
#include <rasterdeck/LookupTables.h>
#include <rasterdeck/NarrowChannels.h>

using namespace pixel;

void CanvasFunctions::PremultiplyData (uint32_t* pixels, long width, long height)
{
    eachPixel (pixels, width, height, [] (uint32_t p)
    {
        const auto a = alpha (p);
        // Shifting by 8 divides by 256, not 255: an alpha of 128 turns 200 into 100, but 255 would
        // turn 255 into 254. Opaque pixels are therefore passed on as they are.
        const auto scaled = mapColours (p, [a] (int c) { return c * a >> 8; });
        return a == 0 ? 0 : a == 255 ? p : scaled;
    });
}

void CanvasFunctions::UnPremultiply (uint32_t* pixels, long width, long height)
{
    eachPixel (pixels, width, height, [] (uint32_t p)
    {
        const auto a = alpha (p);
        const auto reciprocal = 1.0f / (float) larger (a, 1);
        // With an alpha of 128, 100 becomes 25500 / 128, about 199. A colour above its alpha would
        // exceed a byte and is held at 255.
        const auto scaled = mapColours (p, [=] (int c) { return smaller (255, quotient (c * 255, reciprocal)); });
        return a == 0 ? 0 : scaled;
    });
}

void CanvasFunctions::ChangeOpacity_32_LE (uint32_t* pixels, unsigned long count, unsigned char value)
{
    // 255 is left out because 255 * 255 >> 8 is 254 and would make opaque pixels slightly clear. A
    // value of 128 turns an alpha of 255 into 127; the colours stay.
    if (value != 255)
        eachPixel (pixels, (long) count, 1, [value] (uint32_t p) { return (p & 0xffffff) | (p >> 24) * value >> 8 << 24; });
}

void CanvasFunctions::RemoveColorMatting_32_LE (uint32_t* pixels, long width, long height, unsigned char red, unsigned char green,
                                                unsigned char blue)
{
    eachPixel (pixels, width, height, [=] (uint32_t p)
    {
        // Rounded: floor ((2 (255 c - m (255 - a)) + a) / 2a), which is negative only where the result is 0 anyway.
        const auto a = alpha (p);
        // Twice the alpha, as the rounded fraction has 2a below. With an alpha of 128 over a matte
        // of 255, 191 gives (2 * (48705 - 32385) + 128) / 256 = 128.
        const auto reciprocal = 1.0f / (float) larger (2 * a, 1);
        const auto freed = [=] (int c, int matte)
        {
            return smaller (255, quotient (larger (0, 2 * (255 * c - matte * (255 - a)) + a), reciprocal));
        };

        return a == 0 ? 0 : word (a, freed (pixel::red (p), red), freed (pixel::green (p), green), freed (pixel::blue (p), blue));
    });
}

void CanvasFunctions::ByteSwap (uint32_t* pixels, int width, int height)
{
    eachPixel (pixels, width, height, [] (uint32_t p) { return __builtin_bswap32 (p); });
}

//==============================================================================
bool CanvasFunctions::IsTransparent (const uint32_t* pixels, long width, long height)
{
    if (pixels == nullptr || width < 0 || height < 0)
        return false;

    const auto* end = pixels + width * height;
    // One pixel that isn't fully opaque is enough. A canvas of nothing but opaque black counts as
    // transparent too, and so does one without pixels.
    return std::any_of (pixels, end, [] (uint32_t p) { return p < 0xff000000; })
        || std::all_of (pixels, end, [] (uint32_t p) { return p == 0xff000000; });
}

void CanvasFunctions::GetVisibleBounds (const uint32_t* pixels, long width, long height, long& x, long& y, long& visibleWidth,
                                        long& visibleHeight)
{
    // The whole canvas is the answer when no pixel is visible or the arguments are unusable.
    x = y = 0;
    visibleWidth = width;
    visibleHeight = height;

    if (pixels == nullptr || width < 1 || height < 1)
        return;

    const auto visible = [] (uint32_t p) { return p > 0xffffff; };
    const auto* end = pixels + width * height;
    const auto* first = std::find_if (pixels, end, visible);
    if (first == end)
        return;

    const auto top = (first - pixels) / width;
    auto bottom = height;
    // Needs no lower limit, as the row `top` holds a visible pixel and ends the loop.
    while (std::none_of (pixels + (bottom - 1) * width, pixels + bottom * width, visible))
        --bottom;

    // Only what lies further out than the box found so far is looked at.
    auto left = width, right = 0L;
    for (auto row = top; row < bottom; ++row)
    {
        const auto* line = pixels + row * width;
        left = std::find_if (line, line + left, visible) - line;
        // `right` is one past the last visible column: with columns 3 to 6 visible, left is 3,
        // right 7 and the width 4. A row without a hit leaves both as they were.
        right = std::find_if (std::reverse_iterator (line + width), std::reverse_iterator (line + right), visible).base() - line;
    }

    x = left;
    y = top;
    visibleWidth = right - left;
    visibleHeight = bottom - top;
}

std::array<int, 256> CanvasFunctions::GenerateHistogram (const uint32_t* pixels, long width, long height, Channel channel)
{
    std::array<int, 256> counts {};
    const auto count = [&] (auto level)
    {
        // Without pixels all counts stay 0, as they do for a channel not listed below.
        if (pixels != nullptr && width > 0 && height > 0)
            std::for_each (pixels, pixels + width * height, [&] (uint32_t p) { ++counts[(size_t) level (p)]; });
    };

    switch (channel)
    {
        case Red:    count (red); break;
        case Green:  count (green); break;
        case Blue:   count (blue); break;
        case Alpha:  count (alpha); break;
        case RGB:    count ([] (uint32_t p) { return (int) (luminance::exact (p) + 0.5f); }); break;
        default:     break;
    }
    return counts;
}
