// Macs write "ü" as a "u" and two dots, and so do archives that were packed there. To the user such names look like those that he knows.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    juce::String compose (const juce::String& name);    // with "ü" as one letter

    // What a name is to a person, to any drive, and to whoever makes a file's name of it: without regard to capitals, to how accents are written,
    // to blanks and dots around it, nor to signs that nobody sees or no file can have. Two names are alike when they have one of these in common.
    std::set<juce::String> formsOf (const juce::String& name);
    bool areAlike (const juce::String&, const juce::String&);

    // The file or folder itself, or what is called like it but for that, also on the way there. No file: there is none, or its drive is
    // silent.
    juce::File findSameName (const juce::File&);
}
