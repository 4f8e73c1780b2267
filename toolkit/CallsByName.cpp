#include <toolkit/CallsByName.h>
#include <cstdio>
#include <fcntl.h>

std::atomic<const CallsByName*> callsByName { nullptr };

const CallsByName& byName()
{
    static constexpr CallsByName ofSystem { [] (const char* path) { return open (path, O_PATH | O_NOFOLLOW | O_CLOEXEC); },
                                            [] (const char* path) { return std::remove (path) == 0; },
                                            [] (const char* from, const char* to) { return std::rename (from, to) == 0; } };
    const auto* known = callsByName.load();
    return known != nullptr ? *known : ofSystem;
}
