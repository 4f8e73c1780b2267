/*
 * Gathers bytes in a hidden sibling of the final file and renames it over that one at the end.
 * After construction write can be called repeatedly, then putInPlace once; without that the
 * destructor removes the sibling. The handle carries the state: below zero, nothing is left to
 * close or remove.
 */
#include <platform/Replacement.h>
#include <cstring>
#include <fcntl.h>
#include <unistd.h>

namespace desktop
{
    using juce::File;
    using juce::String;

    void fail (const String& what, const File& file, int reason)
    {
        throw Error ((what + " " + file.getFullPathName() + ": " + String::fromUTF8 (std::strerror (reason))).toStdString());
    }

    Replacement::Replacement (const File& d, mode_t mode)
        : dest (d), file (dest.getSiblingFile ("." + juce::Uuid().toString() + ".part"))
    {
        if (const auto created = dest.getParentDirectory().createDirectory(); created.failed())
            throw Error ((dest.getParentDirectory().getFullPathName() + ": " + created.getErrorMessage()).toStdString());

        handle = open (file.getFullPathName().toRawUTF8(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode);

        if (handle < 0)
            fail ("Can't write", dest);
    }

    Replacement::~Replacement()
    {
        if (handle < 0)
            return;

        close (handle);
        unlink (file.getFullPathName().toRawUTF8());
    }

    // A full drive first shows as a short write without an error.
    void Replacement::write (const char* data, std::size_t size)
    {
        while (size > 0)
        {
            const auto written = ::write (handle, data, size);

            if (written < 0 && errno == EINTR)
                continue;

            // Zero bytes without an error would repeat for ever, so they count as a full drive.
            if (written <= 0)
                fail ("Can't write", dest, written < 0 ? errno : ENOSPC);

            data += written;
            size -= std::size_t (written);
        }
    }

    void Replacement::putInPlace()
    {
        const auto path = file.getFullPathName();

        // Closing comes first, as some drives report a failed write only then. The exchange leaves
        // -1, so the destructor doesn't close or unlink again.
        if (close (std::exchange (handle, -1)) == 0 && rename (path.toRawUTF8(), dest.getFullPathName().toRawUTF8()) == 0)
            return;

        // Taken before unlink, which can change errno.
        const int reason = errno;
        unlink (path.toRawUTF8());
        fail ("Can't write", dest, reason);
    }
}
