#include <toolkit/EndlessFile.h>
#include <linux/magic.h>
#include <string>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

bool isEndless (int file)
{
    struct stat status {};
    struct statfs drive {};

    if (fstat (file, &status) != 0 || status.st_size != 0 || fstatfs (file, &drive) != 0 || drive.f_type != PROC_SUPER_MAGIC)
        return false;

    char path[256] {};
    const auto length = readlink (("/proc/self/fd/" + std::to_string (file)).c_str(), path, sizeof (path));
    return length > 0 && std::string_view (path, (size_t) length).ends_with ("/pagemap");
}
