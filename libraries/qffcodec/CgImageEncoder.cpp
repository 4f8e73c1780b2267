#include <platform/media/Still.h>
#include <qffcodec/CgImageEncoder.h>
#include <qffcodec/EncodedStill.h>

CgImageEncoder::CgImageEncoder (juce::uint32* p, long w, long h, short bitsPerPixel)
    : pixels (p), width ((int) w), height ((int) h), hasAlpha (bitsPerPixel != 24)
{
}

// As grey in an opaque picture: JUCE's pictures with alpha are premultiplied.
static juce::MemoryBlock encodeAlpha (const juce::uint32* pixels, int width, int height)
{
    juce::Image grey (juce::Image::RGB, width, height, false, juce::SoftwareImageType());
    const juce::Image::BitmapData data (grey, juce::Image::BitmapData::writeOnly);

    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            std::memset (data.getPixelPointer (x, y), (int) (pixels[(size_t) y * (size_t) width + (size_t) x] >> 24), 3);

    juce::MemoryOutputStream png;
    return juce::PNGImageFormat().writeImageToStream (grey, png) ? png.getMemoryBlock() : juce::MemoryBlock();
}

bool CgImageEncoder::EncodeCgImage (juce::OutputStream* out, int quality) const
{
    if (out == nullptr || pixels == nullptr || width <= 0 || height <= 0)
        return false;

    EncodedStill still;
    still.width = width;
    still.height = height;
    still.hasAlpha = hasAlpha;

    try
    {
        still.colours = media::encodeJpeg ({ pixels, width, height }, jpegPercent (quality));
    }
    catch (const media::Error& error)
    {
        juce::Logger::writeToLog (error.text());
        return false;
    }

    if (hasAlpha)
        still.alpha = encodeAlpha (pixels, width, height);

    return hasAlpha == ! still.alpha.isEmpty() && still.write (*out);
}
