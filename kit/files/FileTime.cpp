/*
 * Reads and sets the modification time of a file, to the nanosecond where the drive keeps it.
 */
#include <kit/files/FileTime.h>
#include <platform/InPlace.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

using juce::File;

std::optional<timespec> Utilities::getTimeOf (const File& file)
{
    struct stat info {};
    // Follows links, and gives nothing for folders, devices or a missing file.
    return stat (file.getFullPathName().toRawUTF8(), &info) == 0 && S_ISREG (info.st_mode) ? std::optional (info.st_mtim) : std::nullopt;
}

bool Utilities::giveTime (const File& file, timespec written)
{
    // The first entry is the access time, the second the modification time.
    const timespec times[] { { .tv_nsec = UTIME_NOW }, written };    // some drives take none or both
    const int handle = desktop::inPlace::openExisting (file, O_RDONLY | O_CLOEXEC);

    if (handle < 0)
        return false;

    const bool isGiven = futimens (handle, times) == 0;
    close (handle);
    return isGiven;
}
