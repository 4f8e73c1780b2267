/*
 * Turns canvases into still files and toolkit images, and encoded stills back into images.
 * WriteStill lets media::Error pass to its caller, while WriteFrame and read catch it, log its
 * text and answer with false or an invalid image. Both ways of reading end in toImage, which
 * premultiplies because the toolkit's ARGB images hold colour already multiplied by alpha.
 */
#include <mediagate/StillConversion.h>

namespace Utility
{
    void WriteStill (Canvas picture, const juce::File& file, const StillFormat& format)
    {
        // Without an alpha in the file the colour must carry it: half-transparent white becomes
        // mid grey. This has to come before the buffer is handed over below.
        if (format.isPremultiplied || media::stillDepth (format.type, format.options) == 24)
            picture.Premultiply();

        const media::Pixels pixels { picture.getFrameBuffer(), (int) picture.getWidth(), (int) picture.getHeight() };
        media::writeStill (file, format.type, pixels, format.options, format.dpi, format.colourProfile);
    }

    bool WriteFrame (const Canvas& canvas, const juce::File& file, juce::uint32 type, int quality, int dpi)
    {
        try
        {
            WriteStill (canvas, file, { .type = type, .options = { .quality = quality, .depth = 32 }, .dpi = dpi });
            return true;
        }
        catch (const media::Error& e)
        {
            juce::Logger::writeToLog (e.text());
            return false;
        }
    }

    juce::Image toImage (Canvas canvas)
    {
        canvas.Premultiply();
        juce::Image image (juce::Image::ARGB, (int) canvas.getWidth(), (int) canvas.getHeight(), false, juce::SoftwareImageType());
        juce::Image::BitmapData pixels (image, juce::Image::BitmapData::writeOnly);
        // One copy for the whole picture works only while both buffers hold 32-bit rows without
        // gaps.
        std::memcpy (pixels.data, canvas.getFrameBuffer(), (size_t) canvas.getFrameSize());
        return image;
    }

    static juce::Image read (auto& source)
    {
        try
        {
            const auto still = media::readStill (source);
            return toImage ({ still.pixels.data(), still.width, still.height });
        }
        catch (const media::Error& e)
        {
            juce::Logger::writeToLog (e.text());
            return {};
        }
    }

    juce::Image GetImageUsingQT (const juce::File& file)
    {
        return read (file);
    }

    juce::Image GetImageUsingQT (const void* data, size_t size)
    {
        // The stream refers to the caller's bytes without a copy, so they must last until read
        // returns.
        juce::MemoryInputStream stream (data, size, false);
        return read (stream);
    }
}
