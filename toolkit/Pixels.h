// Words 0xAARRGGBB and loops over pictures of them. A kernel says only its formula; the loop runs on all cores, in the widest
// vectors that the processor has. That needs a formula without branches or table look-ups, and -O3 for the library.
#pragma once

#include <toolkit/WorkPool.h>

namespace pixel
{
    constexpr int alpha (uint32_t p)    { return (int) (p >> 24); }
    constexpr int red (uint32_t p)      { return (int) (p >> 16 & 255); }
    constexpr int green (uint32_t p)    { return (int) (p >> 8 & 255); }
    constexpr int blue (uint32_t p)     { return (int) (p & 255); }

    constexpr uint32_t word (int alpha, int red, int green, int blue)
    {
        return (uint32_t) alpha << 24 | (uint32_t) red << 16 | (uint32_t) green << 8 | (uint32_t) blue;
    }

    // The pixel with each colour replaced by f (colour); the alpha stays.
    template <typename Formula>
    constexpr uint32_t mapColours (uint32_t p, Formula f)    { return word (alpha (p), f (red (p)), f (green (p)), f (blue (p))); }

    constexpr int limited (int value)    { return value < 0 ? 0 : value > 255 ? 255 : value; }

    // n / 255, exact up to 65279.
    template <typename Number>
    constexpr Number over255 (Number n)    { return (n + 1 + ((n + 1) >> 8)) >> 8; }

    // Whether every alpha is 255.
    bool isOpaque (const uint32_t* pixels, long width, long height);

    // n / d for d = 1..255 and n up to 255 d, exact, given the single-precision 1 / d.
    constexpr int quotient (int n, float reciprocal)    { return (int) (((float) n + 0.5f) * reciprocal); }

    // The same for n up to 2^24 and any d: the estimate is at most one off.
    constexpr int wideQuotient (int n, int d, float reciprocal)
    {
        const auto estimate = (int) ((float) n * reciprocal);
        const auto rest = n - estimate * d;
        return estimate + (rest >= d ? 1 : 0) - (rest < 0 ? 1 : 0);
    }
}

// Calls rows (first, end) for the rows of a picture, in bands on all cores when it is large enough to gain by that.
template <typename Rows>
void inRows (long width, long height, const Rows& rows)
{
    constexpr long worthSplitting = 262144, pixelsPerBand = 65536;

    if (width * height > worthSplitting)
        inBands (height, std::max (1L, pixelsPerBand / width), rows);
    else
        rows (0L, height);
}

// For static member functions of class templates: compiled once for each width of vectors; the loader picks. It does so before
// it has bound the library's names, so the template must be unknown outside its source: hence the unnamed namespaces.
#if defined (__clang__) && __has_feature (thread_sanitizer)
 #define WIDEST_VECTORS    // the loader would pick before the sanitizer is ready
#elif defined (__clang__)
 #define WIDEST_VECTORS __attribute__ ((target_clones ("avx512bw", "avx2", "default")))     // with lanes of 16 bits
#else
 #define WIDEST_VECTORS __attribute__ ((target_clones ("avx512f", "avx2", "default")))
#endif

// For what is too large for the caches and read next by other cores: then nothing waits until what lay there has come from them. The
// place must be aligned as the vector is. A thread calls finishHandingOver() before it says that it's done.
template <typename Vector>
[[gnu::always_inline]] inline void handOver (const Vector& value, Vector* place)
{
   #if defined (__clang__)
    __builtin_nontemporal_store (value, place);
   #else
    *place = value;
   #endif
}

inline void finishHandingOver()    { std::atomic_thread_fence (std::memory_order_seq_cst); }

namespace
{
    template <typename Formula>
    struct PixelLoop
    {
        WIDEST_VECTORS static void run (uint32_t* pixels, long count, Formula formula)
        {
            for (long i = 0; i < count; ++i)
                pixels[i] = formula (pixels[i]);
        }

        WIDEST_VECTORS static void run (uint32_t* pixels, const uint32_t* others, long count, Formula formula)
        {
            for (long i = 0; i < count; ++i)
                pixels[i] = formula (pixels[i], others[i]);
        }
    };
}

// Each pixel p becomes formula (p).
template <typename Formula>
void eachPixel (uint32_t* pixels, long width, long height, Formula formula)
{
    if (pixels != nullptr && width > 0 && height > 0)
        inRows (1, width * height, [=] (long first, long end) { PixelLoop<Formula>::run (pixels + first, end - first, formula); });
}

// Each pixel p becomes formula (p, q) with the pixel q of another picture of the same size.
template <typename Formula>
void eachPixel (uint32_t* pixels, const uint32_t* others, long width, long height, Formula formula)
{
    if (pixels != nullptr && others != nullptr && width > 0 && height > 0)
        inRows (1, width * height,
                [=] (long first, long end) { PixelLoop<Formula>::run (pixels + first, others + first, end - first, formula); });
}
