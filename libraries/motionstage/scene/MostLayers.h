// What a document from outside may have. Nobody works with more, and each costs time and memory with every picture that is drawn.
#pragma once

#include <cstddef>

inline constexpr int mostLayers = 1000, mostCompositions = 1000, mostSources = 10'000, mostEffectsOfALayer = 200, mostMasksOfALayer = 100;
inline constexpr size_t mostNumbersOfAMask = 30'000;    // six for each of its curves
