#pragma once

#include <toolkit/toolkit.h>

// Of a path that is wider than that, the end, which tells folders apart. Every other text stays as it is.
juce::String shortenPath (const juce::String&, const juce::Font&, int width);
