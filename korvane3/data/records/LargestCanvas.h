// Memory is taken by the size of a canvas, which lists, settings files and presets merely claim. Panoramas have the longest sides.
#pragma once

constexpr int longestSideOfCanvas = 16384;
