// Lengths of songs are texts that a volume or a package brings: whatever stands there, a sensible number of seconds comes out.
#pragma once

#include <toolkit/toolkit.h>

namespace SongLength
{
    inline int wholeSeconds (double seconds)    { return seconds > 0 ? (int) std::min (seconds, 1.0e8) : 0; }

    inline int inSeconds (const juce::String& minutesAndSeconds)
    {
        const int colon = minutesAndSeconds.indexOfChar (':');    // seconds alone have none
        const auto minutes = minutesAndSeconds.substring (0, std::max (0, colon)).getDoubleValue();
        return wholeSeconds (minutes * 60 + minutesAndSeconds.substring (colon + 1).getDoubleValue());
    }

    // "mm:ss:ff" with 30 frames in a second, as the players show it.
    inline juce::String ofClip (double frames, double framesPerSecond)
    {
        const int thirtieths = wholeSeconds (frames * 30 / framesPerSecond);
        return juce::String::formatted ("%.2d:%.2d:%.2d", thirtieths / 1800, thirtieths / 30 % 60, thirtieths % 30);
    }
}
