// What a document from outside may have. Nobody works with more, and each costs time and memory with every picture that is drawn.
#pragma once

inline constexpr int mostLayers = 1000, mostEffectsOfALayer = 200;
