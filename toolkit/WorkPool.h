// The process's threads for splitting one job into pieces: bands of a picture, thumbnails of a page. One thread a core.
#pragma once

#include <toolkit/toolkit.h>

namespace WorkPool
{
    // Calls work (i) for every i from 0 to pieces - 1, on the calling thread and on whichever pool threads are free, and returns
    // when all are done. It never waits for a thread to arrive, only for pieces that were begun, so it may be called from
    // several threads at once and from inside a piece. Free threads help the oldest job first. The first exception is rethrown.
    void run (int pieces, const std::function<void (int)>& work);

    int numThreads();
}

// The same for rows of a picture: calls band (first, end) for pieces of at most rowsPerBand rows.
void inBands (long rows, long rowsPerBand, const std::function<void (long first, long end)>& band);
