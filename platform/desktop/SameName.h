// Macs write "ü" as a "u" and two dots, and so do archives that were packed there. To the user such names look like those that he knows.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    juce::String compose (const juce::String& name);    // with "ü" as one letter

    // The file or folder itself, or what is called like it but for that, also on the way there. No file: there is none, or its drive is
    // silent.
    juce::File findSameName (const juce::File&);
}
