#include <platform/ProcessLock.h>
#include <cerrno>
#include <fcntl.h>

namespace desktop::processLock
{
    static struct flock wholeFile()
    {
        struct flock whole {};
        whole.l_type = F_WRLCK;
        return whole;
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
}
