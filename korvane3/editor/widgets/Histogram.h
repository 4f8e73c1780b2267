// How often each level occurs in a layer, behind the controls of levels and curves.
#pragma once

#include <rasterdeck/Enumerations.h>
#include <toolkit/toolkit.h>

// By the thumbnail of the layer in whose rows the editor lies; nothing outside the layer editor.
void DrawHistogram (juce::Graphics&, juce::Rectangle<int> area, const juce::Component& editor, Channel);
