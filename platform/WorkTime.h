// How long the calling thread has worked, in seconds of a processor: a limit for it holds on a busy machine, and however slow a drive is.
// What the processes that read files have worked for it counts as well.
#pragma once

#include <ctime>

namespace desktop
{
    inline thread_local double secondsOfReaders = 0;

    inline double secondsOfWork()
    {
        timespec spent {};
        clock_gettime (CLOCK_THREAD_CPUTIME_ID, &spent);
        return secondsOfReaders + double (spent.tv_sec) + double (spent.tv_nsec) * 1e-9;
    }
}
