/*
 * Looks for a pixel that isn't opaque, in bands that stop early once one of them has found it.
 */
#include <toolkit/Pixels.h>

bool pixel::isOpaque (const uint32_t* pixels, long width, long height)
{
    std::atomic<bool> opaque { true };

    inRows (1, width * height, [&] (long first, long end)
    {
        // ANDing a piece keeps the top byte at ff only if each alpha is 255: ff and fe give fe,
        // and the word falls below 0xff000000.
        for (constexpr long piece = 4096; first < end && opaque.load (std::memory_order_relaxed); first += piece)
            if (std::accumulate (pixels + first, pixels + std::min (end, first + piece), ~0u, std::bit_and<>()) < 0xff000000)
                opaque = false;
    });
    return opaque;
}
