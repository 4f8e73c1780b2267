/*
 * Has a subclass build the whole document in memory before the target file is touched, so a
 * conversion that is ended or fails leaves an earlier file as it was.
 */
#include <qdfcore/ImageWriter.h>
#include <platform/UnfinishedFile.h>
#include <platform/media/Media.h>

bool ImageWriter::exportImage (const ImageReader& document, const juce::File& file, const ImageReader::Progress& progress)
{
    problem = {};

    try
    {
        const auto bytes = write (document, progress);

        // A null result returns false with an empty problem, and nothing is logged: the work was
        // ended, it didn't fail.
        if (bytes == nullptr || desktop::UnfinishedFile::write (file, bytes->getData(), bytes->getDataSize()))
            return bytes != nullptr;

        problem = std::strerror (errno);
    }
    catch (const media::Error& error)
    {
        problem = error.text();
    }

    juce::Logger::writeToLog (file.getFullPathName() + " can't be written: " + problem);
    return false;
}
