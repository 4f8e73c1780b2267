#pragma once

#include <toolkit/toolkit.h>

struct FT_FaceRec_;

// In its own script. What the font library gives has a question mark for each letter that isn't ASCII.
juce::String familyNameOf (FT_FaceRec_*);

// For volumes and packages, whose makers can call theirs as they like.
inline bool isInstalledByProgram (const juce::File& font)    { return font.getFullPathName().contains ("/fonts/Tessary"); }
