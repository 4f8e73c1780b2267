/*
 * Builds an EncodedStill from borrowed pixels or from picture files and writes it to a stream.
 * Colours become a JPEG; alpha becomes a grey picture stored as PNG. EncodeCgImage picks one of
 * the two ways, and errors thrown on either end there, as a line in the log and a false result.
 */
#include <platform/media/Still.h>
#include <qffcodec/CgImageEncoder.h>
#include <qffcodec/EncodedStill.h>

CgImageEncoder::CgImageEncoder (juce::uint32* p, long w, long h, short bitsPerPixel)
    : pixels (p), width ((int) w), height ((int) h), hasAlpha (bitsPerPixel != 24)
{
}

CgImageEncoder::CgImageEncoder (const juce::String& colours, const juce::String& alpha) : colourFile (colours), alphaFile (alpha) {}
CgImageEncoder::CgImageEncoder (juce::uint32 plain, const juce::String& alpha) : alphaFile (alpha), colour (plain) {}

// As grey in an opaque picture: JUCE's pictures with alpha are premultiplied.
static juce::MemoryBlock encodeAlpha (const juce::uint32* pixels, int width, int height)
{
    juce::Image grey (juce::Image::RGB, width, height, false, juce::SoftwareImageType());
    const juce::Image::BitmapData data (grey, juce::Image::BitmapData::writeOnly);

    // The alpha is the top byte of a pixel: 0x80FF0000 gives 0x80, written to all three bytes of
    // the grey pixel. As they are equal, the order of red, green and blue doesn't matter.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            std::memset (data.getPixelPointer (x, y), (int) (pixels[(size_t) y * (size_t) width + (size_t) x] >> 24), 3);

    juce::MemoryOutputStream png;
    // An empty block stands for failure; EncodeCgImage notices it, since a still with alpha must
    // have alpha data.
    return juce::PNGImageFormat().writeImageToStream (grey, png) ? png.getMemoryBlock() : juce::MemoryBlock();
}

EncodedStill CgImageEncoder::encodePixels (int quality) const
{
    if (pixels == nullptr || width <= 0 || height <= 0)
        throw media::Error (media::Error::failed, "There are no pixels to encode.");

    return { .width = width, .height = height, .hasAlpha = hasAlpha,
             .colours = media::encodeJpeg ({ pixels, width, height }, jpegPercent (quality)),
             .alpha = hasAlpha ? encodeAlpha (pixels, width, height) : juce::MemoryBlock() };
}

EncodedStill CgImageEncoder::encodeFiles (int quality) const
{
    // Relative paths start at the working directory, and getChildFile takes an absolute path as it
    // is.
    const auto read = [] (const juce::String& path)
    {
        return media::readStill (juce::File::getCurrentWorkingDirectory().getChildFile (path));
    };

    auto grey = read (alphaFile);

    // encodeAlpha looks at the top byte, so the grey value has to move there: 0xFF808080 becomes
    // 0x80808000, which is read as 0x80.
    for (auto& pixel : grey.pixels)
        pixel <<= 8;                    // its red

    // A solid colour has no picture of its own, so the alpha picture gives the still its size in
    // both cases.
    EncodedStill still { .type = colour ? EncodedStill::Type::solidColour : EncodedStill::Type::files, .width = grey.width,
                         .height = grey.height,
                         .hasAlpha = true, .colour = colour.value_or (0),
                         .alpha = encodeAlpha (grey.pixels.data(), grey.width, grey.height) };

    if (! colour)
    {
        auto picture = read (colourFile);

        if (picture.width != grey.width || picture.height != grey.height)
            throw media::Error (media::Error::failed, "A picture and its alpha differ in size.");

        still.colours = media::encodeJpeg (picture.view(), jpegPercent (quality));
    }

    return still;
}

bool CgImageEncoder::EncodeCgImage (juce::OutputStream* out, int quality) const
{
    try
    {
        // An empty alpha path means pixels. An encoder made for files but given an empty path
        // lands there too, and fails because it has no pixels.
        const auto still = alphaFile.isEmpty() ? encodePixels (quality) : encodeFiles (quality);
        // The stream and the alpha are checked before `write`, so neither a null stream nor a lost
        // alpha leads to any output.
        return out != nullptr && still.hasAlpha == ! still.alpha.isEmpty() && still.write (*out);
    }
    catch (const media::Error& error)
    {
        juce::Logger::writeToLog (error.text());
        return false;
    }
}
