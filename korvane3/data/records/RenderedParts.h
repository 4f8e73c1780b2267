// What is rendered of a clip: its picture, its transparency, its matte.
#pragma once

#include <korvane3/data/records/KvVideoItemSettings.h>

inline bool offersMatte (const KvVideoItemSettings& clip)    { return clip.trackMatteSupported && ! clip.alphaRenderTypeChoice; }

// Choices of another clip may fit this one only in part.
inline void renderAtLeastThePicture (KvVideoItemSettings& clip)
{
    if (! clip.renderAlphaSeparately && ! (offersMatte (clip) && clip.renderTrackMatte))
        clip.renderAnimation = true;
}
