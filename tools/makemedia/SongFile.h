// A song whose tracks can be mixed, as one file: each track is a FLAC or Ogg stream, and their pieces lie side by side.
#pragma once

#include <makemedia/Score.h>

struct SongLayout
{
    bool isOld = false;                                                        // without waveforms
    bool hasUnlistedTrack = true;                                              // a silent first one, for which no row stands
    std::function<juce::MemoryBlock (const juce::AudioBuffer<float>&)> toOgg;  // none: FLAC
};

// With a count-in, the last track is the metronome.
juce::MemoryBlock encodeSong (std::vector<Score::Track>, int countIn, const SongLayout& = {});

// What lies beside a song of the old layout.
juce::MemoryBlock encodeWaveforms (const juce::String& songId, const std::vector<Score::Track>&);
