/*
 * Sends file calls through a table of functions that can be exchanged, or straight to the system
 * while none is set. The functions at the end each wrap one system call for askWithinReach, which
 * makes it directly unless the table says that the path is of a server.
 */
#include <toolkit/OutOfReach.h>
#include <cerrno>
#include <fcntl.h>
#include <unistd.h>

std::atomic<bool (*) (const char*)> reachQuestion { nullptr };
thread_local bool asksForReach = false;
thread_local int attemptOfThread = 0;
std::atomic<const FileCalls*> fileCalls { nullptr };

bool isOutOfReach (const char* path)
{
    const auto ask = reachQuestion.load();

    if (ask == nullptr || ! ask (path))
        return false;

    errno = ETIMEDOUT;
    return true;
}

const FileCalls& withinReach()
{
    // In the order of FileCalls' members. As isOfServer is false here, askWithinReach and
    // answerWithinReach ask directly and don't get to byName.
    static constexpr FileCalls ofSystem { ::read, ::pread, ::write, ::fsync, ::close,
                                          [] (const char*, const std::function<int()>& toDo) { return toDo(); },
                                          ::readdir, ::closedir, [] (const char*) { return false; } };
    const auto* known = fileCalls.load();
    return known != nullptr ? *known : ofSystem;
}

int statWithinReach (const char* path, struct stat& info)
{
    return askWithinReach<struct stat> (path, info, [] (const char* file, struct stat& told) { return stat (file, &told); });
}

int lstatWithinReach (const char* path, struct stat& info)
{
    return askWithinReach<struct stat> (path, info, [] (const char* file, struct stat& told) { return lstat (file, &told); });
}

int openWithinReach (const char* path, int flags)
{
    // The flags travel in the place of the answer. No mode is passed to open, so they mustn't
    // contain O_CREAT.
    return askWithinReach<int> (path, flags, [] (const char* file, int& wanted) { return open (file, wanted); });
}

bool hasAccess (const char* path, int mode)
{
    return askWithinReach<int> (path, mode, [] (const char* file, int& wanted) { return access (file, wanted); }) == 0;
}
