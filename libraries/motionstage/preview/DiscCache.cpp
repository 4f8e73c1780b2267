/*
 * Keeps frames as raw 32-bit pixels in one temporary file that the constructor opens. Frame n
 * begins at byte n * frameBytes, so frames can be written and read in any order: at 100 x 50 a
 * frame takes 20000 bytes and frame 3 begins at 60000. When the file couldn't be opened, the
 * descriptor stays negative and writing and reading both report failure.
 */
#include <motionstage/preview/DiscCache.h>

#include <fcntl.h>
#include <unistd.h>

juce::File DiscCache::getFolder()    { return juce::File::getSpecialLocation (juce::File::tempDirectory); }

DiscCache::DiscCache (int w, int h) : width (w), height (h), frameBytes ((int64_t) w * h * 4)
{
    auto name = getFolder().getChildFile ("temprampreviewsXXXXXX").getFullPathName().toStdString();
    file = mkostemp (name.data(), O_CLOEXEC);

    if (file >= 0)
        unlink (name.c_str());
    else
        juce::Logger::writeToLog ("Preview frames can't be kept in " + getFolder().getFullPathName());
}

DiscCache::~DiscCache()
{
    if (file >= 0)
        close (file);
}

// The system does the writing and the reading ahead in the background.
bool DiscCache::AddFrametoDisc (const juce::Image& image, int frame)
{
    const auto whole = image.rescaled (width, height);    // it may have been drawn with fewer pixels
    const juce::Image::BitmapData pixels (whole, juce::Image::BitmapData::readOnly);
    // The pixels go out in one piece, so rows of another stride than width * 4 are refused. A
    // short write counts as failed too.
    return (int64_t) pixels.lineStride * pixels.height == frameBytes
        && pwrite (file, pixels.data, (size_t) frameBytes, frame * frameBytes) == frameBytes;
}

juce::Image DiscCache::ReadFramefromDisc (int frame) const
{
    constexpr int framesAhead = 10;
    const juce::Image image (juce::Image::ARGB, width, height, false, juce::SoftwareImageType());
    const juce::Image::BitmapData pixels (image, 0, 0, width, height);

    if (pread (file, pixels.data, (size_t) frameBytes, frame * frameBytes) != frameBytes)
        return {};

    posix_fadvise (file, (frame + 1) * frameBytes, framesAhead * frameBytes, POSIX_FADV_WILLNEED);
    return image;
}
