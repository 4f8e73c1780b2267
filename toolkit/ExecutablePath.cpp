#include <dlfcn.h>
#include <unistd.h>

// JUCE lies in a shared library here. This answer makes File::currentExecutableFile the running program, which the web
// view starts as its helper process.
extern "C" int toolkit_dladdr (const void*, Dl_info* info)
{
    static char path[4096];
    const auto length = readlink ("/proc/self/exe", path, sizeof (path) - 1);
    path[length > 0 ? length : 0] = 0;
    *info = {};
    info->dli_fname = path;
    return 1;
}
