/*
 * Gets zeroed pixel memory from calloc when it is small and from page mappings of 2 MiB alignment
 * from 4 MiB on. The destructor repeats the constructor's size test to choose between munmap and
 * free, so both must keep using the same functions. After a failure the count is 0 and the pointer
 * null, which free accepts.
 */
#include <rasterdeck/FrameMemory.h>
#include <sys/mman.h>

namespace
{
    constexpr size_t bigPage = 2 << 20, smallestMapping = 4 << 20;

    size_t mappedBytes (size_t words)    { return (words * sizeof (uint32_t) + bigPage - 1) / bigPage * bigPage; }
    bool isMapped (size_t words)         { return words >= smallestMapping / sizeof (uint32_t); }

    // Whole big pages: the system gives them only to memory that begins at one.
    uint32_t* mapPages (size_t bytes)
    {
        auto* start = (char*) mmap (nullptr, bytes + bigPage, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
        if (start == MAP_FAILED)
            return nullptr;

        // For a start 0.5 MiB past a boundary, 1.5 MiB go here and the other 0.5 MiB behind the
        // block.
        const auto before = (bigPage - (size_t) start % bigPage) % bigPage;
        if (before > 0)
            munmap (start, before);
        munmap (start + before + bytes, bigPage - before);
        madvise (start + before, bytes, MADV_HUGEPAGE);
        return (uint32_t*) (start + before);
    }
}

FrameMemory::FrameMemory (size_t wanted)
{
    if (wanted == 0 || wanted > SIZE_MAX / 16)
        return;

    words = isMapped (wanted) ? mapPages (mappedBytes (wanted)) : (uint32_t*) std::calloc (wanted, sizeof (uint32_t));
    count = words != nullptr ? wanted : 0;
}

FrameMemory::~FrameMemory()
{
    if (isMapped (count))
        munmap (words, mappedBytes (count));
    else
        std::free (words);
}
