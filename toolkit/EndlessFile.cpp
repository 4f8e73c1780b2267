/*
 * Tells from a file's size, its stored blocks and its file system whether reading it would go on
 * practically for ever. If the system won't say, the answer is no.
 */
#include <toolkit/EndlessFile.h>
#include <linux/magic.h>
#include <string>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

// Some programs between the system and a drive never tell how much room a file takes.
static bool isNearlyAllHoles (const struct stat& status, const struct statfs& drive)
{
    // A file of 5 GiB counts when less than about 51 MiB of it is stored.
    constexpr off_t harmless = off_t (4) << 30, leastFull = 100, blockSize = 512;
    return status.st_size > harmless && status.st_blocks * blockSize < status.st_size / leastFull
        && (status.st_blocks != 0 || drive.f_type != FUSE_SUPER_MAGIC);
}

bool isEndless (int file)
{
    struct stat status {};
    struct statfs drive {};

    if (fstat (file, &status) != 0 || fstatfs (file, &drive) != 0)
        return false;

    if (status.st_size != 0 || drive.f_type != PROC_SUPER_MAGIC)
        return isNearlyAllHoles (status, drive);

    // readlink adds no zero at the end, so the text is taken by its length.
    char path[256] {};
    const auto length = readlink (("/proc/self/fd/" + std::to_string (file)).c_str(), path, sizeof (path));
    return length > 0 && std::string_view (path, (size_t) length).ends_with ("/pagemap");
}
