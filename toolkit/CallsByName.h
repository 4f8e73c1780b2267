// By a path the system's own calls reach whatever the links on its way lead to, also those that a stranger has laid in a folder of several
// users. So the toolkit's files are renamed, deleted and protected by whoever knows which links count; until that is told, by the system.
#pragma once

#include <atomic>

struct CallsByName
{
    int (*find) (const char* path);                        // a handle that only tells which file it is, for the caller to close
    bool (*remove) (const char* path);                     // or a link, or an empty folder
    bool (*rename) (const char* from, const char* to);     // `errno` is ELOOP when a link doesn't count
};

extern std::atomic<const CallsByName*> callsByName;
const CallsByName& byName();
