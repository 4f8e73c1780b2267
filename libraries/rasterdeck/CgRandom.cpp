/*
 * Turns a seed into a repeatable series of numbers, for which seedgen must run before uniform, as
 * words that are all 0 yield nothing but 0.
 */
#include <rasterdeck/CgRandom.h>

void CgRandom::seedgen (unsigned long seed)
{
    words[0] = (uint32_t) seed;
    for (uint32_t i = 1; i < words.size(); ++i)
        words[i] = 1812433253u * (words[i - 1] ^ words[i - 1] >> 30) + i;
}

uint32_t CgRandom::draw()
{
    if (position == words.size())
    {
        for (size_t i = 0; i < words.size(); ++i)
        {
            const auto mixed = (words[i] & 0x80000000u) | (words[(i + 1) % 624] & 0x7fffffffu);
            words[i] = words[(i + 397) % 624] ^ mixed >> 1 ^ (mixed & 1 ? 0x9908b0dfu : 0);
        }
        position = 0;
    }

    auto y = words[position++];
    y ^= y >> 11;
    y ^= y << 7 & 0x9d2c5680u;
    y ^= y << 15 & 0xefc60000u;
    return y ^ y >> 18;
}

unsigned CgRandom::uniform (unsigned lo, unsigned hi)
{
    // The draw is scaled to 0 up to below 1: 0x80000000 with 2 and 6 gives 2 + 2 = 4.
    return lo + (unsigned) (int64_t) (draw() * 0x1p-32 * ((double) hi - lo));
}
