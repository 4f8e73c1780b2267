/*
 * Keeps a frame of pixels in an allocation that may be larger, and copies, fills, grows and crops
 * that frame. Sizes pass through pixelsIn, which turns unusable ones into 0; setFrameSize replaces
 * the memory when a frame doesn't fit, and useFrame sets the figures that follow from the size.
 * `_frameData` points into `memory`, so the two must change together.
 */
#include <rasterdeck/GrownSize.h>
#include <toolkit/Pixels.h>

namespace
{
    // 0 for a size that isn't one.
    size_t pixelsIn (long width, long height)
    {
        // With both sides below 2^30 the product stays below 2^60.
        constexpr long longest = 1 << 30;
        return width > 0 && height > 0 && width < longest && height < longest ? (size_t) width * (size_t) height : 0;
    }
}

Canvas::Canvas (long width, long height, short bitsPerPixel) : _bytesPerPixel (bitsPerPixel == 32 ? 4 : 3)
{
    memory = FrameMemory (pixelsIn (width, height));
    _frameData = memory.data();

    if (_frameData != nullptr)
    {
        _actualWidth = width;
        _actualHeight = height;
        useFrame (width, height);
    }
}

Canvas::Canvas (const uint32_t* pixels, int width, int height, short bitsPerPixel) : _bytesPerPixel (bitsPerPixel == 32 ? 4 : 3)
{
    if (pixels != nullptr && setFrameSize (width, height))
        std::copy_n (pixels, _numPixels, _frameData);
}

// Without memory for the copy, the new canvas stays at 0 x 0.
Canvas::Canvas (const Canvas& other)    { *this = other; }

Canvas::Canvas (Canvas&& other) noexcept    { swap (other); }

Canvas& Canvas::operator= (const Canvas& other)
{
    if (this != &other && setFrameSize (other._frameWidth, other._frameHeight))
    {
        inRows (1, _numPixels,
                [&] (long first, long end) { std::copy (other._frameData + first, other._frameData + end, _frameData + first); });
        _bytesPerPixel = other._bytesPerPixel;
        // Taken over too, because setFrameSize worked it out with the old bytes per pixel.
        _frameSize = other._frameSize;
        blend = other.blend;
    }
    return *this;
}

// A copy made here fits the larger allocation, so it can't run out of memory. After a swap, the
// other canvas holds this one's old frame.
Canvas& Canvas::operator= (Canvas&& other) noexcept
{
    // A borrowed canvas must go back as large as it came.
    if (other.memory.size() < memory.size())
        return *this = std::as_const (other);

    swap (other);
    return *this;
}

void Canvas::swap (Canvas& other)
{
    std::swap (memory, other.memory);
    std::swap (_frameData, other._frameData);
    std::swap (_frameWidth, other._frameWidth);
    std::swap (_frameHeight, other._frameHeight);
    std::swap (_actualWidth, other._actualWidth);
    std::swap (_actualHeight, other._actualHeight);
    std::swap (_numPixels, other._numPixels);
    std::swap (_frameSize, other._frameSize);
    std::swap (_bytesPerPixel, other._bytesPerPixel);
    std::swap (blend, other.blend);
}

void Canvas::useFrame (long width, long height)
{
    _frameWidth = width;
    _frameHeight = height;
    _numPixels = width * height;
    _frameSize = _numPixels * _bytesPerPixel;
}

bool Canvas::setFrameSize (long width, long height)
{
    const auto wanted = pixelsIn (width, height);

    if (wanted > memory.size())
    {
        // Fetched before the old memory is given up, so that a failure changes nothing. The old
        // pixels aren't carried over.
        auto larger = FrameMemory::scratch (wanted);
        if (larger.data() == nullptr)
            return false;

        memory = std::move (larger);
        _frameData = memory.data();
        _actualWidth = width;
        _actualHeight = height;
    }

    // An unusable size isn't a failure: it gives a frame of 0 x 0.
    if (wanted > 0)
        useFrame (width, height);
    else
        useFrame (0, 0);
    return true;
}

void Canvas::Fill (uint32_t word)
{
    if (_bytesPerPixel == 4)
        inRows (1, _numPixels, [=, this] (long first, long end) { std::fill (_frameData + first, _frameData + end, word); });
}

void Canvas::fromRaw (const uint32_t* pixels, long width, long height, short depth)
{
    if (depth == 32 && pixels != nullptr && setFrameSize (width, height))
        std::copy_n (pixels, _numPixels, _frameData);
}

bool Canvas::growBounds (long left, long top, long right, long bottom, bool drawBorder, int borderWidth, int borderOpacity,
                         uint32_t borderColour)
{
    if (_bytesPerPixel != 4)
        return true;

    // No side may take off more than the whole frame. At a width of 100, -150 on the left and 100
    // on the right would leave 50 columns, but the copy below would run from 150 back to 100.
    const auto width = _frameWidth + left + right, height = _frameHeight + top + bottom;
    if (std::min ({ left, right }) < -_frameWidth || std::min ({ top, bottom }) < -_frameHeight || width <= 0 || height <= 0)
        return false;

    if (! mayBecome (*this, width, height))
        return false;

    const Canvas old (*this);
    // A copy that found no memory has 0 pixels and is noticed here.
    if (old._numPixels != _numPixels || ! setFrameSize (width, height))
        return false;

    Fill (0);

    if (drawBorder)
    {
        // The percentage replaces the colour's own alpha: 50 becomes 50 * 255 / 100 = 127.
        const auto colour = (borderColour & 0xffffff) | (uint32_t) (juce::jlimit (0, 100, borderOpacity) * 255 / 100) << 24;
        // The whole rectangle is filled and the picture then copied over it, so its transparent
        // pixels show no border colour.
        const auto firstRow = std::max (0L, top - borderWidth), endRow = std::min (height, top + old._frameHeight + borderWidth);
        const auto first = std::max (0L, left - borderWidth), end = std::min (width, left + old._frameWidth + borderWidth);
        for (auto y = firstRow; y < endRow; ++y)
            std::fill (_frameData + y * width + first, _frameData + y * width + std::max (first, end), colour);
    }

    // With -10 on the left, column 10 moves to 0; with 5, column 0 moves to 5.
    const auto first = std::max (0L, -left), end = std::min (old._frameWidth, width - left);
    for (auto y = std::max (0L, -top); y < std::min (old._frameHeight, height - top); ++y)
        std::copy (old._frameData + y * old._frameWidth + first, old._frameData + y * old._frameWidth + end,
                   _frameData + (y + top) * width + left + first);
    return true;
}
