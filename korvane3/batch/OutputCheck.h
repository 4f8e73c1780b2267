// What keeps an item from being written where its settings say.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

// The reason, for the user; empty when there is none. Any thread.
juce::String findOutputTrouble (const KvBatchItemDS&);
