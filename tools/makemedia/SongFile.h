// A song whose tracks can be mixed, as one file: each track is a FLAC stream, and their pieces lie side by side.
#pragma once

#include <makemedia/Score.h>

// With a count-in, the last track is the metronome.
juce::MemoryBlock encodeSong (std::vector<Score::Track>, int countIn);
