// Fonts that come with volumes are installed for all of the user's programs.
#pragma once

#include <toolkit/toolkit.h>

// The one font of a type volume; a file without a path when its folder has none. The tools that come with it are no fonts to write with.
juce::File findFontOf (const juce::File& previewsOnDisc);

// Any thread. One of that name that is there already stays. False: it could not be installed.
bool installFont (const juce::File&);

// Message thread: shows the progress, and tells which could not be installed.
void installFonts (const std::vector<juce::File>&);
