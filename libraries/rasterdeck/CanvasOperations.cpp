// The kernels as operations of the frame.
#include <rasterdeck/GrownSize.h>
#include <toolkit/Pixels.h>

using namespace CanvasFunctions;

// run calls a kernel with the frame's pixels, width and height first and then the arguments listed
// after it, so a kernel used here must take its parameters in that order.
void Canvas::Premultiply()                                  { run (PremultiplyData); }
void Canvas::unPremultiply()                                { run (UnPremultiply); }
void Canvas::removeColorMatting (unsigned char r, unsigned char g, unsigned char b)    { run (RemoveColorMatting_32_LE, r, g, b); }
void Canvas::setChannels (SetChannelArg& arg)               { run (SetChannels_32_LE, arg); }
void Canvas::offset (long dx, long dy)                      { run (Offset_32_LE, dx, dy); }
void Canvas::invert (Channel channel)                       { run (Invert_32_LE, channel); }
void Canvas::colorize (unsigned char r, unsigned char g, unsigned char b)    { run (Colorize_32_LE, r, g, b); }
void Canvas::tint (const uint32_t* table, int amount)       { run (Tint_32_LE, table, amount); }
void Canvas::ccToner (const uint32_t* table)                { run (CCToner_32_LE, table); }
void Canvas::dropShadow (DropShadowArg& arg)                { run (DropShadow_32_LE, arg); }
void Canvas::innerShadow (DropShadowArg& arg)               { run (InnerShadow_32_LE, arg); }

void Canvas::changeOpacity (unsigned char value)
{
    run ([=] (uint32_t* pixels, long width, long height) { ChangeOpacity_32_LE (pixels, (unsigned long) (width * height), value); });
}

void Canvas::ColourReplace (uint32_t colour)
{
    run ([=] (uint32_t* pixels, long width, long height) { ColourReplace_32_LE (pixels, (unsigned long) (width * height), colour); });
}

void Canvas::straightAlpha()
{
    // A word above 0xffffff has an alpha other than 0 and stays as it is. A pixel with alpha 0
    // becomes 0 as a whole, so no colour is left in it: 0x00ff8040 becomes 0, 0x01ff8040 stays.
    run ([] (auto... frame) { eachPixel (frame..., [] (uint32_t p) { return p > 0xffffff ? p : 0; }); });
}

void Canvas::clearRGB()
{
    // The alpha is copied into all three colours and the pixel made opaque: 0x80123456 becomes
    // 0xff808080. The factor repeats a byte three times without a carry, since 255 * 0x010101 is
    // 0xffffff.
    run ([] (auto... frame) { eachPixel (frame..., [] (uint32_t p) { return 0xff000000 | (p >> 24) * 0x010101; }); });
}

void Canvas::setOpacity (unsigned char value)
{
    run ([=] (auto... frame) { eachPixel (frame..., [=] (uint32_t p) { return (p & 0xffffff) | (uint32_t) value << 24; }); });
}

void Canvas::shiftChannels (ChannelType forAlpha, ChannelType forRed, ChannelType forGreen, ChannelType forBlue)
{
    run (ShiftChannels_32_LE, forAlpha, forRed, forGreen, forBlue);
}

void Canvas::applyMask (const uint32_t* mask, MaskMode mode, int opacity, bool first, bool inverted)
{
    run (ApplyMask_32_LE, mask, mode, opacity, first, inverted);
}

void Canvas::setMatte (const Canvas* matte, ChannelType source, bool invert, bool premultiply, bool composite, Channel target,
                       bool centre, long x, long y, long matteX, long matteY)
{
    if (matte != nullptr)
        run (SetMatte_32_LE, matte->_frameData, matte->_frameWidth, matte->_frameHeight, source, invert, premultiply, composite, target,
             centre, x, y, matteX, matteY);
}

void Canvas::displacementMap (const Canvas* map, ChannelType horizontal, int hMax, ChannelType vertical, int vMax, bool wrap)
{
    if (map != nullptr)
        run (DisplacementMap_32_LE, map->_frameData, map->_frameWidth, map->_frameHeight, horizontal, hMax, vertical, vMax, wrap);
}

void Canvas::adjustBrightnessContrast (short brightness, short contrast, Channel channel)
{
    run (AdjustBrightnessContrast_32_LE, brightness, contrast, channel);
}

void Canvas::hsvColorize (long hue, long saturation, long lightness, bool colorize, ChannelControl range)
{
    run (HSVColorize_32_LE, hue, saturation, lightness, colorize, range);
}

void Canvas::fastBlur (bool repeatEdgePixels, int horizontalRadius, int verticalRadius)
{
    run (FastBlur_32_LE, repeatEdgePixels, horizontalRadius, verticalRadius);
}

void Canvas::UnsharpenMask (uint32_t* target, unsigned long width, unsigned long height, double radius, int threshold, int amount)
{
    // The namespace has to be named, since within this method the bare name finds
    // Canvas::UnsharpenMask itself and not the kernel.
    run (CanvasFunctions::UnsharpenMask, target, width, height, radius, threshold, amount);
}

//==============================================================================
void Canvas::SetBlendMode (BlendMode mode)    { SetBlendMode_32_LE (mode, blend); }

void Canvas::Blend (const Canvas* source, int opacity)
{
    // Uses the function that SetBlendMode last put into blend, so a change of mode has to come
    // before this call. BlendNormal does not depend on it.
    if (source != nullptr)
        run (blend, source->_frameData, opacity, source->_frameWidth, source->_frameHeight, 0L, 0L, nullptr);
}

void Canvas::BlendNormal (const Canvas* source, int opacity)
{
    if (source != nullptr)
        run (BlendFunctions::Blend_Normal_32_LE, source->_frameData, opacity, source->_frameWidth, source->_frameHeight, 0L, 0L, nullptr);
}

void Canvas::BlendNormalWithOpacity (int ownOpacity, const Canvas* other, int otherOpacity)
{
    // When nothing of the other picture would be seen, the frame stays untouched and ownOpacity is
    // not applied to it either.
    if (other == nullptr || otherOpacity <= 0)
        return;

    // Both colours in proportion to what is visible of them.
    const auto mixed = [own = std::clamp (ownOpacity, 0, 100), others = std::min (otherOpacity, 100)] (uint32_t p, uint32_t q)
    {
        // Each weight is alpha times percentage, at most 25500. An opaque pixel at 50 has w1 =
        // 12750 and an opaque one at 100 has w2 = 25500, so w is 38250. Red 0 with red 255 then
        // gives 170, two thirds of the way, and the alpha 383 is cut to 255.
        const auto w1 = pixel::alpha (p) * own, w2 = pixel::alpha (q) * others, w = w1 + w2;
        // The formula is worked out even for pixels whose weights are both 0. The 1 keeps this
        // division valid, and the last line of the formula then puts 0 in place of the result.
        const auto reciprocal = 1.0f / (float) std::max (w, 1);
        const auto channel = [=] (int a, int b) { return pixel::wideQuotient (a * w1 + b * w2 + w / 2, w, reciprocal); };
        const auto word = pixel::word (std::min (255, (w + 50) / 100), channel (pixel::red (p), pixel::red (q)),
                                       channel (pixel::green (p), pixel::green (q)), channel (pixel::blue (p), pixel::blue (q)));
        return w == 0 ? 0 : word;
    };

    run ([=] (uint32_t* pixels, long width, long height)
    {
        // Both pictures are laid on each other at the top left corner and mixed where they
        // overlap; pixels of the frame beyond the other picture keep their values. Rows are found
        // by each picture's own width.
        const auto columns = std::min (width, other->_frameWidth), rows = std::min (height, other->_frameHeight);
        inRows (columns, rows, [=] (long first, long end)
        {
            for (auto y = first; y < end; ++y)
                PixelLoop<decltype (mixed)>::run (pixels + y * width, other->_frameData + y * other->_frameWidth, columns, mixed);
        });
    });
}

//==============================================================================
// Runs a kernel that makes a picture of another size.
template <typename Kernel>
static void changeSize (Canvas& canvas, long width, long height, Kernel kernel)
{
    if (canvas._bytesPerPixel != 4 || width < 1 || height < 1 || (width == canvas.getWidth() && height == canvas.getHeight())
         || ! mayBecome (canvas, width, height))
        return;

    // Has to be taken before setFrameSize: the kernel reads the picture from here while it fills
    // the resized frame.
    const auto old = canvas;
    if (old._numPixels != canvas._numPixels)    // without memory. Its rows would be taken for those of the new size, and show as stripes
        throw std::bad_alloc();

    // The target is asked for only after the resize, so that the kernel gets the buffer of the new
    // size. If the resize fails, the kernel doesn't run.
    if (canvas.setFrameSize (width, height))
        kernel (old, canvas.getFrameBuffer());
}

void Canvas::scale (long width, long height, bool)
{
    changeSize (*this, width, height, [=] (const Canvas& old, uint32_t* target)
                { ScaleNN_32_LE (old._frameData, old._frameWidth, old._frameHeight, width, height, target); });
}

void Canvas::resample (long width, long height, FREE_IMAGE_FILTER filter)
{
    changeSize (*this, width, height, [=] (const Canvas& old, uint32_t* target)
                { Resample_32_LE (old._frameData, old._frameWidth, old._frameHeight, width, height, filter, target); });
}

// Draws with the toolkit and takes over what `word` makes of each of its pixels.
template <typename Pixel, typename Draw, typename Word>
static void drawInto (Canvas& canvas, juce::Image::PixelFormat format, Draw draw, Word word)
{
    if (canvas._bytesPerPixel != 4 || canvas._numPixels == 0)
        return;

    juce::Image image (format, (int) canvas._frameWidth, (int) canvas._frameHeight, true, juce::SoftwareImageType());
    {
        // The context lives only in this block, so that drawing has ended before the pixels are
        // read.
        juce::Graphics graphics (image);
        draw (graphics);
    }
    const juce::Image::BitmapData pixels (image, juce::Image::BitmapData::readOnly);
    // Lines of the image may be longer than its width, so each is fetched on its own, whereas rows
    // of the frame follow each other directly.
    for (int y = 0; y < pixels.height; ++y)
        std::transform ((const Pixel*) pixels.getLinePointer (y), (const Pixel*) pixels.getLinePointer (y) + pixels.width,
                        canvas._frameData + y * canvas._frameWidth, word);
}

void Canvas::createMask (const float* points, int count)
{
    juce::Path path;
    if (points != nullptr && count >= 2)
        path.startNewSubPath (points[0], points[1]);
    // count is in floats: the start point takes 2 and each curve 6 more. With 13, the first curve
    // uses entries 2 to 7, and the remaining five, too few for another, are ignored.
    for (int i = 2; i + 6 <= count; i += 6)
        path.cubicTo (points[i], points[i + 1], points[i + 2], points[i + 3], points[i + 4], points[i + 5]);
    path.closeSubPath();

    // Only the coverage of the shape counts here: it becomes the alpha over black, and the whole
    // frame is replaced, with 0 outside the shape.
    drawInto<uint8_t> (*this, juce::Image::SingleChannel,
                       [&] (juce::Graphics& g) { g.setColour (juce::Colours::black); g.fillPath (path); },
                       [] (uint8_t coverage) { return (uint32_t) coverage << 24; });
}

void Canvas::CreateGradient (const juce::ColourGradient& gradient)
{
    drawInto<uint32_t> (*this, juce::Image::ARGB, [&] (juce::Graphics& g) { g.setGradientFill (gradient); g.fillAll(); },
                        [] (uint32_t word) { return word; });
}
