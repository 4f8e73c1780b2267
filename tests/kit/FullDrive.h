// While it lives, files can't grow beyond a few bytes: writing fails as on a full drive, first with a short write.
#pragma once

#include <csignal>
#include <sys/resource.h>

struct FullDrive
{
    FullDrive()
    {
        getrlimit (RLIMIT_FSIZE, &before);
        const rlimit now { 1000, before.rlim_max };
        setrlimit (RLIMIT_FSIZE, &now);
    }

    ~FullDrive()
    {
        setrlimit (RLIMIT_FSIZE, &before);
        std::signal (SIGXFSZ, earlierHandler);
    }

    rlimit before {};
    void (*earlierHandler) (int) = std::signal (SIGXFSZ, SIG_IGN);
};
