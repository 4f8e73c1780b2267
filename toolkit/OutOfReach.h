// A network drive whose server is gone holds up whoever asks it for a file, maybe for ever. The toolkit's files ask here first, so that after
// a while they are missing instead, as those of a drive that isn't plugged in.
#pragma once

#include <atomic>
#include <dirent.h>
#include <functional>
#include <memory>
#include <string>
#include <sys/stat.h>

// `errno` tells why. The question is put by whoever knows the drives; until then nothing is out of reach.
bool isOutOfReach (const char* path);
extern std::atomic<bool (*) (const char* path)> reachQuestion;

// For another thread that the message thread waits for.
extern thread_local bool asksForReach;

// A thread does without a drive that it has given up: what it has read in part mustn't be taken for all. 0: it has given up none, as whoever
// gets a new job.
extern thread_local int attemptOfThread;

// Though its drive answers, a server can take minutes for a file, or never send it. These calls give up after a while: `errno` is ETIMEDOUT
// then, and the drive is out of reach for whoever called, on the message thread until the call has ended after all. Who reads or writes by
// them closes the file by them, too: its number stays taken for as long as a call uses it.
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
    bool (*isOfServer) (const char* path);    // for who calls libraries that open files themselves. Any thread
};

const FileCalls& withinReach();
extern std::atomic<const FileCalls*> fileCalls;    // of whoever knows the drives; until then the system's

// What one call of the system says about a path: 0, or -1 when it tells nothing, and `errno` why.
template <typename Answer>
int askWithinReach (const char* path, Answer& answer, int (*question) (const char*, Answer&))
{
    if (! withinReach().isOfServer (path))
        return question (path, answer);

    const auto late = std::make_shared<Answer> (answer);    // the call may outlast whoever asks
    const int result = withinReach().byName (path, [late, question, copy = std::string (path)] { return question (copy.c_str(), *late); });

    if (result >= 0)
        answer = *late;

    return result;
}

// What takes several such calls, or one of a library. It has all that it uses.
template <typename Answer>
Answer answerWithinReach (const char* path, const std::function<Answer()>& question, const Answer& withoutOne = {})
{
    if (! withinReach().isOfServer (path))
        return question();

    const auto late = std::make_shared<Answer>();
    const auto ask = [=] { *late = question(); return 0; };
    return withinReach().byName (path, ask) == 0 ? *late : withoutOne;
}

// As the system's own
bool hasAccess (const char* path, int mode);
int statWithinReach (const char* path, struct stat&);
int lstatWithinReach (const char* path, struct stat&);
int openWithinReach (const char* path, int flags);
