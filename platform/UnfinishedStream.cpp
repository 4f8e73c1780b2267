/*
 * Gathers written bytes in a buffer of one mebibyte and hands them on in full blocks, and keeps
 * the first error number until finish() reports it.
 */
#include <platform/UnfinishedStream.h>
#include <toolkit/OutOfReach.h>
#include <fcntl.h>

namespace desktop
{
    static constexpr size_t bufferSize = 1 << 20;

    UnfinishedStream::UnfinishedStream (const juce::File& target, const Privacy& ofContents)
        : unfinished (target, ofContents),
          handle (unfinished.open (O_WRONLY))
    {
        failure = handle < 0 ? errno : 0;
        buffer.reserve (bufferSize);
    }

    UnfinishedStream::~UnfinishedStream()
    {
        if (handle >= 0)
            withinReach().close (handle);
    }

    void UnfinishedStream::empty()
    {
        // After a failure nothing more is written, but the buffer is still cleared: were it left
        // full, the loop in write() would never end.
        if (failure == 0 && ! UnfinishedFile::writeAll (handle, buffer.data(), buffer.size()))
            failure = errno;

        buffer.clear();
    }

    bool UnfinishedStream::write (const void* data, size_t size)
    {
        const auto* at = static_cast<const char*> (data);
        position += (juce::int64) size;

        // With 1,048,570 bytes buffered, a write of 10 splits into 6, which fill and empty the
        // buffer, and 4 that stay.
        while (size > 0)
        {
            const auto part = std::min (size, bufferSize - buffer.size());
            buffer.insert (buffer.end(), at, at + part);
            at += part;
            size -= part;

            if (buffer.size() == bufferSize)
                empty();
        }

        return failure == 0;
    }

    bool UnfinishedStream::finish()
    {
        empty();

        // Set to -1 first, so the destructor can't close the handle again.
        if (handle >= 0 && ! unfinished.close (std::exchange (handle, -1)) && failure == 0)
            failure = errno;

        errno = failure;
        return failure == 0 && unfinished.finish();
    }
}
