// A network drive whose server can go: any folder called "Network drive".
#pragma once

#include <toolkit/toolkit.h>
#include <dirent.h>
#include <fcntl.h>
#include <mntent.h>
#include <sys/stat.h>
#include <unistd.h>

namespace test
{
    inline std::atomic<bool> isDriveSilent { false }, isDriveWaitedFor { false };

    inline void waitForDrive()
    {
        while (isDriveSilent)
        {
            isDriveWaitedFor = true;
            usleep (1000);
        }
    }

    inline void waitForDriveOf (const char* path)
    {
        if (std::strstr (path, "Network drive") != nullptr)
            waitForDrive();
    }

    // What has just answered is taken to be there for a second.
    inline void silenceDrive()
    {
        juce::Thread::sleep (1100);
        isDriveSilent = true;
    }

    // The system knows that this one is a network drive.
    inline juce::File mountedDrive;
    inline juce::String deviceOfMounted { "server:/films" }, formOfMounted { "nfs4" };

    inline juce::File mountNetworkDrive (const juce::File& in)
    {
        constexpr int tableIsReadAgainAfterMs = 1100;
        mountedDrive = in.getChildFile ("Network drive");
        mountedDrive.createDirectory();
        juce::Thread::sleep (tableIsReadAgainAfterMs);
        return mountedDrive;
    }
}

// In place of the system's own. Several source files of a program may have them.
#define IN_PLACE_OF_SYSTEMS extern "C" __attribute__ ((weak))

IN_PLACE_OF_SYSTEMS int access (const char* path, int mode) noexcept
{
    test::waitForDriveOf (path);
    return faccessat (AT_FDCWD, path, mode, 0);
}

IN_PLACE_OF_SYSTEMS int stat (const char* path, struct stat* info) noexcept
{
    test::waitForDriveOf (path);
    return fstatat (AT_FDCWD, path, info, 0);
}

IN_PLACE_OF_SYSTEMS int stat64 (const char* path, struct stat64* info) noexcept
{
    test::waitForDriveOf (path);
    return fstatat64 (AT_FDCWD, path, info, 0);
}

IN_PLACE_OF_SYSTEMS DIR* opendir (const char* path)
{
    test::waitForDriveOf (path);
    const int folder = open (path, O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    return folder >= 0 ? fdopendir (folder) : nullptr;
}

IN_PLACE_OF_SYSTEMS FILE* setmntent (const char* name, const char* mode) noexcept
{
    if (test::mountedDrive == juce::File())
        return std::fopen (name, mode);

    const auto path = test::mountedDrive.getFullPathName().replace (" ", "\\040");
    auto* table = std::tmpfile();
    std::fputs (("/dev/sda1 / ext4 rw 0 0\n" + test::deviceOfMounted + " " + path + " " + test::formOfMounted + " rw 0 0\n").toRawUTF8(), table);
    std::rewind (table);
    return table;
}
