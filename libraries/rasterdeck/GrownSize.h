// A document can ask for margins and enlargements of gigabytes, and a window would wait for each of their pixels.
#pragma once

#include <platform/media/InTime.h>
#include <rasterdeck/Canvas.h>

inline bool mayBecome (const Canvas& canvas, long width, long height)
{
    constexpr long mostInAWindow = 1 << 26;
    return media::Patience::isEndless() || width <= std::max (mostInAWindow, canvas._numPixels) / std::max (1L, height);
}
