#include <cutoff/FileChanges.h>
#include <atomic>
#include <cerrno>
#include <cstdarg>
#include <fcntl.h>
#include <linux/fs.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

static std::atomic<int> number { 0 };
static std::atomic<bool> isCounting { false }, isFull { false };
static int last = 0;
static std::function<void()> onCut;

void FileChanges::count (int cutAt, const std::function<void()>& cutOff)
{
    last = cutAt;
    onCut = cutOff;
    isCounting = true;
}

int FileChanges::getNumber()    { return number; }
void FileChanges::end()         { syscall (SYS_exit_group, ended); }
void FileChanges::fillDrive()   { isFull = true; }
void FileChanges::makeRoom()    { isFull = false; }

static void change()
{
    if (isCounting && ++number == last)
        onCut();
}

// Of what takes room.
template <typename... Arguments>
static long grow (long call, Arguments... arguments)
{
    change();
    return isFull ? (errno = ENOSPC, -1) : syscall (call, arguments...);
}

template <typename... Arguments>
static int changeName (long call, Arguments... arguments)
{
    change();
    return (int) syscall (call, arguments...);
}

static int openFile (int folder, const char* path, int flags, mode_t mode)
{
    struct stat info {};
    const bool isNew = (flags & O_CREAT) != 0 && fstatat (folder, path, &info, AT_SYMLINK_NOFOLLOW) != 0;
    const bool changes = isNew || (flags & O_TRUNC) != 0 || (flags & O_TMPFILE) == O_TMPFILE;
    return (int) (changes ? grow (SYS_openat, folder, path, flags, mode) : syscall (SYS_openat, folder, path, flags, mode));
}

static mode_t modeIn (int flags, va_list arguments)
{
    return (flags & (O_CREAT | O_TMPFILE)) != 0 ? va_arg (arguments, mode_t) : 0;
}

// A window talks to its display by the same call.
static bool isFile (int handle)
{
    struct stat info {};
    return isCounting && fstat (handle, &info) == 0 && S_ISREG (info.st_mode);
}

//---- In place of the system's own

extern "C"
{
    int open (const char* path, int flags, ...)
    {
        va_list arguments;
        va_start (arguments, flags);
        const auto mode = modeIn (flags, arguments);
        va_end (arguments);
        return openFile (AT_FDCWD, path, flags, mode);
    }

    int openat (int folder, const char* path, int flags, ...)
    {
        va_list arguments;
        va_start (arguments, flags);
        const auto mode = modeIn (flags, arguments);
        va_end (arguments);
        return openFile (folder, path, flags, mode);
    }

    int rename (const char* from, const char* to) noexcept              { return changeName (SYS_rename, from, to); }
    int unlink (const char* path) noexcept                              { return changeName (SYS_unlink, path); }
    int unlinkat (int folder, const char* path, int flags) noexcept     { return changeName (SYS_unlinkat, folder, path, flags); }
    int rmdir (const char* path) noexcept                               { return changeName (SYS_rmdir, path); }

    int renameat (int folder, const char* from, int target, const char* to) noexcept
    {
        return changeName (SYS_renameat, folder, from, target, to);
    }

    int renameat2 (int folder, const char* from, int target, const char* to, unsigned flags) noexcept
    {
        return changeName (SYS_renameat2, folder, from, target, to, flags);
    }

    int mkdir (const char* path, mode_t mode) noexcept                  { return (int) grow (SYS_mkdir, path, mode); }
    int mkdirat (int folder, const char* path, mode_t mode) noexcept    { return (int) grow (SYS_mkdirat, folder, path, mode); }
    int symlink (const char* target, const char* path) noexcept         { return (int) grow (SYS_symlink, target, path); }

    int linkat (int folder, const char* from, int target, const char* to, int flags) noexcept
    {
        return (int) grow (SYS_linkat, folder, from, target, to, flags);
    }

    ssize_t write (int handle, const void* data, size_t size)
    {
        return isFile (handle) ? grow (SYS_write, handle, data, size) : syscall (SYS_write, handle, data, size);
    }
}
