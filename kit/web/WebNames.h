// Texts as web addresses need them.
#pragma once

#include <toolkit/toolkit.h>

namespace Utilities
{
    // Blanks become "%20" and line breaks "<br>". With `splitWords` instead, "%20" parts the words of a CamelCase name.
    juce::String getSpaceCharsForUrl (const juce::String& text, bool splitWords);
}
