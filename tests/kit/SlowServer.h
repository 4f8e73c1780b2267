// A server that tells of its files, and sends and takes nothing of them: any folder called "Network drive".
#pragma once

#include <testkit/TestKit.h>
#include <toolkit/OutOfReach.h>
#include <climits>
#include <dirent.h>
#include <dlfcn.h>
#include <sys/sendfile.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace test
{
    // waitForServerOf clears isServerSlow itself when it reports a failure, so that calls stuck at
    // that moment go on and the test program ends instead of hanging.
    inline std::atomic<bool> isServerSlow { false }, mayWindowWait { false };
    // These two matter only while isServerSlow is set: without the first statx waits as well,
    // without the second readdir does.
    inline std::atomic<bool> doesServerTell { true }, doesServerList { true };
    // The highest value means no answer at all until isServerSlow is cleared. With 50, a call
    // sleeps fifty times for a millisecond and then goes through.
    inline std::atomic<int> serverTakesMs { std::numeric_limits<int>::max() };    // for each call, while it is slow

    inline void waitForServerOf (const char* path)
    {
        constexpr int longestWaitMs = 20000;
        // The slash belongs to the match: "/mnt/Network drive/a.mov" waits, while the folder
        // "/mnt/Network drive" itself does not.
        const bool isThere = std::strstr (path, "Network drive/") != nullptr;

        // The flag is read again at every turn, so a test that clears it frees the waiting threads
        // within about a millisecond.
        for (int ms = 0; isServerSlow && isThere && ms < serverTakesMs; ++ms)
        {
            // A thread that holds the message manager would freeze the window, so this fails at
            // once and not after 20 seconds. mayWindowWait lifts only the first of the two
            // conditions.
            const bool isWindowWaiting = (asksForReach && ! mayWindowWait) || juce::MessageManager::existsAndIsLockedByCurrentThread();

            if (ms > longestWaitMs || isWindowWaiting)
            {
                isServerSlow = false;
                ADD_FAILURE() << (isWindowWaiting ? "the window stands still" : "nobody can give up");
            }

            usleep (1000);
        }
    }

    inline void waitForServerOf (int handle)
    {
        // Reads and writes of the whole program come through here, so the link is looked up only
        // when it matters.
        if (! isServerSlow)
            return;

        // readlink writes no terminating zero; the cleared array and the size less one supply it.
        // If the call fails, the path stays empty and matches nothing.
        std::array<char, PATH_MAX> path {};
        std::ignore = readlink (("/proc/self/fd/" + std::to_string (handle)).c_str(), path.data(), path.size() - 1);
        waitForServerOf (path.data());
    }

    // In place of the system's own
    inline ssize_t read (int handle, void* data, size_t size)
    {
        waitForServerOf (handle);
        // Goes straight to the kernel, as a call of read() would end up here again.
        return syscall (SYS_read, handle, data, size);
    }

    inline ssize_t pread (int handle, void* data, size_t size, off_t offset)
    {
        waitForServerOf (handle);
        return syscall (SYS_pread64, handle, data, size, offset);
    }

    inline ssize_t write (int handle, const void* data, size_t size)
    {
        waitForServerOf (handle);
        return syscall (SYS_write, handle, data, size);
    }

    inline dirent* readdir (DIR* folder)
    {
        // readdir is no system call, so the next definition in the search order is looked up, once
        // for the program.
        static const auto ofSystem = reinterpret_cast<dirent* (*) (DIR*)> (dlsym (RTLD_NEXT, "readdir"));

        if (! doesServerList)
            waitForServerOf (dirfd (folder));

        return ofSystem (folder);
    }
}

// The sanitizers have put functions of their own there, which call on what is named here.
#if __has_feature (address_sanitizer) || __has_feature (thread_sanitizer)
namespace __interception
{
    extern decltype (&test::read) real_read;
    extern decltype (&test::pread) real_pread;
    extern decltype (&test::write) real_write;
    extern decltype (&test::readdir) real_readdir;

    // Initialising this constant makes the assignments before main() runs; the comma expression
    // then yields true.
    inline const bool areReplaced = (real_read = test::read, real_pread = test::pread, real_write = test::write,
                                     real_readdir = test::readdir, true);
}
#else
// Weak, so that several sources can include this header without a clash of definitions.
extern "C" __attribute__ ((weak)) ssize_t read (int handle, void* data, size_t size)    { return test::read (handle, data, size); }
extern "C" __attribute__ ((weak)) dirent* readdir (DIR* folder)                         { return test::readdir (folder); }

extern "C" __attribute__ ((weak)) ssize_t pread (int handle, void* data, size_t size, off_t offset)
{
    return test::pread (handle, data, size, offset);
}

extern "C" __attribute__ ((weak)) ssize_t write (int handle, const void* data, size_t size)
{
    return test::write (handle, data, size);
}
#endif

extern "C" __attribute__ ((weak)) ssize_t sendfile (int to, int from, off_t* offset, size_t size) noexcept
{
    // Only the file that is read from is looked at, not the target.
    test::waitForServerOf (from);
    return syscall (SYS_sendfile, to, from, offset, size);
}

extern "C" __attribute__ ((weak)) int statx (int folder, const char* path, int flags, unsigned mask, struct statx* info) noexcept
{
    if (! test::doesServerTell)
        test::waitForServerOf (path);

    return (int) syscall (SYS_statx, folder, path, flags, mask, info);
}
