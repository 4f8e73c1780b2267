// Finds the media of an item: a file below the folder that the render queue has found, or an entry of a downloaded package.
#pragma once

#include <motionstage/scene/Source.h>

class KvProductData;

// Tells the source where it is. False when it isn't there, with the reason in the log.
bool findMedia (SourceSettings&, const KvProductData& item, const juce::String& rootPath, const juce::String& folder, const juce::String& fileName);
