#include <platform/media/MovieFile.h>
#include <fcntl.h>
#include <sys/statvfs.h>
#include <unistd.h>

namespace media
{
    using namespace ffmpeg;

    constexpr int bufferSize = 1 << 20;
    constexpr int64_t roomAhead = 64 << 20;

    int MovieFile::write (void* opaque, uint8_t* data, int size)
    {
        for (int done = 0; done < size;)
        {
            const auto written = ::write (static_cast<MovieFile*> (opaque)->descriptor, data + done, (size_t) (size - done));

            if (written >= 0)
                done += (int) written;
            else if (errno != EINTR)
                return AVERROR (errno);
        }

        return size;
    }

    int64_t MovieFile::seek (void* opaque, int64_t offset, int from)
    {
        if ((from & AVSEEK_SIZE) != 0)
            return AVERROR (ENOSYS);

        const auto at = ::lseek (static_cast<MovieFile*> (opaque)->descriptor, offset, from & ~AVSEEK_FORCE);
        return at >= 0 ? at : AVERROR (errno);
    }

    MovieFile::MovieFile (const juce::File& target) : unfinished (target)
    {
        descriptor = ::open (unfinished.file().getFullPathName().toRawUTF8(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0666);

        if (descriptor < 0)
        {
            const auto error = errorFor (AVERROR (errno), target.getFullPathName() + " cannot be written");
            throw Error (error.kind == Error::failed ? Error::cannotOpen : error.kind, error.text());
        }

        context = notNull (avio_alloc_context ((uint8_t*) notNull (av_malloc (bufferSize)), bufferSize, 1, this, nullptr, write, seek));
    }

    MovieFile::~MovieFile()
    {
        if (context != nullptr)
            av_freep (&context->buffer);

        avio_context_free (&context);

        if (descriptor >= 0)
            ::close (descriptor);
    }

    void MovieFile::makeRoom (int64_t bytes)
    {
        if (bytes <= room)
            return;

        for (const auto size : { bytes + roomAhead, bytes })
        {
            if (::fallocate (descriptor, FALLOC_FL_KEEP_SIZE, room, size - room) == 0)
            {
                room = size;
                return;
            }
        }

        if (errno != EOPNOTSUPP && errno != ENOSYS)
            throw errorFor (AVERROR (errno), "The movie cannot be written");

        // A file system that reserves nothing: what is free now has to do.
        struct statvfs disc;

        if (::fstatvfs (descriptor, &disc) == 0 && (int64_t) disc.f_bavail * (int64_t) disc.f_frsize < bytes - avio_tell (context))
            throw errorFor (AVERROR (ENOSPC), {});
    }

    void MovieFile::finish()
    {
        avio_flush (context);
        check (context->error, "The movie cannot be written");

        // Gives back the room that wasn't needed.
        const auto size = ::lseek (descriptor, 0, SEEK_END);
        const bool complete = size >= 0 && ::ftruncate (descriptor, size) == 0;
        const bool closed = ::close (std::exchange (descriptor, -1)) == 0;

        if (! complete || ! closed || ! unfinished.finish())
            throw errorFor (AVERROR (errno), "The movie cannot be written");
    }
}
