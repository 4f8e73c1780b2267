#include <toolkit/FrameMemory.h>
#include <toolkit/FreeMemory.h>
#include <toolkit/ObjectMemory.h>
#include <toolkit/PictureMemory.h>
#include <toolkit/Pixels.h>
#include <sys/mman.h>

namespace
{
    constexpr size_t megabyte = 1 << 20, bigPage = 2 * megabyte;

    // The system counts a frame only once it is written to, so several threads would all be promised the same memory.
    std::atomic<size_t> mapped { 0 };

    // Windows and thumbnails need small ones, and nobody there expects to get none.
    bool hasMemoryForFrame (size_t bytes)
    {
        constexpr size_t small = 64 * megabyte;
        const auto all = mapped.load(), used = bytes > small ? getMemoryInUse() : all;
        return hasMemoryFor (std::max (bytes, all - std::min (all, used)));
    }

    void unmapPages (void* start, size_t bytes)
    {
        munmap (start, bytes);
        mapped -= bytes;
    }

    // Whole big pages: the system gives them only to memory that begins at one.
    void* mapPages (size_t bytes)
    {
        mapped += bytes;
        constexpr int flags = MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE;
        auto* start = (char*) (hasMemoryForFrame (bytes) ? mmap (nullptr, bytes + bigPage, PROT_READ | PROT_WRITE, flags, -1, 0)
                                                         : MAP_FAILED);
        if (start == MAP_FAILED)
        {
            mapped -= bytes;
            return nullptr;
        }

        const auto before = (bigPage - (size_t) start % bigPage) % bigPage;
        if (before > 0)
            munmap (start, before);
        munmap (start + before + bytes, bigPage - before);
        madvise (start + before, bytes, MADV_HUGEPAGE);
        return start + before;
    }

    // Frames of similar size. Those that were given back are kept for the next ones, on whichever thread they are wanted.
    class Frames
    {
    public:
        using Make = void* (*) (size_t bytes);              // zero-filled
        using End = void (*) (void*, size_t bytes);

        Frames (size_t unit, size_t most, Make m, End e) : roundedTo (unit), mostIdle (most), make (m), end (e) {}

        size_t rounded (size_t words) const    { return (words * sizeof (uint32_t) + roundedTo - 1) / roundedTo * roundedTo; }

        uint32_t* makeNew (size_t words)
        {
            auto* start = make (rounded (words));

            if (start == nullptr)    // those that are kept may be in its way
            {
                releaseAll();
                start = make (rounded (words));
            }

            return (uint32_t*) start;
        }

        uint32_t* takeIdle (size_t words)
        {
            const std::lock_guard hold (lock);
            const auto found = std::find_if (idle.rbegin(), idle.rend(),
                                             [bytes = rounded (words)] (auto& frame) { return frame.second == bytes; });
            if (found == idle.rend())
                return nullptr;

            auto* start = found->first;
            total -= found->second;
            idle.erase (std::next (found).base());
            return (uint32_t*) start;
        }

        void give (uint32_t* start, size_t words)
        {
            const std::lock_guard hold (lock);
            idle.emplace_back (start, rounded (words));
            total += rounded (words);
            release (mostIdle);
        }

        void releaseAll()
        {
            const std::lock_guard hold (lock);
            release (0);
        }

    private:
        void release (size_t most)
        {
            auto oldest = idle.begin();
            for (; total > most; ++oldest)
            {
                end (oldest->first, oldest->second);
                total -= oldest->second;
            }
            idle.erase (idle.begin(), oldest);
        }

        const size_t roundedTo, mostIdle;                   // bytes
        const Make make;
        const End end;
        std::mutex lock;
        std::vector<std::pair<void*, size_t>> idle;         // the oldest first
        size_t total = 0;
    };

    // Neither is ever deleted: canvases may outlive every static object.
    Frames& largeFrames()
    {
        static auto& frames = *new Frames (bigPage, 256 * megabyte, mapPages, unmapPages);
        return frames;
    }

    // Thumbnails above all. From the heap they would come by threads, and each thread's part would keep room for as many as it ever had.
    Frames& mediumFrames()
    {
        static auto& frames = *new Frames (4096, 16 * megabyte, [] (size_t bytes) { return std::calloc (1, bytes); },
                                           [] (void* start, size_t) { std::free (start); });
        return frames;
    }

    Frames* framesOf (size_t words)    // none: so small that the heap is best
    {
        const auto bytes = words * sizeof (uint32_t);
        return bytes >= megabyte ? &largeFrames() : bytes >= megabyte / 32 ? &mediumFrames() : nullptr;
    }
}

FrameMemory::FrameMemory (size_t wanted)
{
    if (wanted == 0 || wanted > SIZE_MAX / 16)
        return;

    if (auto* frames = framesOf (wanted); frames == nullptr)
        words = (uint32_t*) std::calloc (wanted, sizeof (uint32_t));
    else if ((words = frames->takeIdle (wanted)) != nullptr)
        inRows (1, (long) wanted, [this] (long first, long end) { std::fill (words + first, words + end, 0u); });
    else
        words = frames->makeNew (wanted);

    count = words != nullptr ? wanted : 0;
}

FrameMemory FrameMemory::scratch (size_t wanted)
{
    FrameMemory memory;

    if (wanted > 0 && wanted <= SIZE_MAX / 16)
        memory.words = framesOf (wanted) != nullptr ? framesOf (wanted)->takeIdle (wanted)
                                                    : (uint32_t*) std::malloc (wanted * sizeof (uint32_t));

    if (memory.words == nullptr)
        return FrameMemory (wanted);

    memory.count = wanted;
    return memory;
}

FrameMemory FrameMemory::copy (const uint32_t* pixels, size_t wanted)
{
    auto memory = scratch (wanted);
    inRows (1, (long) memory.count, [&] (long first, long end) { std::copy (pixels + first, pixels + end, memory.words + first); });
    return memory;
}

FrameMemory::~FrameMemory()
{
    if (auto* frames = framesOf (count))
        frames->give (words, count);
    else
        std::free (words);
}

void releaseIdleFrames()
{
    largeFrames().releaseAll();
    mediumFrames().releaseAll();
}

std::shared_ptr<unsigned char> getPictureMemory (size_t bytes, bool isCleared)
{
    const auto words = (bytes + sizeof (uint32_t) - 1) / sizeof (uint32_t);
    const auto memory = std::make_shared<FrameMemory> (isCleared ? FrameMemory (words) : FrameMemory::scratch (words));

    if (memory->data() == nullptr && words > 0)
        throw std::bad_alloc();

    return { memory, reinterpret_cast<unsigned char*> (memory->data()) };
}
