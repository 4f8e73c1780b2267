#include <toolkit/RegularFile.h>
#include <toolkit/OutOfReach.h>
#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

int openRegularFile (const char* path)
{
    if (isOutOfReach (path))
        return -1;

    const int file = open (path, O_RDONLY | O_CLOEXEC | O_NONBLOCK);    // a pipe opens at once
    struct stat status {};

    if (file < 0 || (fstat (file, &status) == 0 && S_ISREG (status.st_mode)))
        return file;

    close (file);
    errno = S_ISDIR (status.st_mode) ? EISDIR : EINVAL;
    return -1;
}
