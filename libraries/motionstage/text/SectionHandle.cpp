/*
 * Keeps the picture and the closed flag under one mutex, so that a picture arriving after close()
 * is turned away and the one stored before it is let go.
 */
#include <motionstage/text/SectionHandle.h>

int64_t SectionHandle::nextNumber()
{
    static std::atomic<int64_t> last { 0 };
    return ++last;
}

juce::Image SectionHandle::GetRenderedImage() const
{
    const std::scoped_lock lock (mutex);
    return renderedImage;
}

bool SectionHandle::SetRenderedImage (const juce::Image& image)
{
    const std::scoped_lock lock (mutex);

    if (! closed)
        renderedImage = image;

    return ! closed;
}

void SectionHandle::close()
{
    const std::scoped_lock lock (mutex);
    closed = true;
    renderedImage = {};
}

bool SectionHandle::isClosed() const
{
    const std::scoped_lock lock (mutex);
    return closed;
}
