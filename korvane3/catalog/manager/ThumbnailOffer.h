// Offers to have a thumbnail pack fetched again that is missing or damaged.
#pragma once

#include <toolkit/toolkit.h>

// Message thread. Once for each pack, unless the user has switched it off.
void offerMissingThumbnails (const juce::File& pack);
