/*
 * Sets and queries fcntl locks of the kind that belongs to one opening of a file, so a second
 * opening in the same process competes like a stranger's.
 */
#include <platform/ProcessLock.h>
#include <cerrno>
#include <fcntl.h>

namespace desktop::processLock
{
    static struct flock wholeFile()
    {
        // A length of zero reaches to the end of the file, however far it grows.
        struct flock whole {};
        whole.l_type = F_WRLCK;
        return whole;
    }

    static struct flock oneByte (short type, int byte)
    {
        struct flock one {};
        one.l_type = type;
        one.l_start = byte;
        one.l_len = 1;
        return one;
    }

    bool take (int file)
    {
        auto whole = wholeFile();
        return fcntl (file, F_OFD_SETLK, &whole) == 0 || (errno != EAGAIN && errno != EACCES);
    }

    bool isHeld (int file)
    {
        auto whole = wholeFile();
        return fcntl (file, F_OFD_GETLK, &whole) == 0 && whole.l_type != F_UNLCK;
    }

    void holdByte (int file, int byte)
    {
        auto one = oneByte (F_RDLCK, byte);
        fcntl (file, F_OFD_SETLK, &one);
    }

    bool isByteHeld (int file, int byte)
    {
        // Asks as a writer: a reader's question wouldn't collide with the shared locks that
        // holdByte sets.
        auto one = oneByte (F_WRLCK, byte);
        return fcntl (file, F_OFD_GETLK, &one) == 0 && one.l_type != F_UNLCK;
    }
}
