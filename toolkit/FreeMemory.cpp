/*
 * Sums the kernel's available memory and free swap, and measures large requests against it.
 */
#include <toolkit/FreeMemory.h>
#include <fstream>
#include <string>

std::size_t getFreeMemory()
{
    constexpr std::size_t kilobyte = 1024;
    std::ifstream memory ("/proc/meminfo");
    std::size_t free = 0, number = 0;

    for (std::string name, unit; memory >> name >> number && std::getline (memory, unit);)
        if (name == "MemAvailable:" || name == "SwapFree:")
            free += number * kilobyte;

    return free;
}

bool hasMemoryFor (std::size_t bytes)
{
    constexpr std::size_t noticed = 128 << 20;

    if (bytes < noticed)
        return true;

    const auto free = getFreeMemory();
    // Keeps an eighth back: with 800 MB free, less than 700 MB passes. Zero means unknown and
    // refuses nothing.
    return free == 0 || bytes < free - free / 8;
}
