// A network drive whose server is gone holds up whoever asks it for a file, maybe for ever. The toolkit's files ask here first, so that on
// the message thread they are missing instead, as those of a drive that isn't plugged in.
#pragma once

#include <atomic>
#include <dirent.h>
#include <functional>
#include <sys/types.h>

// `errno` tells why. The question is put by whoever knows the drives; until then nothing is out of reach.
bool isOutOfReach (const char* path);
extern std::atomic<bool (*) (const char* path)> reachQuestion;

// For another thread that the message thread waits for.
extern thread_local bool asksForReach;

// Though its drive answers, a server can take minutes for a file, or never send it. On the message thread these calls give up after a while:
// `errno` is ETIMEDOUT then, and the drive is out of reach until the call has ended after all. Elsewhere they are the system's own. Who reads
// or writes by them closes the file by them, too: its number stays taken for as long as a call uses it.
struct FileCalls
{
    ssize_t (*read) (int file, void* data, size_t size);
    ssize_t (*readAt) (int file, void* data, size_t size, off_t place);
    ssize_t (*write) (int file, const void* data, size_t size);
    int (*sync) (int file);
    int (*close) (int file);
    int (*byName) (const char* path, const std::function<int()>& toDo);    // whatever else returns an open file, 0, or -1
    dirent* (*nextIn) (DIR*);
    int (*closeFolder) (DIR*);
};

const FileCalls& withinReach();
extern std::atomic<const FileCalls*> fileCalls;    // of whoever knows the drives; until then the system's
