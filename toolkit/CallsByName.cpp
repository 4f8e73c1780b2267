/*
 * Gives out the table of file calls that was set in `callsByName`, or one made of plain system
 * calls while that is null. Its `open` turns away whatever isn't a regular file that ends.
 */
#include <toolkit/CallsByName.h>
#include <toolkit/EndlessFile.h>
#include <cstdio>
#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

std::atomic<const CallsByName*> callsByName { nullptr };

static int openRegular (const char* path, int access)
{
    const int file = open (path, access | O_CLOEXEC | O_NONBLOCK);    // a pipe opens at once
    struct stat status {};

    if (file < 0 || (fstat (file, &status) == 0 && S_ISREG (status.st_mode) && ! isEndless (file)))
        return file;

    // Closing can change `errno`, so the reason is set afterwards. If fstat failed, `status` is
    // still all zero and the answer is EINVAL.
    close (file);
    errno = S_ISDIR (status.st_mode) ? EISDIR : EINVAL;
    return -1;
}

const CallsByName& byName()
{
    static constexpr CallsByName ofSystem { [] (const char* path) { return open (path, O_PATH | O_NOFOLLOW | O_CLOEXEC); },
                                            openRegular,
                                            [] (const char* path) { return open (path, O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0644); },
                                            [] (const char* path) { return mkdir (path, 0777) == 0; },
                                            [] (const char* path) { return std::remove (path) == 0; },
                                            [] (const char* from, const char* to) { return std::rename (from, to) == 0; } };
    // Loaded once, so that the test and the result use the same table. Callers get a reference,
    // not a copy.
    const auto* known = callsByName.load();
    return known != nullptr ? *known : ofSystem;
}
