// A server that tells of its files, and sends nothing of them: any folder called "Network drive".
#pragma once

#include <testkit/TestKit.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace test
{
    inline std::atomic<bool> isServerSlow { false };

    inline void waitForServerOf (int handle)
    {
        constexpr int longestWaitMs = 20000;
        const juce::File opened ("/proc/self/fd/" + juce::String (handle));
        const auto isThere = [&] { return opened.getNativeLinkedTarget().contains ("Network drive/"); };

        for (int ms = 0; isServerSlow && isThere(); ++ms)
        {
            if (ms > longestWaitMs || juce::MessageManager::existsAndIsCurrentThread())
            {
                isServerSlow = false;
                ADD_FAILURE() << (ms == 0 ? "the window stands still" : "nobody can give up");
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
