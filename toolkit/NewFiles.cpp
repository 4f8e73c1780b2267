#include <toolkit/NewFiles.h>
#include <cerrno>

std::atomic<bool (*) (const char*)> makingQuestion { nullptr };

bool mayBeMade (const char* path)
{
    const auto ask = makingQuestion.load();

    if (ask == nullptr || ask (path))
        return true;

    errno = ENODEV;
    return false;
}
