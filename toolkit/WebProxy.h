// Web streams of the toolkit ask here how they reach an address. The question is put by whoever knows the desktop's settings; until then,
// and where the answer is empty, the user's variables count.
#pragma once

#include <juce_core/juce_core.h>
#include <atomic>

inline std::atomic<juce::String (*) (const juce::String& address)> proxyQuestion { nullptr };
