#include <toolkit/OutOfReach.h>
#include <cerrno>
#include <unistd.h>

std::atomic<bool (*) (const char*)> reachQuestion { nullptr };
thread_local bool asksForReach = false;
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
    static constexpr FileCalls ofSystem { ::read, ::pread, ::write, ::fsync, ::close,
                                          [] (const char*, const std::function<int()>& toDo) { return toDo(); },
                                          ::readdir, ::closedir };
    const auto* known = fileCalls.load();
    return known != nullptr ? *known : ofSystem;
}
