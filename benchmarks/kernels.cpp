#include <benchmarks/Case.h>

// A copy makes figures comparable between machines: one thread copies a frame that isn't in the cache.
static void copyFrames (benchmark::State& state)
{
    std::vector<std::vector<uint32_t>> frames (12, std::vector<uint32_t> (1920 * 1080, 0xff336699));
    size_t i = 0;
    for (auto _ : state)
    {
        std::copy (frames[i % 12].begin(), frames[i % 12].end(), frames[(i + 6) % 12].begin());
        ++i;
    }
}

static const Case copy { "C0", "copy of a frame, the unit of all goals", 1, copyFrames, copyFrames };
