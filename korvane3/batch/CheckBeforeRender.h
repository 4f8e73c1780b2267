// What keeps an item from being written where its settings say.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

// The reason, for the user; empty when there is none. Any thread.
juce::String findOutputTrouble (const KvBatchItemDS&);

// Whether a WMV movie can hold sound of this kind. Nothing in the program calls this.
bool CheckAudioOptionsForWmvAudioExportSupport (int sampleRate, int channels, int bitsPerSample);
