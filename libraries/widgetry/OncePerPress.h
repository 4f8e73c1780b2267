// A key that is held repeats itself. What Delete takes away goes once for each press: the next one wasn't meant.
#pragma once

#include <toolkit/toolkit.h>

// Calls it, unless the key has been down since the last call. A menu or a button always gets through.
void oncePerPress (juce::Component& place, const std::function<void()>& remove);
