// Many click twice on any entry. The first click closes the menu, and the second one would change what lies below it.
#pragma once

#include <toolkit/toolkit.h>

void swallowSecondClickOn (juce::Component& menu);    // from the moment in which a click closes it
