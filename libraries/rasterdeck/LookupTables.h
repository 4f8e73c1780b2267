// The weights of the colours in a pixel's luminance, and the integer fractions that all kernels share.
#pragma once

#include <toolkit/Pixels.h>

namespace luminance
{
    constexpr std::array<float, 256> weighted (double weight)
    {
        std::array<float, 256> table {};
        for (int i = 0; i < 256; ++i)
            table[(size_t) i] = (float) (i * weight);
        return table;
    }
}

inline constexpr auto REDTABLE = luminance::weighted (0.299), GREENTABLE = luminance::weighted (0.587),
    BLUETABLE = luminance::weighted (0.114);

// The tables are constants. Nothing in the program calls these.
inline void CreateLookUpTable() {}
inline void DeleteLookUpTable() {}

namespace luminance
{
    // A table's entry without the table, which vectors can't read quickly. The first factor has few enough digits for an exact
    // product, the second one adds the rest.
    constexpr float entry (int i, float most, float rest)    { return (float) i * most + (float) i * rest; }

    constexpr float mostOf (double weight)    { return (float) ((int) (weight * 65536)) / 65536; }
    constexpr float restOf (double weight)    { return (float) (weight - (double) mostOf (weight)); }

    constexpr float redOf (int i)      { return entry (i, mostOf (0.299), restOf (0.299)); }
    constexpr float greenOf (int i)    { return entry (i, mostOf (0.587), restOf (0.587)); }
    constexpr float blueOf (int i)     { return entry (i, mostOf (0.114), restOf (0.114)); }

    // REDTABLE[r] + GREENTABLE[g] + BLUETABLE[b]
    constexpr float exact (uint32_t p)    { return redOf (pixel::red (p)) + greenOf (pixel::green (p)) + blueOf (pixel::blue (p)); }

    // (299 r + 587 g + 114 b) / 1000; the division by 1000 in two steps that fit into 32 bits.
    constexpr int whole (uint32_t p)
    {
        return (int) ((uint32_t) (299 * pixel::red (p) + 587 * pixel::green (p) + 114 * pixel::blue (p)) / 8 * 33555u >> 22);
    }
}

// n / 100, exact up to 43698.
constexpr int over100 (int n)    { return (int) ((uint32_t) n * 5243u >> 19); }

// An alpha at so many percent.
constexpr int alphaAt (int alpha, int percent)    { return over100 (alpha * percent + 50); }

// What two layers of these alphas cover together.
constexpr int alphaUnion (int i, int j)    { return i + j - pixel::over255 (i * j + 127); }

constexpr int percentage (int value)    { return value < 0 ? 0 : value > 100 ? 100 : value; }
