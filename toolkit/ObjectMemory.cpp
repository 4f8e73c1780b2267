#include <toolkit/ObjectMemory.h>
#include <toolkit/toolkit.h>
#include <malloc.h>
#include <sys/mman.h>

void useBigPagesForObjects()
{
    constexpr int reserved = 512 << 20, largestBlock = 32 << 20, step = 64 << 20;    // reserved addresses take no memory
    constexpr size_t bigPage = 2 << 20;

    static const bool isDone = []
    {
        mallopt (M_MMAP_THRESHOLD, largestBlock);      // larger ones are mapped by themselves, and given back
        mallopt (M_TRIM_THRESHOLD, std::numeric_limits<int>::max());
        mallopt (M_TOP_PAD, reserved);

        // The heap grows by the reserve, which begins where the last block that fitted in ends.
        auto* const before = (char*) sbrk (0);
        void* volatile block = std::malloc (largestBlock - 4096);    // volatile, or the compiler leaves both calls out
        std::free (block);
        auto* const after = (char*) sbrk (0);
        mallopt (M_TOP_PAD, step);

        if (auto* const start = (char*) (((size_t) before + bigPage - 1) / bigPage * bigPage); start < after)
            madvise (start, (size_t) (after - start), MADV_HUGEPAGE);

        return true;
    }();
    juce::ignoreUnused (isDone);
}
