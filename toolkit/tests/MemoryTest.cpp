/*
 * Checks that freed memory goes back to the system, that no more is promised than there is, and
 * that calls of the C library keep within a budget. Blocks and frames are written to before they
 * are measured, since the system provides pages only once they are touched. The bounds leave many
 * megabytes of room for whatever else the process holds. Budgets last as long as their scope and
 * can lie within one another.
 */
#include <testkit/TestKit.h>
#include <toolkit/WorkMemory.h>
#include <toolkit/FreeMemory.h>
#include <toolkit/MemoryBudget.h>
#include <toolkit/ObjectMemory.h>
#include <span>

// Small blocks below one that is still in use, and frames that are kept for the next ones.
TEST (Memory, givesBackWhatALargeJobLeft)
{
   #if __has_feature (address_sanitizer) || __has_feature (thread_sanitizer)
    GTEST_SKIP() << "The sanitizer has a heap of its own, and keeps freed memory to watch it.";
   #endif

    constexpr size_t megabyte = 1 << 20, blockSize = 10000;
    useBigPagesForObjects();
    const auto before = getMemoryInUse();
    std::vector<std::unique_ptr<char[]>> blocks;

    for (size_t size = 0; size < 200 * megabyte; size += blockSize)
        std::fill_n (blocks.emplace_back (new char[blockSize]).get(), blockSize, 'x');

    // One of the 20972 blocks survives, so the freed ones may lie below it, where shortening the
    // heap at its end would not reach them.
    auto last = std::move (blocks.back());
    blocks.clear();

    for (auto frame = FrameMemory (20 * megabyte); auto& word : std::span (frame.data(), frame.size()))
        word = 1;

    // A word has four bytes, so the frame had 80 megabytes. With the 200 of the blocks that makes
    // 280, still held although both are freed.
    EXPECT_GT (getMemoryInUse(), before + 250 * megabyte);
    giveBackUnusedMemory();
    EXPECT_LT (getMemoryInUse(), before + 40 * megabyte);
    EXPECT_EQ (last[0], 'x');
}

TEST (Memory, isNotPromisedBeyondWhatThereIs)
{
    constexpr size_t terabyteInWords = size_t (1) << 38, megabyte = 1 << 20;

    for (auto frame = FrameMemory (50 * megabyte); auto& word : std::span (frame.data(), frame.size()))
        word = 1;

    const auto withKeptOne = getMemoryInUse();
    EXPECT_EQ (FrameMemory (terabyteInWords).data(), nullptr);
    // The kept frame had 200 megabytes, and they have to go before the large request is refused.
    EXPECT_LT (getMemoryInUse(), withKeptOne - 150 * megabyte) << "it could have been in the way";
    EXPECT_THROW (WorkMemory { terabyteInWords }, std::bad_alloc);    // of an effect, which would write there
    EXPECT_THROW (WorkMemory::copy (nullptr, terabyteInWords), std::bad_alloc);
}

// Pictures are taken by several threads at once, and written to only then.
TEST (Memory, isPromisedOnlyOnce)
{
    constexpr size_t parts = 4;
    size_t bytes = size_t (256) << 20;

    // Doubles until four such parts no longer fit together, so the twelve frames below must run
    // out, however much the machine has.
    while (hasMemoryFor (parts * bytes))
        bytes *= 2;

    std::vector<FrameMemory> frames;

    for (size_t i = 0; i < 3 * parts; ++i)
        frames.emplace_back (bytes / sizeof (uint32_t));

    EXPECT_NE (frames.front().data(), nullptr);
    EXPECT_EQ (frames.back().data(), nullptr);

    // Takes up what is left in ever smaller frames. The pictures below, of about 8 megabytes each,
    // must still find room.
    for (; bytes > 64 << 20; bytes /= 2)
        frames.emplace_back (bytes / sizeof (uint32_t));

    std::vector<juce::Image> ofWindows;

    for (int i = 0; i < 20; ++i)
        EXPECT_NO_THROW (ofWindows.emplace_back (juce::Image::ARGB, 1920, 1080, true, juce::SoftwareImageType()));
}

// Whatever a library calls, in a table of cases: each gets nothing beyond the budget, and all of it again once something was freed.
TEST (Memory, ofALibraryHasABudget)
{
   #if __has_feature (address_sanitizer) || __has_feature (thread_sanitizer)
    GTEST_SKIP() << "The sanitizer has a heap of its own.";
   #endif

    constexpr size_t megabyte = 1 << 20;
    const std::function<void*()> calls[]
    {
        [] { return std::malloc (8 * megabyte); },
        [] { return std::calloc (8, megabyte); },
        [] { return std::realloc (nullptr, 8 * megabyte); },
        [] { void* made = nullptr; return posix_memalign (&made, 64, 8 * megabyte) == 0 ? made : nullptr; },
        [] { return std::aligned_alloc (64, 8 * megabyte); },
    };

    for (auto& call : calls)
    {
        const MemoryBudget outer (60 * megabyte);
        // Volatile, or the compiler could drop an allocation whose result is merely compared and
        // freed.
        void* volatile first = nullptr;

        {
            const MemoryBudget budget (12 * megabyte);
            first = call();
            EXPECT_NE (first, nullptr);
            EXPECT_EQ (call(), nullptr);

            {
                const MemoryBudget::Pause ours;
                // 8 of 12 megabytes are in use, so the second block fits only because the pause
                // does not count it.
                void* volatile second = call();
                EXPECT_NE (second, nullptr);
                std::free (second);
            }

            std::free (first);
            first = call();
            EXPECT_NE (first, nullptr);
            // Growing counts as 11, not as 8 + 11, and fits into 12. A refused realloc leaves the
            // old block valid, so it is still there to be freed at the end.
            first = std::realloc (first, 11 * megabyte);
            EXPECT_EQ (std::realloc (first, 20 * megabyte), nullptr);
        }

        // 11 + 40 = 51 fit into the outer 60, and 12 more would make 63.
        void* volatile next = std::malloc (40 * megabyte);
        EXPECT_NE (next, nullptr);
        EXPECT_EQ (std::malloc (12 * megabyte), nullptr) << "the outer one has forgotten what is in use";
        std::free (next);
        std::free (first);
    }
}
