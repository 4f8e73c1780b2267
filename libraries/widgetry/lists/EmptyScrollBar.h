// The track that stands in place of a scroll bar while everything fits.
#pragma once

#include <toolkit/toolkit.h>

void drawEmptyScrollBar (juce::Graphics&, juce::Rectangle<int> strip);
