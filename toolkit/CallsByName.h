// By a path the system's own calls reach whatever the links on its way lead to, also those that a stranger has laid in a folder of several
// users. So the toolkit's files are opened, made, renamed, deleted and protected by whoever knows which links count; until that is told, by
// the system.
#pragma once

#include <atomic>

struct CallsByName
{
    int (*find) (const char* path);                        // a handle that only tells which file it is, for the caller to close
    int (*open) (const char* path, int access);            // a regular file that is there
    int (*make) (const char* path);                        // a new file, for reading and writing
    bool (*makeFolder) (const char* path);
    bool (*remove) (const char* path);                     // or a link, or an empty folder
    bool (*rename) (const char* from, const char* to);     // `errno` is ELOOP when a link doesn't count
};

extern std::atomic<const CallsByName*> callsByName;
const CallsByName& byName();
