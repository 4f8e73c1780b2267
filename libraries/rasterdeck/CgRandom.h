// The seeded generator of layouts and noise. Saved layouts depend on its numbers.
#pragma once

#include <toolkit/toolkit.h>

// A Mersenne twister that delivers its 624 seed words before it first twists them, unlike std::mt19937.
class CgRandom
{
public:
    void seedgen (unsigned long seed);
    unsigned uniform (unsigned lo, unsigned hi);        // lo to hi - 1, or lo when both are equal

private:
    uint32_t draw();

    std::array<uint32_t, 624> words {};
    size_t position = 0;
};
