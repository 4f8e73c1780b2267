// Half of the channels of 16 pixels in 16-bit lanes, for formulas whose values stay below 65536: they take two thirds of the
// time of the same formula in 32-bit lanes. Behaves like a number, so that one template serves both.
#pragma once

#include <toolkit/Pixels.h>

struct NarrowChannels
{
    static constexpr long pixels = 16;
    using Lanes = uint16_t __attribute__ ((vector_size (pixels * 4)));
    using Words = uint32_t __attribute__ ((vector_size (pixels * 4)));

    Lanes lanes;        // in a record: vectors themselves can't be passed by value to functions for narrower processors
};

#define NARROW_OPERATOR(op) \
    [[gnu::always_inline]] inline NarrowChannels operator op (const NarrowChannels& a, const NarrowChannels& b) \
    { return { a.lanes op b.lanes }; } \
    [[gnu::always_inline]] inline NarrowChannels operator op (const NarrowChannels& a, int b) { return { a.lanes op (uint16_t) b }; } \
    [[gnu::always_inline]] inline NarrowChannels operator op (int a, const NarrowChannels& b) { return { (uint16_t) a op b.lanes }; }

NARROW_OPERATOR (+)
NARROW_OPERATOR (-)
NARROW_OPERATOR (*)
NARROW_OPERATOR (>>)
#undef NARROW_OPERATOR

[[gnu::always_inline]] inline NarrowChannels smaller (const NarrowChannels& a, const NarrowChannels& b)
{
    return { a.lanes < b.lanes ? a.lanes : b.lanes };
}

[[gnu::always_inline]] inline NarrowChannels larger (const NarrowChannels& a, const NarrowChannels& b)
{
    return { a.lanes > b.lanes ? a.lanes : b.lanes };
}

constexpr int smaller (int a, int b)    { return a < b ? a : b; }
constexpr int larger (int a, int b)     { return a > b ? a : b; }
