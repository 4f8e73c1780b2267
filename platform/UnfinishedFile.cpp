#include <platform/UnfinishedFile.h>
#include <platform/FullDriveWatch.h>
#include <platform/Leftovers.h>
#include <platform/Sync.h>
#include <fcntl.h>
#include <unistd.h>

namespace desktop
{
    static juce::File beside (const juce::File& target)
    {
        // Hidden, and the same length for every name: a long name must still fit beside itself.
        return target.getSiblingFile ("." + target.getFileNameWithoutExtension().substring (0, 60) + "-"
                                      + juce::String::toHexString (juce::Random::getSystemRandom().nextInt64()) + ".part");
    }

    UnfinishedFile::UnfinishedFile (const juce::File& t, Links links)
        : target (links == followed && t.isSymbolicLink() ? t.getLinkedTarget() : t), part (beside (target))
    {
        Leftovers::note (part);
    }

    UnfinishedFile::~UnfinishedFile()
    {
        const int why = errno;

        if (! finished)
        {
            FullDriveWatch::lookAt (part.getParentDirectory());
            ::unlink (part.getFullPathName().toRawUTF8());
        }

        Leftovers::forget (part);
        errno = why;
    }

    bool UnfinishedFile::finish()
    {
        // Otherwise the name can reach the drive before the contents.
        const bool isSafe = (! target.exists() && SyncedTogether::add (target)) || sync (part);
        finished = isSafe && ::rename (part.getFullPathName().toRawUTF8(), target.getFullPathName().toRawUTF8()) == 0;
        return finished;
    }

    bool UnfinishedFile::writeAll (int handle, const void* data, size_t size)
    {
        for (auto* at = static_cast<const char*> (data); size > 0;)
        {
            const auto written = ::write (handle, at, size);

            if (written < 0 && errno == EINTR)
                continue;

            if (written < 0)
                return false;

            at += written;
            size -= (size_t) written;
        }

        return true;
    }

    bool UnfinishedFile::write (const juce::File& target, const void* data, size_t size)
    {
        UnfinishedFile unfinished (target);
        const int out = ::open (unfinished.file().getFullPathName().toRawUTF8(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);

        if (out < 0)
            return false;

        const bool written = writeAll (out, data, size);
        const int why = errno;
        const bool closed = ::close (out) == 0;

        if (! written)
            errno = why;

        return written && closed && unfinished.finish();
    }

    bool UnfinishedFile::write (const juce::File& target, const juce::XmlElement& document)
    {
        juce::MemoryOutputStream text;
        document.writeTo (text);
        return write (target, text.getData(), text.getDataSize());
    }
}
