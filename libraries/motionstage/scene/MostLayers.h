// What a document from outside may have. Nobody works with more, and each costs time and memory with every picture that is drawn.
#pragma once

#include <cstddef>
#include <limits>

inline constexpr int mostLayers = 1000, mostCompositions = 1000, mostSources = 10'000, mostEffectsOfALayer = 200, mostMasksOfALayer = 100;
inline constexpr size_t mostNumbersOfAMask = 30'000;    // six for each of its curves

// Layers can hold compositions, with layers and effects of their own, and textures blends. So all of a document are counted while its thread
// reads it, from the first of these objects on.
class CountedParts
{
public:
    CountedParts()     { left = isFirst ? most : left; }
    ~CountedParts()    { left = isFirst ? unlimited : left; }
    CountedParts (const CountedParts&) = delete;

    static bool takeOne()    { return left == unlimited || (left > 0 && left-- > 0); }

private:
    static constexpr int most = 50'000, unlimited = std::numeric_limits<int>::max();
    static inline thread_local int left = unlimited;
    const bool isFirst = left == unlimited;
};
