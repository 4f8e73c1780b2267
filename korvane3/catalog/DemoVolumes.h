// The volumes that come with the program.
#pragma once

#include <toolkit/toolkit.h>

// Holds their discs. The sources stay there: items are rendered from them.
juce::File getDemoDiscs();

// The first start does it before it shows the window, without a question. From then on the volumes are the user's like any other.
// False, with the reason in the log, when one could not be installed.
bool installDemoVolumes();
