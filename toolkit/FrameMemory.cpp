#include <toolkit/FrameMemory.h>
#include <toolkit/ObjectMemory.h>
#include <toolkit/PictureMemory.h>
#include <toolkit/Pixels.h>
#include <sys/mman.h>

namespace
{
    constexpr size_t bigPage = 2 << 20, smallestMapping = 1 << 20, mostIdle = 256 << 20;

    size_t mappedBytes (size_t words)    { return (words * sizeof (uint32_t) + bigPage - 1) / bigPage * bigPage; }
    bool isMapped (size_t words)         { return words >= smallestMapping / sizeof (uint32_t); }

    // Whole big pages: the system gives them only to memory that begins at one.
    uint32_t* mapPages (size_t bytes)
    {
        auto* start = (char*) mmap (nullptr, bytes + bigPage, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
        if (start == MAP_FAILED)
            return nullptr;

        const auto before = (bigPage - (size_t) start % bigPage) % bigPage;
        if (before > 0)
            munmap (start, before);
        munmap (start + before + bytes, bigPage - before);
        madvise (start + before, bytes, MADV_HUGEPAGE);
        return (uint32_t*) (start + before);
    }

    // Frames that were given back, the oldest first.
    class IdleFrames
    {
    public:
        static IdleFrames& get()
        {
            static auto& frames = *new IdleFrames;      // canvases may outlive every static object
            return frames;
        }

        uint32_t* take (size_t bytes)
        {
            const std::lock_guard hold (lock);
            const auto found = std::find_if (frames.rbegin(), frames.rend(), [=] (auto& frame) { return frame.second == bytes; });
            if (found == frames.rend())
                return nullptr;

            auto* words = found->first;
            frames.erase (std::next (found).base());
            total -= bytes;
            return words;
        }

        void give (uint32_t* words, size_t bytes)
        {
            const std::lock_guard hold (lock);
            frames.emplace_back (words, bytes);

            total += bytes;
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
            for (; total > most; frames.erase (frames.begin()))
            {
                munmap (frames.front().first, frames.front().second);
                total -= frames.front().second;
            }
        }

        std::mutex lock;
        std::vector<std::pair<uint32_t*, size_t>> frames;
        size_t total = 0;
    };
}

FrameMemory::FrameMemory (size_t wanted)
{
    if (wanted == 0 || wanted > SIZE_MAX / 16)
        return;

    if (! isMapped (wanted))
        words = (uint32_t*) std::calloc (wanted, sizeof (uint32_t));
    else if ((words = IdleFrames::get().take (mappedBytes (wanted))) != nullptr)
        inRows (1, (long) wanted, [this] (long first, long end) { std::fill (words + first, words + end, 0u); });
    else
        words = mapPages (mappedBytes (wanted));

    count = words != nullptr ? wanted : 0;
}

FrameMemory FrameMemory::scratch (size_t wanted)
{
    FrameMemory memory;

    if (wanted > 0 && wanted <= SIZE_MAX / 16)
        memory.words = isMapped (wanted) ? IdleFrames::get().take (mappedBytes (wanted))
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
    if (isMapped (count))
        IdleFrames::get().give (words, mappedBytes (count));
    else
        std::free (words);
}

void releaseIdleFrames()    { IdleFrames::get().releaseAll(); }

std::shared_ptr<unsigned char> getPictureMemory (size_t bytes, bool isCleared)
{
    const auto words = (bytes + sizeof (uint32_t) - 1) / sizeof (uint32_t);
    const auto memory = std::make_shared<FrameMemory> (isCleared ? FrameMemory (words) : FrameMemory::scratch (words));
    return { memory, reinterpret_cast<unsigned char*> (memory->data()) };
}
