/*
 * Lets FFmpeg's muxer write into an unfinished file, through an AVIOContext whose callbacks work
 * on the file's descriptor. While the movie grows, makeRoom reserves disc space ahead of it. Once
 * the muxer has written its index, labelFields can add the field order to it, and finish then
 * flushes, returns spare room, closes the file and gives it its name. Without finish, the
 * destructor only closes the descriptor. System calls report through errno, which becomes an
 * Error.
 */
#include <platform/media/MovieFile.h>
#include <toolkit/OutOfReach.h>
#include <fcntl.h>
#include <unistd.h>

namespace media
{
    using namespace ffmpeg;

    constexpr int bufferSize = 1 << 20;
    // Reserving this much beyond the need means one system call for each 64 MB rather than one for
    // each frame.
    constexpr int64_t roomAhead = 64 << 20;

    // The system may take only a part or be interrupted by a signal, so this goes on until all is
    // written. FFmpeg gets the full size or a negative error code.
    int MovieFile::write (void* opaque, uint8_t* data, int size)
    {
        for (int done = 0; done < size;)
        {
            const auto written = withinReach().write (static_cast<MovieFile*> (opaque)->descriptor, data + done, (size_t) (size - done));

            if (written >= 0)
                done += (int) written;
            else if (errno != EINTR)
                return AVERROR (errno);
        }

        return size;
    }

    int64_t MovieFile::seek (void* opaque, int64_t offset, int from)
    {
        // This asks for the file's size and doesn't move. On an error FFmpeg finds the size itself
        // by seeking to the end.
        if ((from & AVSEEK_SIZE) != 0)
            return AVERROR (ENOSYS);

        // AVSEEK_FORCE is a hint among FFmpeg's flags that lseek doesn't know.
        const auto at = ::lseek (static_cast<MovieFile*> (opaque)->descriptor, offset, from & ~AVSEEK_FORCE);
        return at >= 0 ? at : AVERROR (errno);
    }

    MovieFile::MovieFile (const juce::File& target) : unfinished (target)
    {
        // Also for reading, as labelFields reads the index back.
        descriptor = unfinished.open (O_RDWR);

        if (descriptor < 0)
        {
            const auto error = errorFor (AVERROR (errno), target.getFullPathName() + " cannot be written");
            // Only the general kind becomes cannotOpen; a more precise one is kept.
            throw Error (error.kind == Error::failed ? Error::cannotOpen : error.kind, error.text());
        }

        context = notNull (avio_alloc_context ((uint8_t*) notNull (av_malloc (bufferSize)), bufferSize, 1, this, nullptr, write, seek));
    }

    MovieFile::~MovieFile()
    {
        // FFmpeg may have exchanged the buffer for another, so it is the context's present one
        // that is freed, and avio_context_free doesn't do it. What is still in it is dropped: only
        // finish and labelFields flush.
        if (context != nullptr)
            av_freep (&context->buffer);

        avio_context_free (&context);

        if (descriptor >= 0)
            withinReach().close (descriptor);
    }

    // A server may take a call and never end it.
    bool MovieFile::isDone (const std::function<bool (int file)>& call) const
    {
        // The function and the descriptor are captured by value, and callers' lambdas do the same,
        // so a call that is still running needs nothing of this object. After false, callers read
        // errno.
        return withinReach().byName (unfinished.file().getFullPathName().toRawUTF8(), [=, file = descriptor] { return call (file) ? 0 : -1; }) == 0;
    }

    void MovieFile::makeRoom (int64_t bytes)
    {
        if (bytes <= room)
            return;

        // With 10 MB asked for and none reserved, 74 MB are tried first, and then requests up to
        // 74 MB return at once. On a nearly full disc the exact size may still fit. KEEP_SIZE
        // leaves the file's length alone, by which finish knows where the movie ends.
        for (const auto size : { bytes + roomAhead, bytes })
        {
            if (isDone ([size, from = room] (int file) { return ::fallocate (file, FALLOC_FL_KEEP_SIZE, from, size - from) == 0; }))
            {
                room = size;
                return;
            }
        }

        if (errno != EOPNOTSUPP && errno != ENOSYS)
            throw errorFor (AVERROR (errno), "The movie cannot be written");

        // A file system that reserves nothing: what is free now has to do.
        if (unfinished.file().getBytesFreeOnVolume() < bytes - avio_tell (context))
            throw errorFor (AVERROR (ENOSPC), {});
    }

    namespace
    {
        struct Atom
        {
            // An offset into the index, and a size that includes the header of 8 bytes.
            size_t at, size;
        };

        // Among those that begin at `from`.
        std::optional<Atom> findAtom (const std::string& index, size_t from, size_t end, const char* type)
        {
            while (from + 8 <= end)
            {
                const size_t size = juce::ByteOrder::bigEndianInt (index.data() + from);

                // A size below 8 could keep the search from moving on, and one beyond the end
                // would lead out of the enclosing atom.
                if (size < 8 || size > end - from)
                    break;

                if (index.compare (from + 4, 4, type) == 0)
                    return Atom { from, size };

                from += size;
            }

            return {};
        }

        // Into the description of the picture track, which lies at the end of this path.
        bool addLabel (std::string& index, const std::string& codec, const std::string& label)
        {
            const auto findTrack = [&] (size_t from) { return findAtom (index, from, index.size(), "trak"); };

            // Begins behind the index's own header of 8 bytes.
            for (auto track = findTrack (8); track; track = findTrack (track->at + track->size))
            {
                // Offsets of all atoms around the label, from the index itself at 0 inwards. Each
                // has to grow with it.
                std::vector<size_t> path { 0, track->at };
                auto inner = track;

                for (const auto* type : { "mdia", "minf", "stbl", "stsd" })
                {
                    // Once a step is missing, inner stays empty and the track is passed over.
                    inner = inner ? findAtom (index, inner->at + 8, inner->at + inner->size, type) : inner;
                    path.push_back (inner ? inner->at : 0);
                }

                // Header, version with flags, and number of entries: 8 + 4 + 4 bytes come before
                // the first description.
                constexpr size_t headOfTable = 16;
                const auto description = inner ? findAtom (index, inner->at + headOfTable, inner->at + inner->size, codec.c_str())
                                               : std::nullopt;

                if (! description)
                    continue;

                path.push_back (description->at);
                // The offsets in path all lie before this place and stay right.
                index.insert (description->at + description->size, label);

                // The label has 10 bytes, so a description of 86 becomes 96. Sizes are big-endian
                // and may lie unaligned, hence memcpy.
                for (auto at : path)
                {
                    const auto size = juce::ByteOrder::swapIfLittleEndian (juce::ByteOrder::bigEndianInt (index.data() + at)
                                                                           + (juce::uint32) label.size());
                    std::memcpy (index.data() + at, &size, sizeof (size));
                }

                return true;
            }

            return false;
        }
    }

    void MovieFile::labelFields (FourCC codec, Fields fields)
    {
        using namespace std::string_literals;
        // The index is read back from the file, so nothing of it may remain in the buffer.
        avio_flush (context);
        std::array<char, 16> head;

        // The index is the last atom, so it can grow.
        for (int64_t at = 0, size = 0; withinReach().readAt (descriptor, head.data(), head.size(), at) == (ssize_t) head.size(); at += size)
        {
            size = juce::ByteOrder::bigEndianInt (head.data());

            // 1 says that the real size follows the name, in 64 bits.
            if (size == 1)
                size = (int64_t) juce::ByteOrder::bigEndianInt64 (head.data() + 8);

            if (size < 8)
                return;

            if (std::string_view (head.data() + 4, 4) != "moov")
                continue;

            std::string index ((size_t) size, 0);

            // The literal is split after \x0a because the f of fiel would count as another hex
            // digit. The suffix s keeps the zero bytes, at which a plain C string would end.
            if (withinReach().readAt (descriptor, index.data(), index.size(), at) != size
                 || ! addLabel (index, toString (codec).toStdString(),
                                "\0\0\0\x0a" "fiel" "\2"s + (fields == Fields::upper ? '\x09' : '\x0e')))
                return;

            // On servers that the desktop's file manager has opened, nothing is written any more once something was read.
            const auto write = [=] (int file)
            {
                errno = ENOSPC;    // when it takes a part
                return ::pwrite (file, index.data(), index.size(), at) == (ssize_t) index.size();
            };

            if (! isDone (write) && errno != EOPNOTSUPP)
                throw errorFor (AVERROR (errno), "The movie cannot be written");

            return;
        }
    }

    void MovieFile::finish()
    {
        avio_flush (context);
        // The context remembers errors of earlier writes too.
        check (context->error, "The movie cannot be written");

        // Gives back the room that wasn't needed.
        const bool complete = isDone ([hasRoom = room != 0] (int file)
        {
            // Cutting the file to the length it already has frees the blocks reserved beyond it.
            const auto size = ::lseek (file, 0, SEEK_END);
            return size >= 0 && (! hasRoom || ::ftruncate (file, size) == 0);
        });
        // Closed even when the step before failed. The -1 keeps the destructor from closing it
        // again.
        const bool closed = unfinished.close (std::exchange (descriptor, -1));

        if (! complete || ! closed || ! unfinished.finish())
            throw errorFor (AVERROR (errno), "The movie cannot be written");
    }
}
