#include <toolkit/OutOfReach.h>
#include <cerrno>

std::atomic<bool (*) (const char*)> reachQuestion { nullptr };
thread_local bool asksForReach = false;

bool isOutOfReach (const char* path)
{
    const auto ask = reachQuestion.load();

    if (ask == nullptr || ! ask (path))
        return false;

    errno = ETIMEDOUT;
    return true;
}
