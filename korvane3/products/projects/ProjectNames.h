// What the name of a template's project says: the resolution that it ends in ("Spot_HDV30"), or the frame rate ("Loop (29.97)").
#pragma once

#include <toolkit/toolkit.h>

enum class ResolutionForm { inLists, asFolder };

// Any other name stays as it is.
juce::String getSrcResfromFileName (const juce::String& name, ResolutionForm);

int GetFpsSelected (const juce::String& name);    // 25, 2997 or 23976; 0: none
