// Names and places of files for messages: in one line, and without the middle of an endless one. Strangers choose names, too, and those that
// bring line breaks could add sentences of their own, or push the question out of sight.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    juce::String asShown (const juce::String& name, int longest = 200);
    juce::String asShown (const juce::File& place);    // as far as it can be read, when it isn't in UTF-8
}
