/*
 * Builds a file name from prefix and padded number, reads that PNG and keeps it as the one current
 * canvas, under a lock.
 */
#include <mediagate/uncalled/ImageSequenceImporter.h>
#include <platform/media/Still.h>
#include <rasterdeck/Canvas.h>

// Defaulted here, not in the header, where Canvas is only declared and unique_ptr couldn't delete
// it.
ImageSequenceImporter::ImageSequenceImporter() = default;
ImageSequenceImporter::~ImageSequenceImporter() = default;

void ImageSequenceImporter::initialize (const juce::String& p, long total, int digits)
{
    prefix = p;
    totalFrames = total;
    patternLength = digits;
}

const Canvas* ImageSequenceImporter::importFrameAtIndex (long index)
{
    const std::scoped_lock lock (mutex);

    try
    {
        const auto still = media::readStill (juce::File (prefix + "_" + juce::String (index).paddedLeft ('0', patternLength) + ".png"));
        canvas = std::make_unique<Canvas> (still.pixels.data(), still.width, still.height, (short) 32);
        return canvas.get();
    }
    catch (const media::Error& error)
    {
        // `canvas` still holds the last picture that could be read.
        juce::Logger::writeToLog (error.text());
        return nullptr;
    }
}
