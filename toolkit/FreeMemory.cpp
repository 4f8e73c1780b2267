#include <toolkit/FreeMemory.h>
#include <fstream>
#include <string>

bool hasMemoryFor (std::size_t bytes)
{
    constexpr std::size_t kilobyte = 1024, noticed = 128 * kilobyte * kilobyte;

    if (bytes < noticed)
        return true;

    std::ifstream memory ("/proc/meminfo");
    std::size_t free = 0, number = 0;

    for (std::string name, unit; memory >> name >> number && std::getline (memory, unit);)
        if (name == "MemAvailable:" || name == "SwapFree:")
            free += number * kilobyte;

    return free == 0 || bytes < free - free / 8;    // some systems don't tell
}
