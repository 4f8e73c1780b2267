/*
 * Reduces a whole picture to one average colour or to a small JPEG file.
 */
#include <platform/media/Still.h>
#include <qdfcore/QDImageUtils.h>
#include <rasterdeck/CanvasFunctions.h>

juce::Colour QDImageUtils::CalAverageColor (const uint32_t* pixels, int width, int height)
{
    const auto count = (uint64_t) width * (uint64_t) height;

    const auto average = [&] (int shift)
    {
        // Starting at half the count rounds to the nearest value: reds of 255 and 0 give (1 + 255)
        // / 2 = 128. Sums of 64 bits have room for large pictures.
        const auto sum = std::accumulate (pixels, pixels + count, count / 2,
                                          [=] (uint64_t soFar, uint32_t pixel) { return soFar + (pixel >> shift & 255); });
        return (uint8_t) (count > 0 ? sum / count : 0);
    };

    return juce::Colour (average (16), average (8), average (0));
}

bool QDImageUtils::renderJPEGThumbNail (const uint32_t* pixels, int width, int height, const juce::File& file)
{
    constexpr int thumbnailWidth = 98, thumbnailHeight = 62;
    // Width and height are scaled separately, so other shapes are stretched. Null from here means
    // that no file is written and false is returned.
    const auto small = CanvasFunctions::Rescale (pixels, width, height, thumbnailWidth, thumbnailHeight, FILTER_LANCZOS3, 4);

    try
    {
        if (small != nullptr)
            media::writeStill (file, 'JPEG', { small.get(), thumbnailWidth, thumbnailHeight }, { .quality = 1024 });

        return small != nullptr;
    }
    catch (const media::Error& error)
    {
        juce::Logger::writeToLog (error.text());
        return false;
    }
}
