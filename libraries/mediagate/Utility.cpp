/*
 * Writes canvases to still files and reads stills from files or memory into toolkit images. A
 * media::Error ends here: it is logged and becomes false or an invalid image. Pictures that are
 * read go through toImage, which premultiplies, while WriteFrame hands over the canvas's pixels as
 * they are.
 */
#include <mediagate/Utility.h>
#include <platform/media/Still.h>

namespace Utility
{
    bool WriteFrame (const Canvas& canvas, const juce::File& file, juce::uint32 type, int quality)
    {
        media::StillOptions options;
        options.quality = quality;
        options.depth = 32;

        try
        {
            media::writeStill (file, type, { canvas.getFrameBuffer(), (int) canvas.getWidth(), (int) canvas.getHeight() }, options);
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
        // The image isn't cleared, since the copy below overwrites it; the software type keeps its
        // pixels in plain memory.
        juce::Image image (juce::Image::ARGB, (int) canvas.getWidth(), (int) canvas.getHeight(), false, juce::SoftwareImageType());
        juce::Image::BitmapData pixels (image, juce::Image::BitmapData::writeOnly);
        std::memcpy (pixels.data, canvas.getFrameBuffer(), (size_t) canvas.getFrameSize());
        return image;
    }

    static juce::Image read (juce::InputStream& stream)
    {
        try
        {
            const auto still = media::readStill (stream);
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
        const auto stream = file.createInputStream();
        // A file that can't be opened has no stream and gives an invalid image without a log
        // entry.
        return stream != nullptr ? read (*stream) : juce::Image();
    }

    juce::Image GetImageUsingQT (const void* data, size_t size)
    {
        juce::MemoryInputStream stream (data, size, false);
        return read (stream);
    }
}
