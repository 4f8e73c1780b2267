// What a clip's output can't have: fields, where its canvas has none, or sound in a file that takes none. And what a clip doesn't give to
// others, as it has none itself.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/KvVideoOutputSettings.h>

bool canHaveFields (const Composition&);
void dropFields (KvBatchItemDS&);                     // where the canvas can't have them

bool canEmbedSound (const VideoItemValues&, const KvVideoOutputSettings&);
void fitSound (const VideoItemValues&, KvVideoOutputSettings&);    // beside the movie while that can't have it, and back into it afterwards

// Values that were taken from a clip without a sound, or without a matte, are again what they were.
void keepWhatIsNotGiven (const KvItemSettings& byGiver, const VideoItemValues& before, VideoItemValues& taker);
void keepSoundNotGiven (const KvItemSettings& byGiver, const KvOutputSettings& before, KvOutputSettings& taker);
