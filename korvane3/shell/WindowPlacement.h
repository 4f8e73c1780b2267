// Where the main window stands, from one run of the program to the next.
#pragma once

#include <toolkit/toolkit.h>

juce::Rectangle<int> getDefaultWindowBounds();      // nearly the whole monitor

void placeMainWindow (juce::ResizableWindow&, bool preferencesWereLoaded);
void rememberMainWindow (juce::ResizableWindow&);
