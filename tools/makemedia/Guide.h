// A page to read, as a PDF.
#pragma once

#include <toolkit/toolkit.h>

std::string writeGuide (const juce::StringArray& lines);    // the first one is its title
