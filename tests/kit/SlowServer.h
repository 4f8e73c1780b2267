// A server that tells of its files, and sends and takes nothing of them: any folder called "Network drive".
#pragma once

#include <testkit/TestKit.h>
#include <toolkit/OutOfReach.h>
#include <climits>
#include <sys/syscall.h>
#include <unistd.h>

namespace test
{
    inline std::atomic<bool> isServerSlow { false }, mayWindowWait { false };
    inline std::atomic<int> serverTakesMs { std::numeric_limits<int>::max() };    // for each call, while it is slow

    inline void waitForServerOf (int handle)
    {
        constexpr int longestWaitMs = 20000;
        std::array<char, PATH_MAX> path {};
        std::ignore = readlink (("/proc/self/fd/" + std::to_string (handle)).c_str(), path.data(), path.size() - 1);
        const bool isThere = std::strstr (path.data(), "Network drive/") != nullptr;

        for (int ms = 0; isServerSlow && isThere && ms < serverTakesMs; ++ms)
        {
            const bool isWindowWaiting = (asksForReach && ! mayWindowWait) || juce::MessageManager::existsAndIsCurrentThread();

            if (ms > longestWaitMs || isWindowWaiting)
            {
                isServerSlow = false;
                ADD_FAILURE() << (isWindowWaiting ? "the window stands still" : "nobody can give up");
            }

            usleep (1000);
        }
    }
}

// In place of the system's own
extern "C" __attribute__ ((weak)) ssize_t read (int handle, void* data, size_t size)
{
    test::waitForServerOf (handle);
    return syscall (SYS_read, handle, data, size);
}

extern "C" __attribute__ ((weak)) ssize_t pread (int handle, void* data, size_t size, off_t offset)
{
    test::waitForServerOf (handle);
    return syscall (SYS_pread64, handle, data, size, offset);
}

extern "C" __attribute__ ((weak)) ssize_t write (int handle, const void* data, size_t size)
{
    test::waitForServerOf (handle);
    return syscall (SYS_write, handle, data, size);
}
