// A network drive whose server can go: any folder called "Network drive". One source file of a test program includes this.
#pragma once

#include <toolkit/toolkit.h>
#include <fcntl.h>
#include <unistd.h>

namespace test
{
    inline std::atomic<bool> isDriveSilent { false };

    inline void waitForDrive()
    {
        while (isDriveSilent)
            usleep (1000);
    }
}

// In place of the system's own
extern "C" int access (const char* path, int mode) noexcept
{
    if (std::strstr (path, "Network drive") != nullptr)
        test::waitForDrive();

    return faccessat (AT_FDCWD, path, mode, 0);
}
