#include <toolkit/ObjectMemory.h>
#include <toolkit/toolkit.h>
#include <fstream>
#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

static constexpr int reserved = 512 << 20, largestBlock = 32 << 20, step = 64 << 20;    // reserved addresses take no memory

// The heap grows by the reserve, which begins where the last block that fitted in ends.
static void reserveBigPages()
{
    constexpr size_t bigPage = 2 << 20;

    mallopt (M_TOP_PAD, reserved);
    auto* const before = (char*) sbrk (0);
    void* volatile block = std::malloc (largestBlock - 4096);    // volatile, or the compiler leaves both calls out
    std::free (block);
    auto* const after = (char*) sbrk (0);
    mallopt (M_TOP_PAD, step);

    if (auto* const start = (char*) (((size_t) before + bigPage - 1) / bigPage * bigPage); start < after)
        madvise (start, (size_t) (after - start), MADV_HUGEPAGE);
}

void useBigPagesForObjects()
{
    static const bool isDone = []
    {
        mallopt (M_MXFAST, 0);                                   // freed blocks join at once, not all together now and then
        mallopt (M_MMAP_THRESHOLD, largestBlock);                // larger ones are mapped by themselves, and given back
        mallopt (M_TRIM_THRESHOLD, reserved + 2 * step);         // or the reserve would go with the first block that is freed
        reserveBigPages();
        return true;
    }();
    juce::ignoreUnused (isDone);
}

size_t getMemoryInUse()
{
    size_t pages = 0, resident = 0;
    std::ifstream ("/proc/self/statm") >> pages >> resident;
    return resident * (size_t) sysconf (_SC_PAGESIZE);
}

void giveBackUnusedMemory()
{
    releaseIdleFrames();
    malloc_trim (0);
}
