// What a document from outside may have. Nobody works with more, and each costs time and memory with every picture that is drawn.
#pragma once

#include <cstddef>
#include <limits>

inline constexpr int mostLayers = 1000, mostCompositions = 1000, mostSources = 10'000, mostEffectsOfALayer = 200, mostMasksOfALayer = 100;
inline constexpr size_t mostNumbersOfAMask = 30'000;    // six for each of its curves

// Layers can hold compositions, with layers and effects of their own, and textures blends. So all of a document are counted while its thread
// reads it, from the first of these objects on.
//
// The user adds to what came from outside, and copies it. So what he has saved may have more: all of it comes back. The program writes at
// least 400 bytes for each part, and blends are read twice: no document that can be opened has more. Only unknown effects can be smaller.
class CountedParts
{
public:
    explicit CountedParts (bool areOfUser = false)
    {
        if (isFirst)
        {
            added = areOfUser ? mostAdded : 0;
            left = areOfUser ? mostOfUser : most;
        }
    }

    ~CountedParts()
    {
        if (isFirst)
        {
            added = 0;
            left = unlimited;
        }
    }

    CountedParts (const CountedParts&) = delete;

    static bool takeOne (bool isUnknown = false)
    {
        const bool isFree = left == unlimited || (isUnknown && areOfUser());
        return isFree || (left > 0 && left-- > 0);
    }

    static int withAdded (int mostOfOthers) { return mostOfOthers + added; }
    static bool areOfUser()                 { return added > 0; }

private:
    static constexpr int most = 10'000, mostOfUser = 170'000, mostAdded = 1000, unlimited = std::numeric_limits<int>::max();
    static inline thread_local int left = unlimited, added = 0;
    const bool isFirst = left == unlimited;
};
